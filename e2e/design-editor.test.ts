import { existsSync, readdirSync, renameSync, rmSync, symlinkSync } from "node:fs";
import { basename, join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { allArtboards } from "../shared/design/manifest";
import type { DesignNode, DesignNodeInput } from "../shared/design/types";
import { expectAccessible } from "./accessibility";
import { answerDialog, type DesignFiles, type DesignWindow, startDesignWindow } from "./design";
import { boxOf, centerOn, drag, expectHint } from "./design-canvas";
import { ENDLESS_SVG } from "./endless-svg";

let designWindow: DesignWindow;
let page: Page;
let files: DesignFiles;
beforeAll(async () => {
  designWindow = await startDesignWindow();
  page = designWindow.page;
});
afterAll(() => designWindow?.stop());

const WHITE = { "background-color": "#ffffff" };

function box(id: string, style: Record<string, string>, children: DesignNodeInput[] = []): DesignNodeInput {
  return { id, style: { width: "120px", height: "80px", "background-color": "#8ab4f8", ...style }, children };
}

const absolutePosition = (left: number, top: number) => ({ position: "absolute", left: `${left}px`, top: `${top}px` });

async function openBoards(...layers: DesignNodeInput[]): Promise<void> {
  files = await designWindow.openDesign([
    { id: "home", name: "Home", tree: { style: WHITE, children: layers } },
    { id: "about", name: "About", y: 300, tree: { style: WHITE, children: [] } },
  ]);
}

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const board = (id: string) => page.locator(`[data-design-artboard="${id}"]`);
const layer = (id: string, boardId = "home") => board(boardId).locator(`[data-node="${id}"]`);
const zoom = async () => Number.parseInt(await button(/^\d+%$/).innerText(), 10);
const savedLayers = (id = "home") => files.readBoard(id).children ?? [];
const savedStyle = (id: string) => savedLayers().find((child) => child.id === id)?.style;
const savedBoards = () => allArtboards(files.readManifest());
const expectSaved = (expected: string, id = "home") => expect.poll(() => outline(savedLayers(id))).toBe(expected);

/** Formats layers as an outline, such as "a row(b c)". */
function outline(layers: readonly DesignNode[]): string {
  return layers.map(({ id, children }) => (children?.length ? `${id}(${outline(children)})` : id)).join(" ");
}

async function pressKeys(...keys: string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key);
}

/** Clicks at the element's centre with the mouse, even if an overlay covers it. */
async function clickCenter(
  selector: ReturnType<Page["locator"]>,
  mouseButton: "left" | "right" = "left",
): Promise<void> {
  const { x, y, width, height } = await selector.evaluate((element) => element.getBoundingClientRect().toJSON());
  await page.mouse.click(x + width / 2, y + height / 2, { button: mouseButton });
}

async function chooseFromMenu(target: ReturnType<Page["locator"]>, name: string): Promise<void> {
  await clickCenter(target, "right");
  await page.getByRole("menuitem", { name, exact: true }).click();
}

/** Returns the positions of layers relative to their board, in design pixels. */
function layerPositions(...ids: string[]): Promise<number[][]> {
  return board("home").evaluate((element, ids) => {
    const origin = element.getBoundingClientRect();
    return ids.map((id) => {
      const { x = 0, y = 0, width = 0 } = element.querySelector(`[data-node="${id}"]`)?.getBoundingClientRect() ?? {};
      return [x - origin.x, y - origin.y, width].map((length) => Math.round((length * 800) / origin.width));
    });
  }, ids);
}

async function switchMode(name: string): Promise<void> {
  await button(/Switch between/).click();
  await page.getByRole("menuitemradio", { name: new RegExp(`^${name}`) }).click();
}

