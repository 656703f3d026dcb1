import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { json } from "node:stream/consumers";
import { setImmediate as nextTurn } from "node:timers/promises";
import type { AgentRecord, TimelineItem, ToolServers } from "@shared/code/daemon-protocol";
import { parseArtboard, serializeArtboard } from "@shared/design/artboard";
import { allArtboards, parseManifest, serializeManifest } from "@shared/design/manifest";
import { blankArtboard } from "@shared/design/starter";
import type { DesignNode } from "@shared/design/types";
import { PNG } from "pngjs";
import { expect, onTestFinished, test } from "vitest";
import { runTurn, type TurnContext, TurnMemory } from "../turn";

const HOME = {
  id: "root",
  name: "Home",
  children: [
    { id: "title", name: "Title", text: "Welcome" },
    { id: "card", name: "Card", children: [{ id: "note", name: "Note", text: "Hi" }] },
  ],
};

function setUp() {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), "design-turns-")));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  mkdirSync(join(folder, "design/artboards"), { recursive: true });
  const file = (name: string) => join(folder, "design", name);
  const artboards = [
    { id: "home", name: "Home" },
    { id: "other", name: "Other", x: 1600 },
  ];
  const manifest = { name: "Shop", pages: [{ id: "page", name: "Page", artboards }] };
  writeFileSync(file("design.json"), serializeManifest(manifest));
  writeFileSync(file("artboards/home.json"), serializeArtboard(HOME));
  writeFileSync(file("artboards/other.json"), serializeArtboard({ ...HOME, name: "Other", children: [] }));

  const memory = new TurnMemory();
  async function completeTurn(
    prompt: string,
    signal = new AbortController().signal,
    toolServers: ToolServers = {},
    more: Partial<Pick<TurnContext, "images" | "signIn" | "agent" | "ask">> = {},
  ) {
    const items: TimelineItem[] = [];
    await runTurn(prompt, {
      agent: { model: "local-fast", currentModeId: "acceptEdits" } as AgentRecord,
      files: [],
      workspace: { id: "w", projectId: "w", folder, name: "w", hasCustomName: false, allowed: [] },
      toolServers,
      memory,
      signal,
      append: (item) => items.push(item),
      ask: async ({ name }) => ({ behavior: name.startsWith("mcp__") ? "allow" : "deny" }),
      ...more,
    });
    return items.map((item) => (item.type === "assistant_message" ? item.text : "")).join("");
  }
  const boards = () => allArtboards(parseManifest(readFileSync(file("design.json"), "utf8")));
  const tree = (id: string) => parseArtboard(readFileSync(file(`artboards/${id}.json`), "utf8"));
  return { folder, file, completeTurn, boards, tree, memory };
}

/** Formats a layer tree as an outline, such as "Home(Title Card(Note))". */
function layerOutline({ name, children }: DesignNode): string {
  return children?.length ? `${name}(${children.map(layerOutline).join(" ")})` : name;
}

const SELECTED =
  '\n\n(Selected in Orvane Design: in artboard "Home" (design/artboards/home.json): text "Note" (id "note"))';

test.each([
  ['add a text "Hello" to "Card"', "Home(Title Card(Note Hello))"],
  ['remove "Title"', "Home(Card(Note))"],
  ['remove "Welcome"', "Home(Card(Note))"], // the text of the layer "Title"
  ['move "Title" into "Card"', "Home(Card(Note Title))"],
  [`remove it${SELECTED}`, "Home(Title Card)"],
  ['move "Card" into "Card"', "Home(Title Card(Note))"],
  ['remove "Home"', "Home(Title Card(Note))"],
  ['remove "Nothing"', "Home(Title Card(Note))"],
])("%s gives %s", async (prompt, expected) => {
  const { completeTurn, tree } = setUp();
  const reply = await completeTurn(prompt);
  expect(layerOutline(tree("home"))).toBe(expected);
  expect(reply).toMatch(expected === "Home(Title Card(Note))" ? /nothing|whole board/ : /^I /);
});

