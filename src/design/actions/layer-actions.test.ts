// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { shownNotices } from "@/lib/notices/notices";
import { filterStyle } from "../model/components/instance-styles";
import { findNode, updateNode } from "../model/layer-tree";
import { boardTree, type DesignSession } from "../model/session";
import { tokenValues } from "../model/tokens/token-modes";
import { frame, openTestDesign, text } from "../test-design";
import { duplicateSelection, nudgeSelection, reorderSelection } from "./arrange-layers";
import { copySelection, cutSelection, pasteClipboard, pasteOnCanvas, pasteOnKeyPress } from "./clipboard";
import { commitBoard, patchBoardEntry } from "./commit";
import { makeComponent } from "./components";
import { createLayer, dropImages } from "./create-layers";
import { deleteSelection, styleSelection, toggleSelectionFlag } from "./edit-layers";
import { setTextRuns } from "./edit-text";
import { select } from "./editor";
import { setAbsolutePosition, setSizeMode } from "./layout";
import { addToken, applyTextStyle, createTextStyle, makeLength, setTextStyle, setToken } from "./styles";

// `checkSvg` draws the SVG in an iframe, which the test environment cannot load.
vi.mock("@/lib/images/check-svg", () => ({ checkSvg: async () => {} }));

let session: DesignSession;
beforeEach(async () => {
  const row = frame("row", [text("a"), text("b"), text("c")], { display: "flex" });
  ({ session } = await openTestDesign({ home: frame("root", [row, frame("card")]) }));
});
afterEach(() => vi.restoreAllMocks());

const layer = (id: string) => findNode(boardTree(session, "home") ?? frame("root"), id);
const childIds = (id: string) => layer(id)?.children?.map((child) => child.id);
const selectLayers = (...nodes: string[]) => select(session, { board: "home", nodes });

test("a click in a flex frame joins its flow, and a drag is placed freely", () => {
  createLayer(session, "home", "row", 1, "rect", { x: 5, y: 5, width: 0, height: 0 });
  createLayer(session, "home", "row", 9, "text", { x: 5.4, y: 6.6, width: 300, height: 40 });
  expect(childIds("row")).toEqual(["a", "rectangle", "b", "c", "text"]);
  expect(layer("rectangle")?.style).toEqual({
    width: "100px",
    height: "100px",
    "background-color": "#d9d9d9",
    "flex-shrink": "0",
  });
  expect(layer("text")?.style).toEqual({
    "font-size": "16px",
    width: "300px",
    position: "absolute",
    left: "5px",
    top: "7px",
  });
});

test("on a flex artboard with drawn layers, a click and a dropped picture are placed where the user put them", async () => {
  const flex = { display: "flex", padding: "64px" };
  const sidebar = frame("sidebar", [], { position: "absolute", left: "0px", top: "0px" });
  const mixed = frame("root", [text("title"), sidebar], flex);
  ({ session } = await openTestDesign({ home: frame("root", [sidebar], flex), empty: frame("root", [], flex), mixed }));
  createLayer(session, "home", "root", 1, "text", { x: 300, y: 40, width: 0, height: 0 });
  await dropImages(session, "home", "root", { x: 400, y: 90 }, [new File(["a"], "a.png")]);
  createLayer(session, "mixed", "root", 2, "text", { x: 300, y: 40, width: 0, height: 0 });
  expect(layer("text")?.style).toMatchObject({ position: "absolute", left: "300px", top: "40px" });
  expect(boardTree(session, "mixed")?.children?.[2]?.style.position).toBe("absolute");
  expect(layer("image")?.style).toMatchObject({ position: "absolute", left: "400px", top: "90px" });
  createLayer(session, "empty", "root", 0, "text", { x: 300, y: 40, width: 0, height: 0 });
  expect(boardTree(session, "empty")?.children?.[0]?.style.position).toBeUndefined();
});