test("an empty folder becomes a design that opens again, and the frame beneath takes no keys", async () => {
  files = designWindow.newFolder();
  await switchMode("Design");
  await button("Choose a folder").click();
  await answerDialog(designWindow.app, files.folder);
  await page.getByText("Prompt the agent to design this").waitFor();
  const created = () => readdirSync(files.path("")).filter((name) => name !== ".history"); // saved with a delay
  await expect.poll(() => created().sort()).toEqual(["README.md", "artboards", "design.json"]);
  await expectAccessible(page);

  await pressKeys("?", "Control+k", "r");
  await page.getByRole("button", { name: "Rectangle (R)", pressed: true }).waitFor();
  expect(await page.getByRole("dialog").count()).toBe(0);

  await page.emulateMedia({ forcedColors: "active", colorScheme: "dark" });
  const layers = page.locator("[data-design-artboard] > *").first();
  expect(await layers.evaluate((root) => getComputedStyle(root).backgroundColor)).toBe("rgb(255, 255, 255)");
  await page.emulateMedia({ forcedColors: null, colorScheme: null });

  // A laptop of 1366 by 768 pixels with everything at 200 %.
  const [width = 0, height = 0] = await page.evaluate(() => [innerWidth, innerHeight]);
  await page.setViewportSize({ width: 683, height: 340 });
  await button("Send").hover();
  await switchMode("Orvane");
  await page.setViewportSize({ width, height });
  await pressKeys("Control+k");
  await page.getByRole("dialog").waitFor();
  await pressKeys("Escape");
  await switchMode("Design");
  await page.getByText("Prompt the agent to design this").waitFor();
  await page.reload();
  await page.getByText("Prompt the agent to design this").waitFor();

  await button("Close design").click();
  const recent = button(new RegExp(`^${basename(files.folder)}`));
  await recent.waitFor();
  await expectAccessible(page);
  files.write("design.json", "{");
  await recent.click();
  await page.getByText("design.json is not valid JSON").waitFor();
  await expectAccessible(page);
  files.writeDesign([{ id: "home", tree: {} }]);
  await board("home").waitFor();

  // Until `pagehide`, the app may still reset the number of crashes.
  const endAsFrozen = () => addEventListener("pagehide", () => localStorage.setItem("orvane.design.crashes.v1", "2"));
  await page.evaluate(endAsFrozen);
  await page.reload();
  await page.getByText(`${basename(files.folder)} was not reopened`).waitFor();
  await recent.waitFor(); // The list is not loaded again, so it still contains the folder that is now deleted.
  rmSync(files.folder, { recursive: true });
  await recent.click();
  await page.getByRole("alert").getByText("That design is not in your recent designs").waitFor();
});

test("keys select, move, resize, order and wrap layers", async () => {
  await openBoards(
    box("a", absolutePosition(40, 60)),
    box("b", absolutePosition(180, 60)),
    box("c", absolutePosition(320, 60)),
  );
  await clickCenter(layer("a"));
  await pressKeys("ArrowRight", "Shift+ArrowDown", "Control+Shift+ArrowRight");
  await expect.poll(() => savedStyle("a")).toMatchObject({ left: "41px", top: "70px", width: "130px" });
  // The moves are one undo step, or two if the keys were slow. Extra undo commands have no effect.
  await pressKeys("Control+z", "Control+z", "Control+z", "Control+y", "Control+z");
  await expect.poll(() => savedStyle("a")).toMatchObject({ left: "40px", top: "60px", width: "120px" });

  await pressKeys("]", "]", "[");
  await expectSaved("b a c");
  await pressKeys("Tab", "Control+d");
  await expectSaved("b a c c-2");
  await pressKeys("Control+Shift+l", "Control+Shift+h");
  await expect.poll(() => savedLayers()[3]).toMatchObject({ locked: true, hidden: true });
  await expectHint(page, "Selected 3 matching layers", () => pressKeys("Delete", "Enter", "Control+Alt+a"));

  const before = await layerPositions("a", "b", "c");
  await pressKeys("Shift+A");
  await expectSaved("frame(a b c)");
  expect(await layerPositions("a", "b", "c")).toEqual(before);
  await pressKeys("Enter", "ArrowRight");
  await expectSaved("frame(b a c)");
  await pressKeys("Shift+Enter", "Control+d", "Escape", "Control+a", "Backspace");
  await expectSaved("");
});