test("a drawn layer keeps its offsets where it stays visible, and does not hide a text added beside it", async () => {
  const { completeTurn, tree, file } = setUp();
  const style = { position: "absolute", left: "500px", top: "300px", color: "red", "z-index": "7" };
  const offer = { id: "offer", name: "Offer", text: "Offer", style };
  const home = { ...HOME, style: { background: "white" }, children: [...HOME.children, offer] };
  writeFileSync(file("artboards/home.json"), serializeArtboard(home));
  await completeTurn('move "Offer" into "Home"');
  expect(tree("home").children?.[2]?.style).toEqual(style);
  await completeTurn('add a text "Open" to "Home"');
  expect(tree("home").children?.[3]?.style).toEqual({
    ...{ margin: "0", position: "relative", "z-index": "7", background: "white", width: "fit-content" },
  });
  writeFileSync(file("artboards/home.json"), serializeArtboard({ ...home, style: { ...home.style, display: "flex" } }));
  await completeTurn('add a text "Open" to "Home"');
  expect(tree("home").children?.[3]?.style).toEqual({ margin: "0", position: "relative", "z-index": "7" });
  writeFileSync(file("artboards/home.json"), serializeArtboard(home));
  await completeTurn('move "Offer" into "Other"');
  expect(tree("other").children?.[0]?.style).toEqual(style);
  const badge = { id: "badge", name: "Badge", text: "New", style: { ...style, left: "calc(50% - 40px)" } };
  writeFileSync(file("artboards/other.json"), serializeArtboard({ ...HOME, name: "Other", children: [offer, badge] }));
  await completeTurn('move "Badge" into "Home"');
  expect(tree("home").children?.at(-1)?.style).toEqual(badge.style);
  await completeTurn('set width of "Home" to 390\nmove "Offer" into "Home"');
  expect(tree("home").children?.at(-1)?.style).toEqual({ position: "relative", color: "red", "z-index": "7" });
});

test("on a board with only drawn layers, a new text gets a free place below one of them, not on top", async () => {
  const { completeTurn, tree, file } = setUp();
  const drawn = (id: string, top: number, height: number) => ({
    ...{ id, type: "frame" as const },
    style: { position: "absolute", left: "40px", top: `${top}px`, height: `${height}px`, "background-color": "#111" },
  });
  const bars = [drawn("header", 0, 120), drawn("tabs", 840, 60)];
  const style = { display: "flex", padding: "64px", "background-color": "#fff" };
  writeFileSync(file("artboards/home.json"), serializeArtboard({ ...HOME, style, children: bars }));
  await completeTurn('add a text "One" to "Home"\nadd a text "Two" to "Home"');
  const added = tree("home").children?.slice(2) ?? [];
  expect(added.map(({ style: { position, left, top } }) => [position, left, top])).toEqual([
    ["absolute", "40px", "136px"],
    ["absolute", "40px", "176px"],
  ]);
  const photo = drawn("photo", 0, 900);
  writeFileSync(file("artboards/home.json"), serializeArtboard({ ...HOME, style, children: [...bars, photo] }));
  await completeTurn('add a text "One" to "Home"');
  expect(tree("home").children?.[3]?.style).toMatchObject({ position: "relative", background: "#fff" });

  const label = { type: "text" as const, text: "Sale", style: { position: "absolute", top: "8px", color: "white" } };
  const card = { ...drawn("card", 0, 200), name: "Card", children: [label] };
  writeFileSync(file("artboards/home.json"), serializeArtboard({ ...HOME, children: [card] }));
  await completeTurn('add a text "One" to "Card"');
  const inCard = () => tree("home").children?.[0]?.children?.at(-1)?.style;
  expect(inCard()).toEqual({ margin: "0", color: "white", position: "absolute", left: "16px", top: "48px" });
  writeFileSync(file("artboards/other.json"), serializeArtboard({ ...HOME, children: HOME.children.slice(0, 1) }));
  await completeTurn('move "Welcome" into "Card"');
  expect(inCard()).toEqual({ position: "absolute", left: "16px", top: "88px" });
});