test("layers that fill the height of a frame do not collapse when the height of the frame is set to Fit", async () => {
  const column = frame("column", [text("title")], { display: "flex", "flex-direction": "column" });
  const row = frame("row", [column], { display: "flex", height: "200px" });
  ({ session } = await openTestDesign({ home: frame("root", [row]) }));
  setSizeMode(session, "home", "title", "height", "fill");
  expect(layer("title")?.style).toEqual({ flex: "1 1 0", "min-height": "0" });
  setSizeMode(session, "home", "row", "height", "fit");
  expect(layer("title")?.style).toEqual({ flex: "1 1 auto" });
});

test("cards that share a row are equally wide again after the width of the row was set to Fit and back to Fill", async () => {
  const share = { flex: "1 1 0", "min-width": "0" };
  const cards = frame("cards", [frame("a", [], share), frame("b", [], share)], { display: "flex" });
  ({ session } = await openTestDesign({
    home: frame("root", [cards], { display: "flex", "flex-direction": "column" }),
  }));
  setSizeMode(session, "home", "cards", "width", "fit");
  expect(layer("a")?.style).toEqual({ flex: "1 1 auto" });
  setSizeMode(session, "home", "cards", "width", "fill");
  expect([layer("a"), layer("b")].map((card) => card?.style)).toEqual([share, share]);
});

test("an absolute button is not stretched when it joins the flow of a column", async () => {
  const button = frame("button", [text("buy")], { position: "absolute", left: "9px" });
  const column = frame("column", [button], { display: "flex", "flex-direction": "column" });
  ({ session } = await openTestDesign({ home: frame("root", [column]) }));
  setAbsolutePosition(session, "home", "button", false);
  expect(layer("button")?.style).toEqual({ "align-self": "flex-start" });
});

test("dropped images cascade, and a drop that cannot be saved says why and adds nothing", async () => {
  const dropFiles = (...files: File[]) => dropImages(session, "home", "card", { x: 10, y: 20 }, files);
  await dropFiles(new File(["a"], "notes.pdf"));
  expect(session.editor.get().hint).toMatch(/^Only PNG, JPEG/);
  await dropFiles(new File(["a"], "small.png"), new File([new Uint8Array(16 * 1024 * 1024)], "huge.png"));
  expect(shownNotices.get().notices).toMatchObject([{ text: "Images can be up to 15 MB", isError: true }]);
  expect(childIds("card")).toEqual([]);

  await dropFiles(new File(["a"], "logo.v2.png"), new File(["b"], "photo.JPG"));
  expect(layer("card")?.children).toMatchObject([
    { id: "image-2", name: "photo", style: { left: "34px", top: "44px" } },
    { id: "image", name: "logo.v2", src: "assets/logo.v2.png", style: { left: "10px", top: "20px" } },
  ]);
});

test("neighbours move through a row together and stop at its end", () => {
  selectLayers("a", "b");
  nudgeSelection(session, 1, 0);
  nudgeSelection(session, 1, 0);
  expect(childIds("row")).toEqual(["c", "a", "b"]);
  reorderSelection(session, -1);
  expect(childIds("row")).toEqual(["a", "b", "c"]);
});

test.each([
  { selected: ["row"], parent: "root", children: ["row", "row-2", "row-3", "card"] },
  { selected: ["card"], parent: "card", children: ["row-2", "row-3"] },
  { selected: ["card"], isHidden: true, parent: "root", children: ["row", "card", "row-2", "row-3"] },
  { copied: "card", selected: ["a"], parent: "row", children: ["a", "card-2", "card-3", "b", "c"] },
  { selected: ["a"], parent: "root", children: ["row", "row-2", "row-3", "card"] },
  { selected: ["a", "b"], parent: "root", children: ["row", "card", "row-2", "row-3"] },
])("a copied frame is pasted twice into $parent with $selected selected", async (given) => {
  const { copied = "row", selected, isHidden, parent, children } = given;
  selectLayers(copied);
  await copySelection(session);
  selectLayers(...selected);
  if (isHidden) toggleSelectionFlag(session, "hidden");
  await pasteClipboard(session);
  await pasteClipboard(session);
  expect(childIds(parent)).toEqual(children);
});

test("several copied layers are pasted into their own frame, also repeatedly", async () => {
  selectLayers("a", "b");
  await copySelection(session);
  await pasteClipboard(session);
  await pasteClipboard(session);
  expect(childIds("row")).toEqual(["a", "b", "c", "a-2", "b-2", "a-3", "b-3"]);
  expect(childIds("root")).toEqual(["row", "card"]);
});