test("a centred layer keeps its place when it is wrapped in flex", async () => {
  const centred = box("centred", { position: "absolute", left: "50%", top: "200px", translate: "-50%" });
  await openBoards(box("above", absolutePosition(340, 40)), centred);
  const before = await layerPositions("above", "centred");
  await clickCenter(layer("above"));
  await pressKeys("Control+a", "Shift+A");
  await expectSaved("frame(above centred)");
  expect(await layerPositions("above", "centred")).toEqual(before);
});

test("pinned, centred and static layers move by keys from where they show", async () => {
  const pinned = box("pinned", { position: "absolute", right: "20px", top: "20px" });
  const centred = box("centred", { position: "absolute", left: "50%", top: "200px", translate: "-50%" });
  const plain = box("plain", { width: "400px", height: "300px", margin: "30px", border: "9px solid" }, [box("in", {})]);
  await openBoards(plain, pinned, centred);
  for (const id of ["pinned", "centred", "in"]) {
    const [[x = 0, y = 0] = []] = await layerPositions(id);
    await clickCenter(layer(id));
    await pressKeys("Shift+ArrowLeft", "Control+d");
    await expect
      .poll(() => layerPositions(id, `${id}-2`))
      .toEqual([
        [x - 10, y, 120],
        [x + 6, y + 16, 120],
      ]);
  }
  await expect.poll(() => savedStyle("pinned-2")?.right).toBe("14px");
});

test("keys zoom the canvas, never the page", async () => {
  await openBoards(box("a", absolutePosition(40, 60)));
  const [fitted, pixelRatio] = [await zoom(), await page.evaluate(() => devicePixelRatio)];
  for (const [key, percent] of [
    ["Control+0", 100],
    ["Control+=", 125],
    ["Control+-", 100],
    ["Shift+Digit1", fitted],
  ] as const) {
    await pressKeys(key);
    await expect.poll(zoom).toBe(percent);
  }
  await clickCenter(layer("a"));
  await pressKeys("Shift+Digit2");
  await expect.poll(zoom).toBe(100);
  expect(await page.evaluate(() => devicePixelRatio)).toBe(pixelRatio);
});

test("layers paste into another board, also after a drag to it, and HTML from another program becomes layers", async () => {
  const badge = box("badge", absolutePosition(600, 400));
  const tile = box("tile", { position: "relative", overflow: "hidden" });
  const list = box("list", { ...absolutePosition(300, 60), "overflow-y": "auto" }, [tile]);
  await openBoards({ ...box("card", absolutePosition(40, 60)), name: "Price card" }, list, badge);
  await clickCenter(layer("card"));
  await pressKeys("Control+x");
  await expectSaved("list(tile) badge");
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain('data-node="card"');
  await chooseFromMenu(board("about"), "Paste");
  await expect
    .poll(() => savedLayers("about"))
    .toMatchObject([{ name: "Price card", style: absolutePosition(40, 60) }]);

  const [from, to] = [await centerOn(layer("badge")), await centerOn(board("about"))];
  await expectHint(page, "To move it to another one, cut and paste it", () =>
    drag(page, from, { x: to.x - from.x, y: to.y - from.y }),
  );
  await pressKeys("Control+x");
  await expectSaved("list(tile)");
  await chooseFromMenu(board("about"), "Paste");
  await expect.poll(() => savedLayers("about")[1]?.style.left).toBe("340px"); // in the middle of the board
  await clickCenter(layer("tile"));
  await pressKeys("Control+v");
  await expect.poll(() => savedLayers()[0]?.children?.[0]?.children?.[0]?.style.left).toBe("0px");

  await page.evaluate(() => navigator.clipboard.writeText('<h1 style="color: red">Sale</h1><script>alert(1)</script>'));
  await clickCenter(board("home"));
  await pressKeys("Control+v");
  await expect
    .poll(() => savedLayers()[1])
    .toMatchObject({ type: "text", tag: "h1", text: "Sale", style: { color: "red" } });

  await page.evaluate((svg) => navigator.clipboard.writeText(svg), ENDLESS_SVG);
  await pressKeys("Control+v");
  await page.getByText("This image takes too long to draw").waitFor();
});