test.each([
  'add a text "New" to "Button"',
  'remove "Label"',
  'move "Label" into "Card"',
  'move "Title" into "Button"',
  'set fill of "Star" to red',
])("%s changes nothing, because an instance has the layers of its main component", async (prompt) => {
  const { completeTurn, tree, file } = setUp();
  const button = {
    id: "buy",
    name: "Button",
    instanceOf: "other/button",
    children: [
      { name: "Label", text: "Buy" },
      { type: "vector", name: "Star", paths: [{ d: "M0 0L9 9L0 9Z", fill: "blue" }] },
    ],
  };
  writeFileSync(file("artboards/home.json"), serializeArtboard({ ...HOME, children: [...HOME.children, button] }));
  const before = tree("home");
  expect(await completeTurn(prompt)).toContain("Only its main component");
  expect(tree("home")).toEqual(before);
});

test.each(["help", "Make it pop"])("%s lists the sentences for designs and for other work", async (prompt) => {
  const reply = await setUp().completeTurn(prompt);
  expect(reply).toContain('set color of "Title"');
  expect(reply).toContain("run `ls -la`");
});

test("changes texts, styles and tokens, and says what a design cannot hold", async () => {
  const { completeTurn, tree, file } = setUp();
  const reply = await completeTurn(
    [
      'set the text of "Title" to "Hello!"',
      'set text of "Note" to "Bye"',
      "set color of it to red",
      "set padding of it to 8 16",
      "set line-height of it to 1.5",
      'set background-image of "Card" to url(http://a/b)',
      "set token --brand to #0000ff",
    ].join("\n") + SELECTED,
  );
  const [title, card] = tree("home").children ?? [];
  expect([title?.text, card?.style]).toEqual(["Hello!", {}]);
  expect(card?.children?.[0]).toMatchObject({
    text: "Bye",
    style: { color: "red", padding: "8px 16px", "line-height": "1.5" },
  });
  expect(readFileSync(file("tokens.css"), "utf8")).toContain("--brand: #0000ff");
  expect(reply).toContain("cannot hold background-image");
});

test.each([
  ['set the color of "Title" to red.', { color: "red" }],
  ['set color of Title to "red".', { color: "red" }],
  ['set font-size of "Title" to 24 px', { "font-size": "24px" }],
  ['set width of "Title" to 50 %!', { width: "50%" }],
  ['set font of "Title" to Playfair Display', { "font-family": '"Playfair Display", serif' }],
  ['set font of "Title" to Source Sans 3', { "font-family": '"Source Sans 3", sans-serif' }],
  ['set font of "Title" to 24px Georgia', { "font-size": "24px", "font-family": "Georgia, serif" }],
  ['set font of "Title" to bold 24px/1.2 Georgia, serif', { font: "bold 24px/1.2 Georgia, serif" }],
  ['set the size of "Title" to 24', { "font-size": "24px" }],
  ['set border of "Title" to 2 solid red', { border: "2px solid red" }],
  ['set border of "Title" to 2 px solid red', { border: "2px solid red" }],
  ['set fill of "Title" to red', { "background-color": "red" }],
  ['set opacity of "Title" to 50', { opacity: "0.5" }],
  ['set padding of "Title" to 20, 10', { padding: "20px 10px" }],
  ['set the price of "Title" to €22', {}],
  ['set color of "Title" to dark green', {}],
  ['set fill of "Title" to cream', {}],
  ['set color of "Title" to DarkGreen', { color: "DarkGreen" }],
  ['set color of "Title" to red and size to 40', {}],
  ['set size of "Title" to 40. Set color of "Title" to red', {}],
  ['set the text of "Title" to "Hi" and the color to red', {}],
  ['set the text of "Title" to "Hi". Set the text of "Note" to "Bye"', {}],
  [
    'set background of "Title" to linear-gradient(to right, rgb(0, 0, 0), red)',
    { background: "linear-gradient(to right, rgb(0, 0, 0), red)" },
  ],
  ['set size of "Card" to 300', {}],
])("%s gives a style that browsers accept, or none", async (prompt, style) => {
  const { completeTurn, tree } = setUp();
  const reply = await completeTurn(prompt);
  expect(tree("home").children?.[0]?.style).toEqual(style);
  expect(reply).toMatch(Object.keys(style).length > 0 ? /^I set / : /I changed nothing/);
});