test("a card is not pasted into its earlier copy, in which the user has edited a text", async () => {
  selectLayers("row");
  await copySelection(session);
  await pasteClipboard(session);
  selectLayers(childIds("row-2")?.[0] ?? "");
  await pasteClipboard(session);
  expect(childIds("root")).toEqual(["row", "row-2", "row-3", "card"]);
});

test.each([
  { moved: "background", direction: -1 },
  { moved: "title", direction: 1 },
] as const)("a title is visible above a drawn background once $moved was moved ($direction)", async (step) => {
  const background = frame("background", [], { position: "absolute", left: "0px", top: "0px" });
  ({ session } = await openTestDesign({ home: frame("root", [text("title"), background], { display: "flex" }) }));
  selectLayers(step.moved);
  reorderSelection(session, step.direction);
  expect(childIds("root")).toEqual(["background", "title"]);
  expect(layer("title")?.style.position).toBe("relative"); // CSS paints layers without a position first.
});

test("a drawn layer that is pasted into a flex frame joins its flow, but a badge and several drawn layers do not", async () => {
  const drawn = { position: "absolute", left: "9px", top: "9px" };
  const row = frame("row", [text("badge", drawn)], { display: "flex" });
  ({ session } = await openTestDesign({
    home: frame("root", [row, frame("list", [], { display: "flex" }), text("a", drawn), text("b", drawn)]),
  }));
  for (const copied of [["a"], ["badge"], ["a", "b"]]) {
    selectLayers(...copied);
    await copySelection(session);
    selectLayers("list");
    await pasteClipboard(session);
  }
  expect(layer("list")?.children?.map(({ style }) => style.position)).toEqual([
    undefined,
    ...Array(3).fill("absolute"),
  ]);
});

test("a copied frame can be pasted into a frame that has the same id on another board", async () => {
  ({ session } = await openTestDesign({
    home: frame("root", [frame("button"), frame("card")]),
    about: frame("root", [frame("button"), frame("button-2")]),
  }));
  for (const target of ["button", "button-2"]) {
    selectLayers("button");
    await copySelection(session);
    selectLayers("card");
    await pasteClipboard(session);
    select(session, { board: "about", nodes: [target] });
    await pasteClipboard(session);
    const targetFrame = boardTree(session, "about")?.children?.find(({ id }) => id === target);
    expect(targetFrame?.children).toHaveLength(1);
  }
});

test("texts and icons look as before when they are pasted onto another artboard", async () => {
  const look = { "font-family": "Lora, serif", "font-size": "14px", "text-align": "center", color: "#ffffff" };
  const { color } = look;
  const shape = { viewBox: "0 0 9 9", paths: [{ d: "M0 0h9", stroke: "currentColor" }] };
  const icon = { id: "icon", type: "vector", name: "Icon", style: {}, ...shape } as const;
  const card = frame("card", [text("price", { "font-size": "20px" }), text("note")], { background: "#222222" });
  const button = { ...frame("button", [text("label")], { background: "red" }), component: true };
  const layers = [card, text("lead"), frame("line"), text("own", look), icon, button];
  ({ session } = await openTestDesign({
    home: frame("root", layers, look),
    plain: frame("root", [frame("box", [text("words")], { background: "#eeeeee" })]),
    other: frame("root"),
    similar: frame("root", [], look),
  }));
  const pasteOn = async (board: string, copy: (from: DesignSession) => Promise<unknown> = copySelection) => {
    selectLayers(...layers.map(({ id }) => id));
    await copy(session);
    select(session, { board, nodes: [] });
    await pasteClipboard(session);
    const pasted = boardTree(session, board)?.children?.slice(-layers.length) ?? [];
    return pasted.map(({ style }) => filterStyle(style, (property) => property in look));
  };
  expect(await pasteOn("plain")).toEqual([look, look, {}, look, { color }, {}]);
  expect(await pasteOn("similar")).toEqual([{}, {}, {}, look, {}, {}]);
  select(session, { board: "plain", nodes: ["box"] });
  await copySelection(session);
  select(session, { board: "similar", nodes: [] });
  await pasteClipboard(session);
  const defaults = { "font-size": "16px", "text-align": "left", color: "#000000" };
  expect(boardTree(session, "similar")?.children?.at(-1)?.style).toMatchObject(defaults);
  makeComponent(session, { board: "home", node: "card" });
  expect(layer("card")?.style.color).toBe(color);
  // Instances would follow the style of a main component.
  expect((await pasteOn("other", cutSelection)).at(-1)).toEqual({});
});