test.each(["flex", "block"])("a layer pasted beside drawn ones on a %s artboard can be dragged", async (display) => {
  const row = box("row", { display: "flex", ...absolutePosition(40, 60) }, [box("tile", { "flex-grow": "1" })]);
  const greeting: DesignNodeInput = { id: "greeting", text: "Good morning, visitor", style: { "font-size": "48px" } };
  const hero = box("hero", { display: "flex", "align-items": "center", width: "700px", ...absolutePosition(40, 480) }, [
    greeting,
  ]);
  const intro = { id: "intro", text: "Here is what has happened since your last visit.", style: { flex: "1" } };
  const band = box("band", { display: "flex", width: "500px", ...absolutePosition(200, 60) }, [intro]);
  const tree = { style: { ...WHITE, display, padding: "64px" }, children: [row, hero, band] };
  const phoneTree = { style: { ...WHITE, display }, children: [box("bar", absolutePosition(0, 0))] };
  files = await designWindow.openDesign([
    { id: "home", name: "Home", tree },
    { id: "phone", name: "Phone", width: 390, tree: phoneTree },
  ]);
  await clickCenter(layer("row"));
  await clickCenter(layer("tile"));
  await pressKeys("Control+c");
  await clickCenter(board("home"));
  await pressKeys("Control+v");
  await expect.poll(() => savedStyle("tile-2")).toMatchObject({ width: "120px", ...absolutePosition(40, 140) });
  await drag(page, await centerOn(layer("tile-2")), { x: 0, y: 60 });
  await expect.poll(() => Number.parseInt(savedStyle("tile-2")?.top ?? "", 10)).toBeGreaterThan(180);
  await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(8, 8);
    canvas.getContext("2d");
    await navigator.clipboard.write([new ClipboardItem({ "image/png": await canvas.convertToBlob() })]);
  });
  await pressKeys("Escape", "Control+v");
  await expect.poll(() => savedStyle("image")).toMatchObject(absolutePosition(240, 190));
  await clickCenter(layer("greeting"));
  await pressKeys("Control+c");
  await clickCenter(board("home"));
  await pressKeys("Control+v");
  await expect.poll(() => savedLayers().at(-1)?.text).toBe(greeting.text);
  const [title, copy] = [await boxOf(layer("greeting")), await boxOf(layer(savedLayers().at(-1)?.id ?? ""))];
  expect(copy.height, "the copy has as many lines").toBeCloseTo(title.height, 0);
  await clickCenter(layer("intro"));
  await pressKeys("Control+c");
  await clickCenter(board("phone"));
  await pressKeys("Control+v");
  await expect.poll(() => savedLayers("phone")[1]?.style.width).toBe("390px");
});

test("sections that are pasted one after another onto a screen with a tab bar follow each other", async () => {
  const section = (id: string, height: string) => box(id, { width: "auto", height, margin: "20px 40px" });
  const banner = box("banner", { width: "900px" });
  const tabBar = box("tabs", { ...absolutePosition(0, 520), width: "800px" });
  const column = { ...WHITE, display: "flex", "flex-direction": "column" };
  files = await designWindow.openDesign([
    {
      id: "home",
      name: "Home",
      tree: { style: column, children: [section("header", "80px"), section("hero", "200px"), banner] },
    },
    { id: "about", name: "About", tree: { style: WHITE, children: [tabBar] } },
  ]);
  for (const [index, id] of ["header", "hero", "banner"].entries()) {
    await clickCenter(layer(id));
    await pressKeys("Control+c");
    const { x, y, width, height } = await boxOf(board("about"));
    await page.mouse.click(x + width / 2, y + height * 0.8); // A click on a section would paste into it.
    await pressKeys("Control+v");
    await expect.poll(() => savedLayers("about").length).toBe(index + 2);
  }
  const places = savedLayers("about")
    .slice(1)
    .map(({ style }) => `${style.left} ${style.top} ${style.width}`);
  expect(places).toEqual(["40px 20px 720px", "40px 140px 720px", "0px 360px 800px"]);
});