test("the fill of a drawn shape changes its paths, not the background of the box around it", async () => {
  const { completeTurn, tree, file } = setUp();
  const star = { id: "star", type: "vector", name: "Star", paths: [{ d: "M0 0L9 9L0 9Z", fill: "blue" }] };
  writeFileSync(file("artboards/home.json"), serializeArtboard({ ...HOME, children: [star] }));
  await completeTurn('set fill of "Star" to red');
  const [layer] = tree("home").children ?? [];
  expect([layer?.paths?.[0]?.fill, layer?.style]).toEqual(["red", {}]);
});

test("edits of words and text styles change a text instead of the board or frame of the same name", async () => {
  const { completeTurn, tree, file } = setUp();
  const children = [{ id: "row", name: "Home", children: [{ id: "heading", name: "Heading", text: "Home" }] }];
  writeFileSync(file("artboards/home.json"), serializeArtboard({ ...HOME, children }));
  await completeTurn('set color of "Home" to red\nset padding of "Home" to 8\nset the text of "Home" to "Start"');
  const home = tree("home");
  expect(home.style).toMatchObject({ padding: "8px" });
  expect(home.style).not.toHaveProperty("color");
  expect(home.children?.[0]?.children).toMatchObject([{ text: "Start", style: { color: "red" } }]);
});

test("a new style overrides earlier ones, punctuation after a value is removed, and skipped lines are listed", async () => {
  const { completeTurn, tree, boards } = setUp();
  const lines = ["background-color", "background", "background-color"].map((name) => `set ${name} of "Card" to red`);
  const reply = await completeTurn(
    [...lines, 'set the text of Title to "Hello!".', "make it pop", "make board Menu."].join("\n"),
  );
  const [title, card] = tree("home").children ?? [];
  expect(Object.keys(card?.style ?? {})).toEqual(["background", "background-color"]);
  expect([title?.text, boards().at(-1)?.name]).toEqual(["Hello!", "Menu"]);
  expect(reply).toContain("I skipped “make it pop”");
});

test("a token keeps its unit and its quotes, so that gaps and texts still follow it", async () => {
  const { completeTurn, file } = setUp();
  writeFileSync(file("tokens.css"), ':root { --space: 16px; --headline: "Hello"; }');
  await completeTurn('set token --space to 24\nset token --headline to "Buy now!"');
  expect(readFileSync(file("tokens.css"), "utf8")).toBe(':root { --space: 24px; --headline: "Buy now!"; }');
});

test("the size of a board is set in the manifest, because the editor ignores it in the style", async () => {
  const { completeTurn, boards, tree } = setUp();
  const before = tree("home");
  const reply = await completeTurn('set the width of "Home" to 390\nset height of "Home" to 50%');
  expect(boards()[0]).toMatchObject({ width: 390, height: 900 });
  expect(tree("home")).toEqual(before);
  expect(reply).toMatch(/I set width of “Home” to 390px.*number of pixels/s);
});