test("layers are copied in their own order, also if they were selected in another one", async () => {
  selectLayers("c", "a");
  await copySelection(session);
  selectLayers();
  await pasteClipboard(session);
  const pasted = boardTree(session, "home")?.children?.slice(-2);
  expect(pasted?.map(({ text }) => text)).toEqual(["a", "c"]);
});

test("a frame that is selected together with its own layers is duplicated and copied once", async () => {
  selectLayers("row", "b");
  duplicateSelection(session);
  expect([childIds("root"), childIds("row")]).toEqual([
    ["row", "row-2", "card"],
    ["a", "b", "c"],
  ]);
  selectLayers("b", "row");
  await copySelection(session);
  selectLayers("card");
  await pasteClipboard(session);
  expect(childIds("card")).toHaveLength(1);
});

test("a pasted mask leaves the layers of the original mask alone", async () => {
  commitBoard(session, "home", (tree) => updateNode(tree, "a", (mask) => ({ ...mask, mask: true })));
  selectLayers("a");
  await copySelection(session);
  await pasteClipboard(session);
  expect(childIds("row")).toEqual(["a", "b", "c", "a-2"]);
});

test("Delete, Cut and the arrow keys, pressed after the last selected layer is gone, leave its board alone", async () => {
  const { manifest } = session.document.get().snapshot ?? {};
  selectLayers("card");
  deleteSelection(session);
  deleteSelection(session);
  await cutSelection(session);
  nudgeSelection(session, 10, 0);
  expect(session.document.get().snapshot?.manifest).toBe(manifest);
  expect(childIds("root")).toEqual(["row"]);

  selectLayers();
  createLayer(session, "home", "root", 1, "rect", { x: 0, y: 0, width: 10, height: 10 });
  session.document.undo();
  deleteSelection(session);
  session.document.redo();
  deleteSelection(session);
  expect(childIds("root")).toEqual(["row", "rectangle"]);

  selectLayers();
  deleteSelection(session);
  expect(boardTree(session, "home")).toBeUndefined();
});

test("a typed style value without its last bracket is completed, not ignored", () => {
  selectLayers("card");
  styleSelection(session, { width: "calc(100% - 8px" });
  expect(layer("card")?.style.width).toBe("calc(100% - 8px)");
});

test("cut deletes nothing if the clipboard refuses the copy", async () => {
  vi.spyOn(navigator.clipboard, "writeText").mockRejectedValue(new Error("denied"));
  selectLayers("card");
  await cutSelection(session);
  expect([session.editor.get().hint, childIds("root")]).toEqual(["Couldn't copy", ["row", "card"]]);
});