test("layers keep their arrangement when they are pasted onto an empty artboard", async () => {
  const tiles = ["one", "two"].map((id) => box(id, {}));
  const row = box("row", { display: "flex", gap: "20px", padding: "40px", width: "auto", height: "auto" }, tiles);
  const note: DesignNodeInput = { id: "note", text: "Free delivery", style: { "text-align": "center" } };
  const size = { width: 400, height: 300 };
  const empty = { ...size, tree: { style: WHITE, children: [] } };
  files = await designWindow.openDesign([
    {
      id: "home",
      name: "Home",
      ...size,
      tree: { style: WHITE, children: [row, note, box("badge", absolutePosition(200, 200))] },
    },
    { id: "together", name: "Together", x: 450, ...empty },
    { id: "singly", name: "Singly", x: 0, y: 350, ...empty },
    { id: "mixed", name: "Mixed", x: 450, y: 350, ...empty },
  ]);
  for (const [id, target, ...keys] of [
    ["badge", "mixed", "Control+a"],
    ["one", "together", "Control+a"],
    ["one", "singly"],
    ["two", "singly"],
  ] as const) {
    if (id !== "badge") await clickCenter(layer("row"));
    await clickCenter(layer(id));
    await pressKeys(...keys, "Control+c");
    await clickCenter(board(target));
    const count = savedLayers(target).length;
    await pressKeys("Control+v");
    await expect.poll(() => savedLayers(target).length).toBeGreaterThan(count);
  }
  const places = (target: string) => savedLayers(target).map(({ style }) => `${style.left} ${style.top}`);
  expect(places("mixed")).toEqual(["0px 0px", "0px 160px", "200px 200px"]);
  expect(savedLayers("mixed")[1]?.style.width, "the words stay in the middle").toBe("400px");
  for (const target of ["together", "singly"]) expect(places(target), target).toEqual(["40px 40px", "180px 40px"]);
});

test("cards beside each other on a wide artboard do not cover each other when they are pasted onto a narrow one", async () => {
  // The height of the cards follows from their content.
  const size = { width: "300px", height: "auto", padding: "40px 0" };
  const card = (id: string, left: number) => box(id, { ...absolutePosition(left, 100), ...size });
  const cards = ["one", "two", "three"].map((id, index) => card(id, index * 320));
  files = await designWindow.openDesign([
    { id: "home", name: "Home", width: 1000, tree: { style: WHITE, children: cards } },
    { id: "phone", name: "Phone", x: 1100, width: 310, tree: { style: WHITE, children: [] } },
  ]);
  for (const [index, id] of ["one", "two", "three"].entries()) {
    await clickCenter(layer(id));
    await pressKeys("Control+c");
    await clickCenter(board("phone"));
    await pressKeys("Control+v");
    await expect.poll(() => savedLayers("phone").length).toBe(index + 1);
  }
  const places = savedLayers("phone").map(({ style }) => `${style.left} ${style.top}`);
  expect(places).toEqual(["0px 100px", "5px 180px", "5px 260px"]);
});

test("texts above and on a drawn card keep their places when they are cut and pasted, and a copy is not hidden by the card", async () => {
  const title: DesignNodeInput = { id: "title", type: "text", text: "Roadmap", style: { "font-size": "48px" } };
  const note: DesignNodeInput = {
    id: "note",
    text: "Draft",
    style: { position: "absolute", right: "20px", top: "16px", width: "90px" },
  };
  const card = box("card", { ...absolutePosition(64, 130), width: "600px", height: "300px" }, [note]);
  const tree = { style: { ...WHITE, display: "flex", "flex-direction": "column", padding: "64px" } };
  files = await designWindow.openDesign([
    { id: "home", name: "Home", tree: { ...tree, children: [title, card] } },
    { id: "about", name: "About", tree: { ...tree, children: [{ ...card, children: [] }] } },
  ]);
  await clickCenter(layer("card"));
  await clickCenter(layer("note"));
  await pressKeys("Control+c");
  const { x: left, y: top } = await boxOf(board("about"));
  for (const place of [absolutePosition(554, 146), absolutePosition(554, 430)]) {
    await page.mouse.click(left + 5, top + 5); // A click on the card would paste into it.
    await pressKeys("Control+v");
    await expect.poll(() => savedLayers("about").at(-1)?.style).toMatchObject(place);
  }
  await clickCenter(layer("title"));
  await pressKeys("Control+d");
  await expectSaved("title card(note) title-2");
  const { x, y } = await centerOn(layer("title-2"));
  const shown = await page.evaluate(
    ([x = 0, y = 0]) =>
      document.elementsFromPoint(x, y).flatMap((element) => element.getAttribute("data-node") ?? [])[0],
    [x, y],
  );
  expect(shown).toBe("title-2");

  await pressKeys("Control+z");
  for (const [id, before, between, after] of [
    ["title", "title card(note)", "card(note)", "card(note) title"],
    ["note", "card(note) title", "card title", "card title note"],
  ] as const) {
    await expectSaved(before);
    const place = await layerPositions(id);
    await clickCenter(layer("card")); // Selects another layer first: a click on a selected text would edit it.
    await clickCenter(layer(id));
    await pressKeys("Control+x");
    await expectSaved(between);
    await pressKeys("Control+v");
    await expectSaved(after);
    expect(await layerPositions(id)).toEqual(place);
  }
});

