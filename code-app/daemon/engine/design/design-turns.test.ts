import { existsSync, mkdirSync, mkdtempSync, readFileSync, realpathSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { json } from "node:stream/consumers";
import type { AgentRecord, TimelineItem, ToolServers } from "@shared/code/daemon-protocol";
import { parseArtboard, serializeArtboard } from "@shared/design/artboard";
import { allArtboards, parseManifest, serializeManifest } from "@shared/design/manifest";
import type { DesignNode } from "@shared/design/types";
import { expect, onTestFinished, test } from "vitest";
import { runTurn, TurnMemory } from "../turn";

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
  async function turn(prompt: string, signal = new AbortController().signal, toolServers: ToolServers = {}) {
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
    });
    return items.map((item) => (item.type === "assistant_message" ? item.text : "")).join("");
  }
  const boards = () => allArtboards(parseManifest(readFileSync(file("design.json"), "utf8")));
  const tree = (id: string) => parseArtboard(readFileSync(file(`artboards/${id}.json`), "utf8"));
  return { folder, file, turn, boards, tree };
}

/** The layers as an outline: "Home(Title Card(Note))". */
function outline({ name, children }: DesignNode): string {
  return children?.length ? `${name}(${children.map(outline).join(" ")})` : name;
}

const SELECTED =
  '\n\n(Selected in Orvane Design: in artboard "Home" (design/artboards/home.json): text "Note" (id "note"))';

test.each([
  ['add a text "Hello" to "Card"', "Home(Title Card(Note Hello))"],
  ['remove "Title"', "Home(Card(Note))"],
  ['move "Title" into "Card"', "Home(Card(Note Title))"],
  [`remove it${SELECTED}`, "Home(Title Card)"],
  ['move "Card" into "Card"', "Home(Title Card(Note))"],
  ['remove "Home"', "Home(Title Card(Note))"],
  ['remove "Nothing"', "Home(Title Card(Note))"],
])("%s gives %s", async (prompt, expected) => {
  const { turn, tree } = setUp();
  const reply = await turn(prompt);
  expect(outline(tree("home"))).toBe(expected);
  expect(reply).toMatch(expected === "Home(Title Card(Note))" ? /nothing|whole board/ : /^I /);
});

test("changes texts, styles and tokens, and says what a design cannot hold", async () => {
  const { turn, tree, file } = setUp();
  const reply = await turn(
    [
      'set the text of "Title" to "Hello!"',
      "set color of it to red",
      'set background-image of "Card" to url(http://a/b)',
      "set token --brand to #0000ff",
    ].join("\n") + SELECTED,
  );
  const [title, card] = tree("home").children ?? [];
  expect([title?.text, card?.style, card?.children?.[0]?.style.color]).toEqual(["Hello!", {}, "red"]);
  expect(readFileSync(file("tokens.css"), "utf8")).toContain("--brand: #0000ff");
  expect(reply).toContain("cannot hold background-image");
});

test("makes boards and fills those that are still empty, moves one and removes one", async () => {
  const { turn, boards, tree, file } = setUp();
  const reply = await turn('make boards "One", "Two", "Home"');
  const [, , one, two] = boards();
  expect(boards().map(({ name }) => name)).toEqual(["Home", "Other", "One", "Two"]);
  expect(outline(tree(two!.id))).toMatch(/^Two\(Header\(.*Hero\(.*Cards\(/);
  expect(reply).toContain("“Home” already has content");
  await turn('move board "One" to -100, 200\nremove board "Two"');
  expect(boards().at(-1)).toMatchObject({ id: one!.id, x: -100, y: 200 });
  expect(existsSync(file(`artboards/${two!.id}.json`))).toBe(false);
});

test("repairs a board that it broke, and after a stop does the lines that were left", async () => {
  const { turn, tree, file } = setUp();
  await turn('break board "Home"');
  expect(() => tree("home")).toThrow("not valid JSON");
  await turn('The artboard "Home" (design/artboards/home.json) doesn\'t load: … Fix that file so it is valid.');
  expect(outline(tree("home"))).toBe("Home(Title Card(Note))");

  writeFileSync(file("artboards/other.json"), "{");
  expect(await turn('The artboard "Other" (design/artboards/other.json) doesn\'t load: …')).toContain("starts anew");

  const stop = new AbortController();
  const silent = turn('stay silent for 70 seconds\nremove "Title"', stop.signal);
  setTimeout(() => stop.abort(), 200);
  await expect(silent).rejects.toThrow();
  await turn("Keep going from where you stopped. Save each board as soon as it is done.");
  expect(outline(tree("home"))).toBe("Home(Card(Note))");
});

test("looks at each changed board until it is rendered, and names the problems", async () => {
  const { turn } = setUp();
  const reports = ["Its render is not ready yet", "PROBLEMS\n- Title is clipped\n", "PROBLEMS\nnone found\n"];
  const viewed: unknown[] = [];
  const server = createServer(async (request, response) => {
    viewed.push(((await json(request)) as { params: unknown }).params);
    response.end(JSON.stringify({ result: { content: [{ text: reports.shift() }] } }));
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const edits = 'add a text "x" to "Home"\nadd a text "x" to "Other"';
  const reply = await turn(edits, undefined, { "orvane-design": { url } });
  expect(reply).toContain("I looked at “Home” and found:\n- Title is clipped\n\nI looked at “Other” and found no");
  expect(viewed).toMatchObject(
    ["Home", "Home", "Other"].map((board) => ({ name: "canvas_view", arguments: { board } })),
  );
});

test("a handed-over conversation is answered and not run again", async () => {
  const { turn, tree } = setUp();
  const reply = await turn('I\'m working on the design "Shop" in Orvane Design.\n\nMe: x\nremove "Title"');
  expect(reply).toBe("I'm caught up. The design has the boards “Home”, “Other”.");
  expect(outline(tree("home"))).toContain("Title");
  expect(await turn("Make it pop")).toContain('make boards "One", "Two"');
});