test("layers that are pasted into another design keep their pictures, colours, masks and hidden layers", async () => {
  const title = text("title", { color: "var(--brand)", "border-color": "var(--line)" });
  const menu = { ...frame("menu", []), name: "Open menu", hidden: true, mask: true };
  const hero = frame("hero", [title, menu], { "background-image": "url(assets/cat.png)" });
  const photo = { id: "photo", type: "image", name: "Photo", style: {}, src: "assets/cat.png" } as const;
  const team = { ...photo, id: "team", src: "assets/Équipe%20%281%29.png" };
  const shop = await openTestDesign({ home: frame("root", [hero, photo, team], { "font-size": "var(--size)" }) });
  await shop.changeOnDisk({
    "tokens.css":
      ":root { --pink: red; --brand: var(--pink); --line: red; --size: 20px; } [data-mode=dark] { --pink: #e8407f; }",
  });
  patchBoardEntry(shop.session, "home", { mode: "dark" });
  const readAsset = vi.fn(async () => "data:image/png;base64,AAAA");
  const from = { ...shop.session, folder: "/designs/other", bridge: { ...shop.session.bridge, readAsset } };
  select(from, { board: "home", nodes: ["hero", "photo", "team"] });
  await copySelection(from);

  setToken(session, "--line", "blue");
  const saveImage = vi.fn(async () => "assets/cat-2.png");
  await pasteClipboard({ ...session, bridge: { ...session.bridge, saveImage } });
  expect(layer("hero")).toMatchObject({
    style: { "background-image": "url(assets/cat-2.png)", "font-size": "20px" },
    children: [
      { style: { color: "#e8407f", "border-color": "var(--line)" } },
      { name: "Open menu", hidden: true, mask: true },
    ],
  });
  expect(layer("photo")?.src).toBe("assets/cat-2.png");
  expect([readAsset, saveImage].map(({ mock }) => mock.calls.length)).toEqual([2, 2]);
  expect(readAsset).toHaveBeenCalledWith(from.folder, team.src);
  expect(saveImage).toHaveBeenCalledWith(session.folder, "Équipe (1).png", expect.anything());
});

test("artboards are pasted as artboards, also repeatedly and into another design, and link to each other", async () => {
  const link = (to: string) => ({ to, transition: "slide" }) as const;
  const shop = await openTestDesign({
    home: { ...frame("root"), link: link("cart") },
    cart: { ...frame("root", [{ ...frame("back"), link: link("home") }]), link: link("back") },
  });
  const from = { ...shop.session, folder: "/designs/other" };
  const pages = () =>
    [from, session].map(({ document }) => document.get().snapshot?.manifest.pages[0]?.artboards ?? []);
  const before = pages().map(({ length }) => length);
  select(from, { board: "home", nodes: [], boards: ["home", "cart"] });
  await copySelection(from);
  await pasteClipboard(from);
  select(from, { board: pages()[0]?.at(-1)?.id ?? "", nodes: ["back"] }); // The user adapts the copy in between.
  await pasteClipboard(from);
  selectLayers("card");
  await pasteOnCanvas(session);
  await copySelection(from);
  selectLayers("card"); // still selected from an earlier paste, for example
  await pasteClipboard(session);
  expect(pages().map(({ length }, index) => length - (before[index] ?? 0))).toEqual([4, 4]);
  for (const [index, { document }] of [from, session].entries()) {
    const [home, cart] =
      pages()
        [index]?.slice(-2)
        .map(({ id }) => id) ?? [];
    const trees = [home, cart].map((id) => document.get().snapshot?.artboards.get(id ?? ""));
    expect(trees).toMatchObject([
      { link: link(cart ?? "") },
      { link: link("back"), children: [{ link: link(home ?? "") }] },
    ]);
  }
});

test.each([
  { svg: '<path fill="red" d="M0 0h9v9"/>', type: "vector" },
  { svg: '<clipPath id="all"><rect width="40" height="20"/></clipPath><path d="M0 0h9v9"/>', type: "vector" },
  { svg: '<mask id="dot"><circle r="9"/></mask><path mask="url(#dot)" d="M0 0h9v9"/>', type: "image" },
  { svg: '<path style="display:none" d="M0 0h9v9"/><path d="M0 0h4v4"/>', type: "image" },
  { svg: '<g transform="translate(-90 0)"><path d="M90 0h9v9"/></g>', type: "image" },
  { svg: '<path fill="url(#sunset)" d="M0 0h9v9"/>', type: "image" },
  { svg: '<path marker-end="url(#arrowhead)" d="M0 0h9"/>', type: "image" },
  { svg: '<path style="transform: rotate(45deg)" d="M0 0h9"/>', type: "image" },
  { svg: '<rect width="100%" height="100%" fill="white"/><path d="M0 0h9v9"/>', type: "image" },
  { svg: "<style>.a{fill:red}</style><path class='a' d='M0 0h9v9'/>", type: "image" },
  { svg: '<circle r="1"/>'.repeat(500), type: "vector" },
  { svg: '<circle r="1"/>'.repeat(501), type: "image" },
  { svg: `<path d="M0 0h9"/><path d="M0 0${"h1".repeat(100_000)}"/>`, type: "image" },
])("a pasted SVG becomes a vector only if that shows it as it is ($svg)", async ({ svg, type }) => {
  await navigator.clipboard.writeText(`<svg viewBox="0 0 40 20">${svg}</svg>`);
  await pasteClipboard(session);
  const pasted = boardTree(session, "home")?.children?.at(-1);
  expect(pasted).toMatchObject({ type, style: { width: "40px", height: "20px" } });
});