test("a badge that is copied from one card to another keeps its place in the card", async () => {
  const column = { display: "flex", "flex-direction": "column" };
  const badge = box("badge", { ...absolutePosition(90, 10), width: "20px", height: "20px" });
  const cards = [box("one", { ...column, position: "relative" }, [badge]), box("two", column)];
  await openBoards(box("row", { display: "flex", gap: "20px", padding: "40px", width: "auto", height: "auto" }, cards));
  await clickCenter(layer("badge"));
  await pressKeys("Control+c");
  await clickCenter(layer("two"));
  await pressKeys("Control+v");
  await expectSaved("row(one(badge) two(badge-2))");
  const [from, to] = [await boxOf(layer("badge")), await boxOf(layer("badge-2"))];
  const [one, two] = [await boxOf(layer("one")), await boxOf(layer("two"))];
  expect(to.x - from.x).toBeCloseTo(two.x - one.x);
  expect(to.y).toBeCloseTo(from.y);
});

test("layers that are pasted while a drawn title is selected are not hidden by the card below the title", async () => {
  const title = { id: "title", type: "text", text: "Overview", style: absolutePosition(40, 20) } as const;
  const badge = box("badge", absolutePosition(580, 20));
  await openBoards(title, box("card", { ...absolutePosition(40, 80), width: "720px", height: "480px" }, [badge]));
  await clickCenter(layer("badge"));
  await pressKeys("Control+x");
  await clickCenter(layer("title"));
  await pressKeys("Control+v");
  await expectSaved("title card badge");

  const icon = '<svg viewBox="0 0 24 24" width="24" height="24"><path d="M2 2h20v20H2z"/></svg>';
  await page.evaluate((svg) => navigator.clipboard.writeText(svg), icon);
  await clickCenter(layer("title"));
  await pressKeys("Control+v");
  await expect.poll(() => savedLayers().map(({ type }) => type)).toEqual(["text", "frame", "frame", "vector"]);
});

test("Ctrl+C copies a clicked layer even if text in a panel is selected, and Ctrl+V scrolls to the new layer", async () => {
  await openBoards(box("a", absolutePosition(40, 60)));
  const note = page.getByText("Select an artboard or layer to edit it");
  await note.evaluate((element) => getSelection()?.selectAllChildren(element));
  await clickCenter(layer("a"));
  await pressKeys("Control+c");
  await page.mouse.wheel(5000, 0);
  await expect.poll(async () => (await centerOn(layer("a"))).x).toBeLessThan(0);
  await pressKeys("Control+v");
  await expect.poll(async () => (await centerOn(layer("a-2"))).x).toBeGreaterThan(0);
});