test("keeps what the user changes in the tokens while a permission is open", async () => {
  const { completeTurn, file } = setUp();
  await completeTurn("set token --brand to #0000ff");
  const tokens = () => readFileSync(file("tokens.css"), "utf8");
  const agent = { model: "local-fast", currentModeId: "default" } as AgentRecord;
  const ask: TurnContext["ask"] = async () => {
    writeFileSync(file("tokens.css"), tokens().replace("#0000ff", "#00ff00"));
    return { behavior: "allow" };
  };
  await completeTurn("set token --ink to #111111", undefined, {}, { agent, ask });
  expect(tokens()).toMatch(/--brand: #00ff00.*--ink: #111111/s);
});

test("a layer that the user deletes while the agent saves the same board stays deleted", async () => {
  const { completeTurn, tree, file } = setUp();
  const changed = completeTurn('set color of "Title" to red');
  while (!readdirSync(file("artboards")).some((name) => name.endsWith(".tmp"))) await nextTurn();
  writeFileSync(file("artboards/home.json"), serializeArtboard({ ...HOME, children: HOME.children.slice(0, 1) }));
  await changed;
  expect(layerOutline(tree("home"))).toBe("Home(Title)");
  expect(tree("home").children?.[0]?.style.color).toBe("red");
});

test("makes boards and fills those that are still empty, moves one and removes one", async () => {
  const { completeTurn, boards, tree, file } = setUp();
  const typed = { id: "body", type: "text", text: "Opens on 5 May" } as const;
  writeFileSync(
    file("artboards/home.json"),
    serializeArtboard({ ...HOME, children: [{ id: "title", text: "Home" }, typed] }),
  );
  const reply = await completeTurn('make boards "One", "Two", "Home", "Other"');
  const [, , one, two] = boards();
  expect(boards().map(({ name }) => name)).toEqual(["Home", "Other", "One", "Two"]);
  expect(layerOutline(tree(two!.id))).toMatch(/^Two\(Header\(.*Hero\(.*Cards\(/);
  expect(layerOutline(tree("other"))).toMatch(/Header\(.*Hero\(.*Cards\(/);
  expect(reply).toContain("“Home” already has content");
  expect(tree("home").children?.[1]?.text).toBe(typed.text);
  const [, placeholder] = blankArtboard("Home").children ?? [];
  const withTypedTitle = { ...HOME, children: [{ id: "title", text: "Open now" }, placeholder!] };
  writeFileSync(file("artboards/home.json"), serializeArtboard(withTypedTitle));
  expect(await completeTurn('make boards "Home"')).toContain("“Home” already has content");
  await completeTurn('move board "One" to -100, 200\nremove board "Two"');
  expect(boards().at(-1)).toMatchObject({ id: one!.id, x: -100, y: 200 });
  expect(existsSync(file(`artboards/${two!.id}.json`))).toBe(false);
});

test("the agent continues if the user deletes boards that are not finished", async () => {
  const { completeTurn, boards, tree, file } = setUp();
  const completed = completeTurn('make boards "One", "Two", "Three"\nset the text of "Title" to "Hello"');
  await expect.poll(boards).toHaveLength(5);
  const [, , one, two, three] = boards();
  await expect.poll(() => tree(one!.id).children?.[0]?.name, { interval: 10 }).toBe("Header");
  for (const board of [one, two]) rmSync(file(`artboards/${board!.id}.json`));
  const reply = await completed;
  expect(reply).toContain("“One” was deleted");
  expect(reply).toContain("“Two” was deleted");
  expect(layerOutline(tree(three!.id))).toMatch(/^Three\(Header\(.*Hero\(.*Cards\(/);
  expect(tree("home").children?.[0]?.text).toBe("Hello");
});

test("repairs a board that it broke, and after a stop does the lines that were left", async () => {
  const { completeTurn, tree, file, memory } = setUp();
  await completeTurn('break board "Home"');
  expect(() => tree("home")).toThrow("not valid JSON");
  await completeTurn('The artboard "Home" (design/artboards/home.json) doesn\'t load: … Fix that file so it is valid.');
  expect(layerOutline(tree("home"))).toBe("Home(Title Card(Note))");

  writeFileSync(file("artboards/other.json"), "{");
  expect(await completeTurn('The artboard "Other" (design/artboards/other.json) doesn\'t load: …')).toContain(
    "starts anew",
  );

  const stop = new AbortController();
  const silent = completeTurn('stay silent for 70 seconds\nremove "Title"', stop.signal);
  await expect.poll(() => memory.unfinished).toHaveLength(1);
  stop.abort();
  await expect(silent).rejects.toThrow();
  await completeTurn("Keep going from where you stopped. Save each board as soon as it is done.");
  expect(layerOutline(tree("home"))).toBe("Home(Card(Note))");
});

test("looks at each changed board until it is rendered, and names the problems", async () => {
  const { completeTurn } = setUp();
  const reports = [
    "Its render is not ready yet",
    "PROBLEMS\n- [Title](//a.example) is clipped\n",
    "PROBLEMS\nnone found\n",
  ];
  const viewed: unknown[] = [];
  const server = createServer(async (request, response) => {
    viewed.push(((await json(request)) as { params: unknown }).params);
    response.end(JSON.stringify({ result: { content: [{ text: reports.shift() }] } }));
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const edits = 'add a text "x" to "Home"\nadd a text "x" to "Other"';
  const reply = await completeTurn(edits, undefined, { "orvane-design": { url } });
  // The name of a layer in another person's design must not become a link.
  const problem = String.raw`\[Title](//a.example) is clipped`;
  expect(reply).toContain(`I looked at “Home” and found:\n- ${problem}\n\nI looked at “Other” and found no`);
  expect(viewed).toMatchObject(
    ["Home", "Home", "Other"].map((board) => ({ name: "canvas_view", arguments: { board } })),
  );
});

test("a handed-over conversation is answered and not run again", async () => {
  const { completeTurn, tree } = setUp();
  const reply = await completeTurn('I\'m working on the design "Shop" in Orvane Design.\n\nMe: x\nremove "Title"');
  expect(reply).toBe("I'm caught up. The design has the boards “Home”, “Other”.");
  expect(layerOutline(tree("home"))).toContain("Title");
  expect(await completeTurn("Make it pop")).toContain('make boards "One", "Two"');
});

/** Creates a PNG of 200 × 100 pixels with rectangles, given as [colour, x, y, width, height]. */
function png(rectangles: readonly [string, number, number, number, number][]): string {
  const picture = new PNG({ width: 200, height: 100 });
  for (const [color, left, top, width, height] of [["#ffffff", 0, 0, 200, 100] as const, ...rectangles]) {
    for (let y = top; y < top + height; y++) {
      picture.data.fill(Buffer.from(`${color.slice(1)}ff`, "hex"), (y * 200 + left) * 4, (y * 200 + left + width) * 4);
    }
  }
  return PNG.sync.write(picture).toString("base64");
}

test("rebuilds pictures from their blocks of colour on the empty boards that the editor made", async () => {
  const { completeTurn, tree, file } = setUp();
  for (const id of ["home", "other"]) writeFileSync(file(`artboards/${id}.json`), serializeArtboard(blankArtboard(id)));
  const prompt = [
    "Recreate the attached 2 screens of a flow (an iPhone app screen) (from Shop) as an editable design.",
    "Build into the new empty artboards I made:",
    'screen 1 → design/artboards/home.json ("Home", 1440 × 900)',
    'screen 2 → design/artboards/other.json ("Other", 1440 × 900)',
    "Match the layout…",
  ].join("\n");
  const card = png([
    ["#112233", 20, 10, 100, 50],
    ["#ff0000", 30, 20, 30, 10],
    ["#000000", 150, 70, 2, 9], // Represents the stroke of a letter.
  ]);
  const images = [
    { data: card, mimeType: "image/png" },
    { data: btoa("photo"), mimeType: "image/webp" },
  ];
  const reply = await completeTurn(prompt, undefined, {}, { images });
  const [group, ...others] = tree("home").children ?? [];
  expect(others).toEqual([]);
  expect(group).toMatchObject({
    style: { left: "144px", top: "72px", width: "720px", height: "360px", "background-color": "#112233" },
    children: [{ style: { left: "72px", top: "72px", width: "216px", height: "72px", "background-color": "#ff0000" } }],
  });
  expect(tree("other").children).toMatchObject([{ type: "image", src: "assets/other.webp" }]);
  expect(readFileSync(file("assets/other.webp"), "utf8")).toBe("photo");
  expect(reply).toContain("I can't read text");
});

test("puts a generated picture into its frame, and changes nothing while the service is not connected", async () => {
  const { completeTurn, tree, file } = setUp();
  let isConnected = false;
  const asked: unknown[] = [];
  const server = createServer(async (request, response) => {
    asked.push(request.url, request.headers.authorization, await json(request));
    response.statusCode = isConnected ? 200 : 409;
    response.end(isConnected ? "picture" : JSON.stringify({ code: "quarnel_not_connected" }));
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  const session = {
    apiUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1/`,
    projectId: "p",
    pat: "key",
  };
  const prompt = [
    "Generate an image with Quarnel: A desk",
    "with plants",
    'Save it as design/assets/a-desk-0000.png. Then put it inside the frame "A "card"" (id card) on design/artboards/home.json ("Home", 1440 × 900): an image layer …',
    "If Quarnel isn't connected to this project, say so and stop: don't draw a stand-in.",
  ].join("\n");
  const before = tree("home");
  for (const signIn of [{ session: undefined }, { session }]) {
    expect(await completeTurn(prompt, undefined, {}, { signIn })).toContain("Quarnel isn't connected to this project");
    expect([tree("home"), existsSync(file("assets"))]).toEqual([before, false]);
  }
  const offline = { session: { ...session, apiUrl: "http://127.0.0.1:9/v1" } };
  const offlineTurn = completeTurn(prompt, undefined, {}, { signIn: offline });
  await expect(offlineTurn).rejects.toThrow("Orvane can't be reached");
  isConnected = true;
  await completeTurn(prompt, undefined, {}, { signIn: { session } });
  expect(asked.slice(-3)).toEqual([
    "/v1/projects/p/channels/quarnel/images",
    "Bearer key",
    { description: "A desk\nwith plants" },
  ]);
  expect(layerOutline(tree("home"))).toBe("Home(Title Card(Note Generated image))");
  expect(readFileSync(file("assets/a-desk-0000.png"), "utf8")).toBe("picture");

  const caption = { id: "caption", text: "Sale", style: { position: "absolute", left: "0", top: "0" } };
  const size = { width: "300px", height: "200px" };
  const photo = { id: "photo", type: "image", src: "assets/old.png", style: { ...caption.style, ...size } };
  const card = { id: "card", style: size, children: [photo, caption] };
  writeFileSync(file("artboards/home.json"), serializeArtboard({ ...HOME, children: [card] }));
  await completeTurn(prompt, undefined, {}, { signIn: { session } });
  await completeTurn(prompt, undefined, {}, { signIn: { session } });
  const layers = tree("home").children?.[0]?.children ?? [];
  expect(layers.at(-1)?.style).not.toHaveProperty("position"); // It would cover the caption.
  // The photo would cover the new picture, and the first new one would push the second out of the card.
  expect(layers.map(({ hidden = false }) => hidden)).toEqual([true, false, true, false]);

  const onBoard = prompt.replace(/put it inside the frame .* \(id card\) on/, "place it on");
  writeFileSync(file("artboards/home.json"), serializeArtboard({ ...HOME, children: [] }));
  await completeTurn(onBoard, undefined, {}, { signIn: { session } });
  await completeTurn(onBoard, undefined, {}, { signIn: { session } });
  expect(tree("home").children?.map(({ style }) => style.bottom)).toEqual(["40px", "64px"]);

  const instance = { id: "copy", instanceOf: "other/card", children: [{ id: "copy-photo", children: [] }] };
  writeFileSync(file("artboards/home.json"), serializeArtboard({ ...HOME, children: [instance] }));
  await completeTurn(prompt.replace("id card", "id copy-photo"), undefined, {}, { signIn: { session } });
  const style = { "background-image": "url(assets/a-desk-0000.png)" };
  expect(tree("home").children?.[0]?.children).toMatchObject([{ children: [], style }]);
});