test("a copied picture is pasted instead of earlier layers, where the selection was, and leaves a later one alone", async () => {
  selectLayers("card");
  await copySelection(session);
  await navigator.clipboard.write([new ClipboardItem({ "image/png": new Blob(["a"], { type: "image/png" }) })]);
  selectLayers();
  const pasting = pasteClipboard(session);
  selectLayers("row");
  await pasting;
  expect(childIds("root")).toEqual(["row", "card", "image"]);
  expect(layer("image")?.src).toBe("assets/Picture.png");
  expect(session.editor.get().selection?.nodes).toEqual(["row"]);
});

test("files that were copied in a file manager are pasted instead of earlier layers", async () => {
  selectLayers("card");
  await copySelection(session);
  selectLayers();
  const pressPaste = (...names: string[]) => {
    pasteOnKeyPress(session);
    const clipboardData = { files: names.map((name) => new File(["a"], name)), getData: () => "" };
    document.dispatchEvent(Object.assign(new Event("paste"), { clipboardData }));
  };
  pressPaste("notes.pdf");
  expect(session.editor.get().hint).toMatch(/^Only PNG, JPEG/);
  pressPaste("logo.png", "photo.jpg");
  await vi.waitFor(() => expect(childIds("root")).toHaveLength(4));
  expect(boardTree(session, "home")?.children?.slice(2)).toMatchObject([
    { type: "image", name: "logo", src: "assets/logo.png" },
    { type: "image", name: "photo", src: "assets/photo.jpg" },
  ]);
});

test("texts that are pasted onto a drawn background are not hidden by it", async () => {
  createLayer(session, "home", "card", 0, "rect", { x: 0, y: 0, width: 800, height: 600 });
  await navigator.clipboard.writeText("Hello");
  for (const _ of [1, 2]) {
    selectLayers("card");
    await pasteClipboard(session);
  }
  const positions = layer("card")?.children?.map(({ style }) => style.position);
  expect(positions).toEqual(["absolute", "relative", "relative"]); // CSS paints layers without a position first.
});

test("in a drawn frame, pasted layers are not hidden by the card below the selected title", async () => {
  const drawn = { position: "absolute", left: "9px", top: "9px" };
  const panel = frame("panel", [text("title", drawn), frame("card", [], drawn)]);
  ({ session } = await openTestDesign({ home: frame("root", [frame("row", [text("badge", drawn)]), panel]) }));
  await navigator.clipboard.writeText("Hello");
  selectLayers("title");
  await pasteClipboard(session);
  selectLayers("badge");
  await copySelection(session);
  selectLayers("title");
  await pasteClipboard(session);
  expect(childIds("panel")).toEqual(["title", "card", "text", "badge-2"]);
});

test("on an artboard with a title, pasted texts and added pictures are not hidden by a drawn card", async () => {
  const card = frame("card", [], { position: "absolute", left: "64px", top: "180px" });
  ({ session } = await openTestDesign({ home: frame("root", [text("title"), card], { display: "flex" }) }));
  await navigator.clipboard.writeText("Hello");
  selectLayers();
  await pasteClipboard(session);
  await dropImages(session, "home", "root", { x: 40, y: 40 }, [new File(["a"], "a.png")]);
  const positions = layer("root")?.children?.map(({ style }) => style.position);
  expect(positions).toEqual([undefined, "absolute", "relative", "relative"]);
});