test("the menu acts on layers, boards and the canvas, and undo brings back a board with its file", async () => {
  await openBoards(box("a", absolutePosition(40, 60)), box("b", absolutePosition(400, 400)));
  await clickCenter(layer("a"), "right");
  await page.getByRole("menu", { name: "Design actions" }).waitFor();
  await expectAccessible(page);
  await pressKeys("Delete", "Escape"); // The menu handles both keys.
  await chooseFromMenu(layer("a"), "Bring forward");
  await expectSaved("b a");
  await chooseFromMenu(layer("b"), "Hide");
  await expect.poll(() => savedLayers()[0]?.hidden).toBe(true);

  await chooseFromMenu(board("about"), "Tidy up artboards");
  await expect.poll(() => savedBoards()[1]).toMatchObject({ x: 880, y: 0 });
  await chooseFromMenu(board("about"), "Delete artboard");
  await expect.poll(() => existsSync(files.path("artboards/about.json"))).toBe(false);
  await clickCenter(layer("a"));
  await pressKeys("Control+z", "Shift+ArrowDown"); // Moves the board, which the undo has selected again.
  await expect.poll(() => savedBoards()[1]).toMatchObject({ id: "about", y: 10 });
  expect(files.readBoard("about").style).toEqual(WHITE);

  await page.locator("[data-design-canvas]").click({ button: "right", position: { x: 20, y: 20 } });
  await page.getByRole("menuitem", { name: "New artboard" }).click();
  await expect.poll(() => savedBoards()[2]).toMatchObject({ name: "Artboard 3", x: 1760, y: 0, width: 800 });
});

test("a held Delete removes only what was selected, and boards are cut, pasted and copied whole", async () => {
  await openBoards(box("a", absolutePosition(40, 60)), box("b", absolutePosition(400, 60)));
  await clickCenter(layer("a"));
  for (let pressed = 0; pressed < 3; pressed++) await page.keyboard.down("Delete"); // The later events are key repeats.
  await page.keyboard.up("Delete");
  await expectSaved("b");
  expect(await board("home").count()).toBe(1);

  const describeBoards = () => savedBoards().map(({ name, x, y, width }) => [name, x, y, width].join(" "));
  const whole = describeBoards();
  await pressKeys("Escape", "Control+a", "Control+x");
  await expect.poll(savedBoards).toEqual([]);
  await pressKeys("Control+v");
  await expect.poll(describeBoards).toEqual(whole);
  await expectSaved("b");
  await pressKeys("Control+c", "Control+v");
  await expect.poll(describeBoards).toEqual([...whole, "Home 1780 0 800", "About 2680 300 800"]);
  const copyCode = () => button("Copy the selection as React / Next.js").click();
  await expectHint(page, "Copied only Home as React / Next.js", copyCode);
  await button("Delete 2 artboards").click();
  await expect.poll(describeBoards).toEqual(whole);
});

test("what is drawn, pasted or copied over an instance goes beside it, and a refused change says why", async () => {
  const main = { ...box("card", absolutePosition(40, 60), [box("in", absolutePosition(10, 10))]), component: true };
  const copy = {
    ...box("copy", absolutePosition(400, 60), [box("copy-in", absolutePosition(10, 10))]),
    instanceOf: "home/card",
  };
  await openBoards({ ...main, type: "frame" }, { ...copy, type: "frame" });
  await clickCenter(layer("copy"));
  await expectHint(page, "Change this in the main component", () => pressKeys("Enter", "Control+d"));
  await pressKeys("Control+c", "Control+v");
  await expectSaved("card(in) copy(copy-in) copy-in-2");
  expect(savedStyle("copy-in-2")).toMatchObject(absolutePosition(410, 140));
  await pressKeys("Delete");
  await expectSaved("card(in) copy(copy-in)");

  await pressKeys("r");
  const { x, y } = await layer("copy").evaluate((element) => element.getBoundingClientRect().toJSON());
  await page.mouse.move(x + 5, y + 5);
  await page.mouse.down();
  await page.mouse.move(x + 30, y + 30, { steps: 3 });
  await page.mouse.up();
  await expectSaved("card(in) copy(copy-in) rectangle");
});