test("on an artboard with a title, copies of the title are not hidden by a drawn card, but a floating bar stays on top", async () => {
  const bar = frame("bar", [], { position: "absolute", left: "0px", top: "80px" });
  const copyTwice = async (id: string) => {
    selectLayers(id);
    duplicateSelection(session);
    selectLayers(id);
    await copySelection(session);
    await pasteClipboard(session);
  };
  ({ session } = await openTestDesign({ home: frame("root", [text("title"), bar], { display: "flex" }) }));
  await copyTwice("title");
  expect(childIds("root")).toEqual(["title", "bar", "title-3", "title-2"]);
  expect([layer("title-2"), layer("title-3")]).toMatchObject([
    { style: { position: "relative" } },
    { style: { position: "relative" } },
  ]);
  ({ session } = await openTestDesign({ home: frame("root", [text("title"), bar], { display: "flex" }) }));
  selectLayers("title", "bar");
  duplicateSelection(session);
  expect(childIds("root")).toEqual(["title", "bar", "bar-2", "title-2"]);
  const mask = { ...bar, id: "mask", mask: true };
  ({ session } = await openTestDesign({ home: frame("root", [text("title"), mask, bar], { display: "flex" }) }));
  selectLayers("title", "mask", "bar");
  duplicateSelection(session);
  expect(childIds("root")?.slice(0, 3)).toEqual(["title", "title-2", "mask"]);
  ({ session } = await openTestDesign({ home: frame("root", [frame("list"), bar], { display: "flex" }) }));
  await copyTwice("list");
  expect(childIds("root")).toEqual(["list", "list-3", "list-2", "bar"]);
});

test("the order of layers stays the same when a page is copied to another artboard or a drawn card joins the flow", async () => {
  const drawn = (id: string) => frame(id, [], { position: "absolute", left: "0px", top: "80px" });
  const page = frame("page", [frame("header"), frame("list"), drawn("bar")], { display: "flex" });
  const home = frame("root", [text("title"), drawn("card"), drawn("button")], { display: "flex" });
  ({ session } = await openTestDesign({ home, page, empty: frame("root", [], { display: "flex" }) }));
  select(session, { board: "page", nodes: ["header", "list", "bar"] });
  await copySelection(session);
  select(session, { board: "empty", nodes: [] });
  await pasteClipboard(session);
  expect(boardTree(session, "empty")?.children?.map(({ id }) => id)).toEqual(["header", "list", "bar"]);

  setAbsolutePosition(session, "home", "card", false);
  expect(childIds("root")).toEqual(["title", "card", "button"]);
  expect(layer("card")?.style).toEqual({ position: "relative" });
});

test.each([
  { copied: "Free\vdelivery", pasted: "Free\ndelivery" }, // from a slide
  { copied: "Ann Lee <ann@example.com>", pasted: "Ann Lee <ann@example.com>" },
  { copied: "Hi <first-name>,\nyour <order number> is here", pasted: "Hi <first-name>,\nyour <order number> is here" },
])("the text $pasted is pasted completely", async ({ copied, pasted }) => {
  await navigator.clipboard.writeText(copied);
  await pasteClipboard(session);
  expect(layer("text")?.text).toBe(pasted);
});

test("a copied text keeps its line breaks where only its HTML can be pasted", async () => {
  setTextRuns(session, { board: "home", node: "a" }, [{ text: "Free\ndelivery" }]);
  selectLayers("a");
  await copySelection(session);
  expect(await navigator.clipboard.readText()).toContain(">Free<br>delivery</p>");
});

test("2 MB of unclosed tags paste as one text, and a hint says that it is cut short", async () => {
  await navigator.clipboard.writeText("<a ".repeat(700_000));
  await pasteClipboard(session);
  expect(layer("text")?.text).toHaveLength(20_000);
  expect(session.editor.get().hint).toBe("A text can be up to 20,000 characters");
});

test("a text style with a name in any script replaces the former style of each selected text", () => {
  styleSelection(session, { "letter-spacing": "8px" }, undefined, "a");
  selectLayers("a");
  createTextStyle(session, "Heading");
  selectLayers("b");
  createTextStyle(session, "本文 ガイド");
  selectLayers("a", "b");
  applyTextStyle(session, "本文-ガイド");
  const style = { "font-size": "var(--text-本文-ガイド-font-size)" };
  expect([layer("a")?.style, layer("b")?.style]).toEqual([style, style]);
});

test("a text follows a variable whose new value is typed without quotes", () => {
  setToken(session, "--cta", '"Buy"');
  commitBoard(session, "home", (tree) => updateNode(tree, "a", (a) => ({ ...a, bind: { text: "--cta" } })));
  setToken(session, "--cta", '6" or 8"');
  expect(layer("a")?.text).toBe('6" or 8"');
});

test("gaps still follow a variable whose new value is typed without a unit", () => {
  const valuesOf = (name: string) => {
    const { tokens = "" } = session.document.get().snapshot ?? {};
    return ["", "dark"].map((mode) => tokenValues(tokens, mode).get(name));
  };
  setToken(session, "--space", "16px");
  setToken(session, "--space", "24");
  setToken(session, "--space", "8", "dark");
  expect(valuesOf("--space")).toEqual(["24px", "8px"]);
  setToken(session, "--gap", "32");
  setToken(session, "--gap", "20", "dark");
  expect(valuesOf("--gap")).toEqual(["32", "20"]);
  makeLength(session, "--gap");
  expect(valuesOf("--gap")).toEqual(["32px", "20px"]);
  setToken(session, "--faded", "0.5");
  commitBoard(session, "home", (tree) =>
    updateNode(tree, "a", (a) => ({ ...a, style: { ...a.style, opacity: "var(--faded)" } })),
  );
  makeLength(session, "--faded");
  expect(valuesOf("--faded")[0]).toBe("0.5");
});

test("a variable that is added while another mode is shown can be used in the default mode too", () => {
  addToken(session, "--space", "12px", "dark");
  addToken(session, "--space", "16px", "dark");
  const { tokens = "" } = session.document.get().snapshot ?? {};
  expect(["", "dark"].map((mode) => tokenValues(tokens, mode).get("--space"))).toEqual(["12px", "16px"]);
});

test("a word in a text that follows a variable keeps its formatting until the variable changes", () => {
  setToken(session, "--cta", '"Buy now"');
  commitBoard(session, "home", (tree) => updateNode(tree, "a", (a) => ({ ...a, bind: { text: "--cta" } })));
  const runs = [{ text: "Buy " }, { text: "now", style: { "font-weight": "700" } }];
  setTextRuns(session, { board: "home", node: "a" }, runs);
  expect(layer("a")).toMatchObject({ spans: runs, bind: { text: "--cta" } });
  setToken(session, "--cta", '"Buy"');
  expect([layer("a")?.text, layer("a")?.spans]).toEqual(["Buy", undefined]);
});

test("a property that a text style has in only one mode is applied to the texts with that style", () => {
  selectLayers("a");
  createTextStyle(session, "Heading");
  setTextStyle(session, "heading", "line-height", "1.1", "phone");
  expect(layer("a")?.style["line-height"]).toBe("var(--text-heading-line-height)");
  expect(tokenValues(session.document.get().snapshot?.tokens ?? "").get("--text-heading-line-height")).toBe("inherit");
});

test("a line height that is added to a text style is not stored for single words, which cannot have one", () => {
  selectLayers("a");
  createTextStyle(session, "Heading");
  const runs = [{ text: "Buy " }, { text: "now", style: { "font-size": "var(--text-heading-font-size)" } }];
  setTextRuns(session, { board: "home", node: "b" }, runs);
  setTextStyle(session, "heading", "line-height", "2");
  expect(layer("a")?.style["line-height"]).toBe("var(--text-heading-line-height)");
  expect(layer("b")?.spans).toEqual(runs);
});

test("formatting that was set for all words belongs to the layer, where the panel shows and changes it", () => {
  const large = { "font-size": "40px", "text-decoration": "underline" };
  const runs = [
    { text: "Fresh ", style: large },
    { text: "bread", style: { ...large, color: "#ff0000" } },
  ];
  setTextRuns(session, { board: "home", node: "a" }, runs);
  expect(layer("a")).toMatchObject({ text: "Fresh bread", style: { "font-size": "40px" } });
  expect(layer("a")?.spans).toEqual([
    { text: "Fresh ", style: { "text-decoration": "underline" } },
    { text: "bread", style: { "text-decoration": "underline", color: "#ff0000" } },
  ]);
  session.document.undo();
  expect(layer("a")).toMatchObject({ text: "a", style: {} });
});