test("after a form in a panel was sent with Enter, keys reach neither the layers nor the tools", async () => {
  await openBoards(box("a", absolutePosition(40, 60)));
  await clickCenter(layer("a"));
  await page.getByRole("tab", { name: "Theme" }).click();
  for (const [opener, field] of [
    ["Add color style", "Color style name"],
    ["Add mode", "Mode name"],
  ] as const) {
    await button(opener).click();
    await page.getByRole("textbox", { name: field, exact: true }).last().fill("night");
    await pressKeys("Enter");
    await expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute("aria-label"))).toBe(opener);
    await pressKeys("r", "Delete");
    expect(await page.getByRole("button", { name: "Rectangle (R)", pressed: true }).count()).toBe(0);
  }
  await expectSaved("a");
  await pressKeys("Control+z", "Control+z");
  await expect.poll(() => page.getByRole("button", { name: "Delete night" }).count()).toBe(0);
});

test("a typed size holds in a flex frame, and values in which layers differ show as mixed", async () => {
  const column = {
    display: "flex",
    "flex-direction": "column",
    width: "200px",
    height: "100px",
    ...absolutePosition(40, 60),
  };
  await openBoards(box("column", column, [box("a", {}), box("b", { "background-color": "#ffffff", opacity: "0.5" })]));
  await clickCenter(layer("a"));
  await pressKeys("Enter");
  const panel = page.getByLabel("Properties");
  const heightField = panel.getByRole("textbox", { name: "H", exact: true });
  await expect.poll(() => heightField.inputValue()).toBe("50"); // The frame shrinks the layer from its 80 px.
  await heightField.fill("88");
  await pressKeys("Enter");
  const scale = () => board("home").evaluate((element) => element.getBoundingClientRect().width / 800);
  const height = () => layer("a").evaluate((element) => element.getBoundingClientRect().height);
  await expect.poll(async () => Math.round((await height()) / (await scale()))).toBe(88);

  await pressKeys("Control+a");
  for (const name of ["Color", "Opacity"]) {
    const field = panel.getByRole("textbox", { name, exact: true }).first();
    await expect.poll(() => field.getAttribute("placeholder")).toBe("Mixed");
    expect(await field.inputValue()).toBe("");
  }
  await panel.getByRole("textbox", { name: "Color", exact: true }).first().fill("#102030");
  await pressKeys("Enter");
  const colors = () => savedLayers()[0]?.children?.map(({ style }) => [style["background-color"], style.opacity]);
  await expect.poll(colors).toEqual([
    ["#102030", undefined],
    ["#102030", "0.5"],
  ]);
});

test("Fit leaves the agent's prompt free", async () => {
  await designWindow.openDesign([{ id: "home", width: 400, height: 2000, tree: { style: WHITE, children: [] } }]);
  const prompt = await page.getByLabel("Design agent", { exact: true }).boundingBox();
  const shown = await board("home").boundingBox();
  expect((shown?.y ?? 0) + (shown?.height ?? 0)).toBeLessThan(prompt?.y ?? 0);
});

test("an edit that could not be saved survives a switch to another mode, and so does the open design", async () => {
  await openBoards(box("a", absolutePosition(40, 60)));
  const [boards, elsewhere] = [files.path("artboards"), join(designWindow.newFolder().folder, "artboards")];
  renameSync(boards, elsewhere);
  symlinkSync(elsewhere, boards); // The shell refuses to write through a symbolic link.
  await clickCenter(layer("a"));
  await pressKeys("Shift+ArrowRight");
  await page.getByText("Not saved").waitFor();

  await switchMode("Orvane");
  rmSync(boards);
  renameSync(elsewhere, boards);
  await switchMode("Design");
  await expect.poll(() => savedStyle("a")?.left).toBe("50px");

  await switchMode("Orvane");
  const [manifest, moved] = [files.path("design.json"), files.path("moved.json")];
  renameSync(manifest, moved);
  await switchMode("Design");
  await page.getByText("This folder has no design.json").waitFor();
  renameSync(moved, manifest);
  await page.getByText("This folder has no design.json").waitFor({ state: "hidden" });
  await expect.poll(() => board("home").count()).toBe(1);
});

test("a deep link to a thread leaves design mode, which would cover it", async () => {
  await openBoards();
  await designWindow.desktop.start("orvanebot://thread/first?bot=b1");
  await page.getByRole("textbox", { name: /^Message / }).click();
  expect(await board("home").count()).toBe(0);
});
