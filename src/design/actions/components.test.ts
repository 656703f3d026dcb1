// @vitest-environment happy-dom
import { serializeArtboard } from "@shared/design/artboard";
import type { DesignNode, DesignNodeInput, DesignSpan } from "@shared/design/types";
import { expect, test } from "vitest";
import { reviewChanges } from "../agent/review/review-changes";
import { undoOneChange } from "../agent/review/undo-change";
import { resolveComponentRef } from "../model/components/component-graph";
import { instancePropertyControls, setInstanceProp } from "../model/components/edit-instance";
import { addProperty, addVariant, addVariantProperty, removeVariantProperty } from "../model/components/edit-main";
import { mergeReloadedDesign, toSnapshot } from "../model/document/reload-merge";
import { descendantsOf, findNode, insertNode, moveNode, setNodeStyle, updateNode } from "../model/layer-tree";
import { fillsToCss } from "../model/paint/fills";
import { boardTree, type DesignSession } from "../model/session";
import { setStyleEntries } from "../model/style-patch";
import { resolveTokens } from "../model/tokens/references";
import { frame, openTestDesign, readDesign, text } from "../test-design";
import { duplicateSelection, nudgeSelection, wrapSelection } from "./arrange-layers";
import { copySelection, cutSelection, pasteClipboard } from "./clipboard";
import { commitBoard, patchBoardEntry } from "./commit";
import {
  changeLayer,
  changeVariantValue,
  detachLayer,
  insertComponent,
  makeComponent,
  pushToMain,
  removeComponentProperty,
  renameComponentProperty,
  swapComponent,
  unmakeComponent,
} from "./components";
import { createLayer } from "./create-layers";
import { deleteSelection, renameLayer } from "./edit-layers";
import { setTextRuns } from "./edit-text";
import { select } from "./editor";
import { setSizeMode } from "./layout";
import { deleteColorStyle, renameColorStyle, setToken, tokensOfSelection } from "./styles";

const mainComponent = (id: string, children: DesignNodeInput[]) => ({
  ...frame(id, children),
  name: id,
  component: true,
});
const instance = (id: string, of: string) => ({ id, instanceOf: `kit/${of}` });
const KIT = [
  mainComponent("star", [text("glyph")]),
  mainComponent("heart", [{ ...text("shape"), style: { color: "var(--color-brand)" } }]),
  mainComponent("button", [{ ...text("label"), name: "Label", bind: { text: "--cta" } }, instance("icon", "star")]),
];

function replaceInJson(node: DesignNode, from: string, to: string): DesignNode {
  return JSON.parse(JSON.stringify(node).replaceAll(`"${from}"`, `"${to}"`));
}

async function openKit(kit: DesignNodeInput[] = KIT, home: DesignNodeInput[] = [instance("buy", "button")]) {
  const design = await openTestDesign({ kit: frame("root", kit), home: frame("root", home) });
  const { session } = design;
  await design.changeOnDisk({ "tokens.css": ':root { --cta: "Go"; --color-brand: #f00; }' });
  await session.document.flush();
  const tree = (board = "home") => boardTree(session, board) ?? frame("missing");
  return {
    ...design,
    tree,
    layer: (id: string, board?: string) => findNode(tree(board), id),
    edit: (node: string, fields: Partial<DesignNode>, board = "home") =>
      changeLayer(session, { board, node }, (layer) => ({ ...layer, ...fields })),
    setProp: (node: string, name: string, value: string | boolean) =>
      changeLayer(session, { board: "home", node }, (layer) => {
        const main = resolveComponentRef(session.document.get().snapshot?.artboards ?? new Map(), layer.instanceOf);
        return main ? setInstanceProp(main, layer, name, value) : layer;
      }),
    async expectReopensEqual() {
      await session.document.flush();
      expect(toSnapshot(readDesign(design.files))).toEqual(session.document.get().snapshot);
      design.log.length = 0;
      await session.document.reload();
      await session.document.flush();
      expect(design.log).toEqual([]);
    },
  };
}

test("a nested instance is swapped with its overrides, restyled, pushed and detached", async () => {
  const { session, layer, edit, expectReopensEqual } = await openKit();
  edit("buy-icon-glyph", { text: "Mine" });
  swapComponent(session, { board: "home", node: "buy-icon" }, "kit/heart");
  renameColorStyle(session, "--color-brand", "Основний");
  expect(layer("buy")?.overrides).toEqual({ icon: { swap: "kit/heart" }, "icon-shape": { text: "Mine" } });
  deleteColorStyle(session, "--color-основний");
  expect(layer("buy-icon-shape")).toMatchObject({ text: "Mine", style: { color: "#f00" } });
  await expectReopensEqual();

  pushToMain(session, { board: "home", node: "buy" });
  expect([layer("buy")?.overrides, layer("icon-shape", "kit")?.text]).toEqual([undefined, "Mine"]);
  detachLayer(session, { board: "home", node: "buy-icon" });
  edit("shape", { style: { color: "blue" } }, "kit");
  expect(layer("buy-icon-shape")?.style.color).toBe("#f00");
  await expectReopensEqual();
});

test("an instance keeps a typed text, and a hint says that it cannot keep the style of single words", async () => {
  const { session, layer } = await openKit();
  const typeText = (...runs: DesignSpan[]) => setTextRuns(session, { board: "home", node: "buy-icon-glyph" }, runs);
  typeText({ text: "Buy" });
  expect([layer("buy-icon-glyph")?.text, session.editor.get().hint]).toEqual(["Buy", null]);
  typeText({ text: "Buy  " });
  expect(layer("buy-icon-glyph")?.style).toEqual({ "white-space": "pre-wrap" });
  typeText({ text: "Buy " }, { text: "now", style: { "font-weight": "700" } });
  expect(layer("buy-icon-glyph")?.text).toBe("Buy now");
  expect(session.editor.get().hint).toMatch(/^Change this in the main component/);
});

test("an instance with a text of its own keeps the size that was set for all words of the main component's text", async () => {
  const { session, layer } = await openKit();
  const style = { "font-size": "40px" };
  setTextRuns(session, { board: "kit", node: "glyph" }, [{ text: "Large", style }]);
  setTextRuns(session, { board: "home", node: "buy-icon-glyph" }, [{ text: "Mine" }]);
  expect(layer("buy-icon-glyph")).toMatchObject({ text: "Mine", style });
});

test("an instance whose main component is gone keeps its edits, and follows its nested ones only without any", async () => {
  const properties = [{ name: "Glyph", type: "text", layer: "Text" }] as const;
  const titled = { ...mainComponent("titled", [instance("mark", "star")]), properties };
  const home = [instance("buy", "button"), instance("own", "titled"), instance("plain", "button")];
  const { session, layer, edit, expectReopensEqual } = await openKit([...KIT, titled], home);
  edit("buy-icon-glyph", { text: "Mine" });
  edit("own-mark-glyph", { text: "Mine" });
  expect([layer("buy")?.props, layer("own")?.props]).toEqual([undefined, { Glyph: "Mine" }]);
  for (const node of ["button", "titled"]) unmakeComponent(session, { board: "kit", node });
  edit("glyph", { text: "New" }, "kit");
  await expectReopensEqual();
  const texts = ["buy-icon", "own-mark", "plain-icon"].map((id) => layer(`${id}-glyph`)?.text);
  expect(texts).toEqual(["Mine", "Mine", "New"]);
  swapComponent(session, { board: "home", node: "buy-icon" }, "kit/heart");
  expect(layer("buy-icon")?.children).toMatchObject([{ text: "shape" }]);
  await expectReopensEqual();
  makeComponent(session, { board: "kit", node: "titled" });
  expect(layer("own-mark-glyph")?.text).toBe("Mine");
});

test("instances of a deleted component keep their texts when they get one that was made from another of them", async () => {
  const named = (name: string) => ({ ...text(name.toLowerCase()), name });
  const properties = [{ name: "Heading", type: "text", layer: "Title" }] as const;
  const card = { ...mainComponent("card", [named("Title"), named("Price"), named("Place")]), properties };
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit(
    [card],
    [instance("one", "card"), instance("two", "card")],
  );
  setProp("two", "Heading", "City loft");
  edit("two-price", { text: "€95" });
  select(session, { board: "kit", nodes: ["card"] });
  deleteSelection(session);
  detachLayer(session, { board: "home", node: "one" });
  edit("one-place", { text: "Oslo" });
  makeComponent(session, { board: "home", node: "one" });
  swapComponent(session, { board: "home", node: "two" }, "home/one");
  expect(layer("two")?.children?.map((child) => child.text)).toEqual(["City loft", "€95", "Oslo"]);
  await expectReopensEqual();
});

test("an instance keeps the icon and the text that it has set in nested components when these are deleted", async () => {
  const properties = [{ name: "Glyph", type: "text", layer: "Text" }] as const;
  const star = { ...mainComponent("star", [text("glyph")]), properties };
  const home = [instance("one", "button"), instance("two", "button")];
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit([star, ...KIT.slice(1)], home);
  swapComponent(session, { board: "home", node: "one-icon" }, "kit/heart");
  setProp("two-icon", "Glyph", "Mine");
  select(session, { board: "kit", nodes: ["star", "heart"] });
  deleteSelection(session);
  await expectReopensEqual();
  expect(["one-icon-shape", "two-icon-glyph"].map((id) => layer(id)?.text)).toEqual(["shape", "Mine"]);
  edit("two-icon-glyph", { text: "New" });
  expect(layer("two")?.overrides).toMatchObject({ "icon-glyph": { text: "New" } });
  await expectReopensEqual();
});

test("a detached instance keeps what its properties have set in its nested instances", async () => {
  const properties = [
    { name: "Glyph", type: "text", layer: "Text" },
    { name: "Shown", type: "boolean", layer: "Text" },
  ] as const;
  const main = { ...mainComponent("button", [instance("icon", "star")]), properties };
  const { session, layer, edit, expectReopensEqual } = await openKit([mainComponent("star", [text("glyph")]), main]);
  edit("buy-icon-glyph", { text: "Mine", hidden: true });
  expect(layer("buy")?.props).toEqual({ Glyph: "Mine", Shown: false });
  detachLayer(session, { board: "home", node: "buy" });
  await expectReopensEqual();
  expect(layer("buy-icon-glyph")).toMatchObject({ text: "Mine", hidden: true });
});

test("an instance keeps its own colour when its main component gets variants", async () => {
  const { session, layer, edit, expectReopensEqual } = await openKit(KIT, [instance("fav", "star")]);
  edit("fav", { style: { "background-color": "red" } });
  changeLayer(session, { board: "kit", node: "star" }, addVariant);
  expect(layer("fav")?.style).toEqual({ "background-color": "red" });
  await expectReopensEqual();
  edit("fav", { style: {} });
  expect(layer("fav")).toMatchObject({ style: {} });
  expect(layer("fav")?.overrides).toBeUndefined();
});

test("a new variant of a set without flex does not cover the variant that it copies", async () => {
  const variant = (value: string, top: string) => ({
    ...frame(value.toLowerCase(), [], { position: "absolute", left: "16px", top }),
    variant: { State: value },
  });
  const { session, layer } = await openKit(
    [mainComponent("heart", [variant("On", "16px"), variant("Off", "76px")])],
    [],
  );
  changeLayer(session, { board: "kit", node: "heart" }, addVariant);
  expect(layer("heart", "kit")?.children?.slice(1)).toMatchObject([
    { variant: { State: "Off" }, style: { left: "16px", top: "76px" } },
    { name: "State=New", variant: { State: "New" }, style: { left: "32px", top: "92px" } },
  ]);
});

test("an instance has its own place, also when it is centred or in a grid", async () => {
  const placed = { translate: "-50%", "grid-column": "span 3", color: "red" };
  const main = { ...mainComponent("star", [text("glyph")]), style: placed };
  const { layer, edit, expectReopensEqual } = await openKit([main], [instance("fav", "star")]);
  expect(layer("fav")?.style).toEqual({ color: "red" });
  const style = { color: "red", translate: "0 -50%", "grid-column": "span 2", "justify-self": "center" };
  edit("fav", { style });
  expect(layer("fav")?.style).toEqual(style);
  await expectReopensEqual();
});

test("an instance keeps the text that a property has set when the property's layer is renamed", async () => {
  const properties = [{ name: "Glyph", type: "text", layer: "Text" }] as const;
  const star = { ...mainComponent("star", [text("glyph")]), properties };
  const button = { ...mainComponent("button", [instance("icon", "star")]), properties };
  const { session, layer, edit, expectReopensEqual } = await openKit([star, button], [instance("fav", "star")]);
  edit("fav-glyph", { text: "Mine" });
  renameLayer(session, "kit", "icon-glyph", "Title"); // A layer inside an instance cannot be renamed.
  expect(layer("button", "kit")).toMatchObject({ properties, children: [{ children: [{ name: "Text" }] }] });
  renameLayer(session, "kit", "glyph", "Title");
  expect(layer("fav-glyph")).toMatchObject({ name: "Title", text: "Mine" });
  await expectReopensEqual();
  changeLayer(session, { board: "kit", node: "star" }, addVariant);
  renameLayer(session, "kit", "glyph", "Caption");
  expect(layer("star", "kit")?.children).toMatchObject([
    { children: [{ name: "Caption" }] },
    { children: [{ name: "Caption" }] },
  ]);
  expect(layer("fav-glyph")?.text).toBe("Mine");
  await expectReopensEqual();
});

test("a property's value takes effect on a layer that was edited before, also in a nested instance", async () => {
  const properties = [
    { name: "Glyph", type: "text", layer: "Text" },
    { name: "Shown", type: "boolean", layer: "Text" },
  ] as const;
  const star = { ...mainComponent("star", [text("glyph")]), properties };
  const home = [instance("buy", "button"), instance("fav", "star")];
  const { layer, edit, setProp, expectReopensEqual } = await openKit([...KIT.slice(1), star], home);
  edit("fav", { overrides: { glyph: { text: "Typed", hidden: true, style: { color: "red" } } } });
  edit("buy-icon-glyph", { text: "Typed", hidden: true });
  const controls = instancePropertyControls(layer("star", "kit") ?? frame("missing"), layer("fav"));
  expect(controls).toMatchObject([{ value: "Typed" }, { value: false }]);
  for (const node of ["fav", "buy-icon"]) {
    setProp(node, "Glyph", "Filled in");
    setProp(node, "Shown", true);
    expect(layer(`${node}-glyph`)).toMatchObject({ text: "Filled in" });
    expect(layer(`${node}-glyph`)?.hidden).toBeUndefined();
  }
  expect(layer("fav")?.overrides).toEqual({ glyph: { style: { color: "red" } } });
  for (const node of ["fav", "buy-icon"]) {
    setProp(node, "Shown", false);
    edit(`${node}-glyph`, { text: "glyph" });
    edit(`${node}-glyph`, { hidden: undefined });
    expect([layer(`${node}-glyph`)?.text, layer(`${node}-glyph`)?.hidden]).toEqual(["glyph", undefined]);
  }
  await expectReopensEqual();
});

test("a property does not control new layers that get the name of its layer", async () => {
  const properties = [
    { name: "Glyph", type: "text", layer: "Text" },
    { name: "Icon", type: "instance", layer: "heart" },
  ] as const;
  const mark = { ...instance("mark", "heart"), name: "heart" };
  const star = { ...mainComponent("star", [text("glyph"), mark]), properties };
  const { session, layer, setProp, expectReopensEqual } = await openKit(
    [KIT[1] ?? mark, star],
    [instance("fav", "star")],
  );
  setProp("fav", "Glyph", "Mine");
  createLayer(session, "kit", "star", 1, "text", { x: 0, y: 0, width: 90, height: 20 });
  select(session, { board: "kit", nodes: ["star"] });
  insertComponent(session, "kit/heart");
  select(session, { board: "kit", nodes: ["glyph"] });
  duplicateSelection(session);
  await copySelection(session);
  await pasteClipboard(session);
  expect(layer("fav")?.children?.map(({ name, text }) => [name, text])).toEqual([
    ["Text", "Mine"],
    ["Text 2", "glyph"],
    ["Text 2", "glyph"],
    ["Text 2", "Text"],
    ["heart", undefined],
    ["heart 2", undefined],
  ]);
  await expectReopensEqual();
});

test("a new property controls one of several texts, also in all variants", async () => {
  const main = mainComponent("card", [text("title"), text("body")]);
  const { session, layer, setProp, expectReopensEqual } = await openKit([main], [instance("one", "card")]);
  const card = { board: "kit", node: "card" };
  changeLayer(session, card, addVariant);
  for (const name of ["Text", "Text 2"]) changeLayer(session, card, (set) => addProperty(set, "text", name));
  setProp("one", "Text", "Hello");
  setProp("one", "Variant", "Variant 2");
  expect(layer("one")?.children?.map((child) => child.text)).toEqual(["Hello", "body"]);
  setProp("one", "Text 2", "World");
  expect(layer("one")?.children?.map((child) => child.text)).toEqual(["Hello", "World"]);
  await expectReopensEqual();
});

test("a property fills the title of a card, not the text of the same name in its icon", async () => {
  const main = mainComponent("card", [{ ...instance("mark", "star"), name: "Mark" }, text("title")]);
  const { session, layer, setProp, expectReopensEqual } = await openKit([...KIT, main], [instance("one", "card")]);
  const texts = () => [layer("one-mark-glyph")?.text, layer("one-title")?.text];
  changeLayer(session, { board: "kit", node: "card" }, (card) => addProperty(card, "text", "Text"));
  setProp("one", "Text", "Hello");
  expect(texts()).toEqual(["glyph", "Hello"]);
  for (const name of ["Title", "Mark"]) renameLayer(session, "kit", "title", name);
  expect(texts()).toEqual(["glyph", "Hello"]);
  removeComponentProperty(session, { board: "kit", node: "card" }, "Text");
  expect(texts()).toEqual(["glyph", "Hello"]);
  await expectReopensEqual();
});

test("an edit changes only its own layer if a property controls several layers of that name", async () => {
  const properties = [
    { name: "Words", type: "text", layer: "Text" },
    { name: "Mark", type: "instance", layer: "Mark" },
  ] as const;
  const marks = ["left", "right"].map((id) => ({ ...instance(id, "star"), name: "Mark" }));
  const card = { ...mainComponent("card", [text("title"), text("body"), ...marks]), properties };
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit(
    [...KIT, card],
    [instance("one", "card")],
  );
  const expectContent = (...content: string[]) =>
    expect(layer("one")?.children?.map((child) => child.text ?? child.instanceOf)).toEqual(content);
  edit("one-title", { text: "Hello" });
  edit("one-body", { text: "World" });
  swapComponent(session, { board: "home", node: "one-left" }, "kit/heart");
  expectContent("Hello", "World", "kit/heart", "kit/star");
  setProp("one", "Words", "Both");
  setProp("one", "Mark", "kit/heart");
  expectContent("Both", "Both", "kit/heart", "kit/heart");
  edit("one-title", { text: "title" });
  swapComponent(session, { board: "home", node: "one-right" }, "kit/star");
  expectContent("title", "Both", "kit/heart", "kit/star");
  await expectReopensEqual();
});

test("instances keep their icon, text and variant when the main component renames, replaces or removes them", async () => {
  const properties = [
    { name: "Icon", type: "instance", layer: "star" },
    { name: "Text", type: "text", layer: "Label" },
  ] as const;
  const button = mainComponent("button", [
    { ...text("label"), name: "Label" },
    { ...instance("icon", "star"), name: "star" },
  ]);
  const kit = [...KIT.slice(0, 2), mainComponent("moon", []), { ...button, properties }];
  const row = mainComponent("row", [instance("in-row", "button")]);
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit(
    [...kit, row],
    [instance("buy", "button"), instance("rows", "row")],
  );
  const main = { board: "kit", node: "button" };
  changeLayer(session, main, addVariant);
  const hover = layer("button", "kit")?.children?.[1]?.id ?? "";
  edit(hover, { style: { color: "red" } }, "kit");
  for (const node of ["buy", "rows-in-row"]) {
    setProp(node, "Variant", "Variant 2");
    setProp(node, "Text", "Mine");
    setProp(node, "Icon", "kit/heart");
  }
  swapComponent(session, { board: "kit", node: layer(hover, "kit")?.children?.[1]?.id ?? "" }, "kit/moon");
  renameComponentProperty(session, main, "Text", " Caption ");
  renameComponentProperty(session, main, "Variant", "State");
  changeVariantValue(session, { board: "kit", node: hover }, "State", "Hover");
  for (const node of ["buy", "rows-in-row"]) {
    expect(layer(node)).toMatchObject({
      props: { State: "Hover", Caption: "Mine", Icon: "kit/heart" },
      style: { color: "red" },
      children: [{ text: "Mine" }, { instanceOf: "kit/heart" }],
    });
  }
  await expectReopensEqual();
  removeComponentProperty(session, main, "Caption");
  removeComponentProperty(session, main, "Icon");
  for (const node of ["buy", "rows-in-row"]) {
    const children = [{ text: "Mine" }, { instanceOf: "kit/heart" }];
    expect(layer(node)).toMatchObject({ props: { State: "Hover" }, children });
  }
  await expectReopensEqual();
});

test.each<[string, (session: DesignSession, hover: string) => void]>([
  [
    "its variant is deleted",
    (session, hover) => {
      select(session, { board: "kit", nodes: [hover] });
      deleteSelection(session);
    },
  ],
  [
    "its variant loses the property that distinguishes it",
    (session) => {
      changeLayer(session, { board: "kit", node: "button" }, (set) =>
        removeVariantProperty(addVariantProperty(set), "Variant"),
      );
    },
  ],
])("instances keep their texts if %s", async (_case, change) => {
  const row = mainComponent("row", [instance("in-row", "button")]);
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit(
    [...KIT, row],
    [instance("buy", "button"), instance("rows", "row")],
  );
  const nodes = ["buy", "rows-in-row"];
  changeLayer(session, { board: "kit", node: "button" }, addVariant);
  for (const node of nodes) {
    setProp(node, "Variant", "Variant 2");
    edit(layer(node)?.children?.[0]?.id ?? "", { text: "Mine" });
  }
  change(session, layer("button", "kit")?.children?.[1]?.id ?? "");
  for (const node of nodes) expect(layer(`${node}-label`)?.text).toBe("Mine");
  await expectReopensEqual();
  session.document.undo();
  for (const node of nodes) expect(layer(`${node}-label-2`)?.text).toBe("Mine");
});

test("instances keep the texts of a nested instance if their main component swaps it", async () => {
  const row = mainComponent("row", [instance("in-row", "button")]);
  const { session, layer, edit, expectReopensEqual } = await openKit(
    [...KIT, row],
    [instance("buy", "button"), instance("rows", "row")],
  );
  const icons = ["buy-icon", "rows-in-row-icon"];
  for (const icon of icons) edit(`${icon}-glyph`, { text: "Mine" });
  swapComponent(session, { board: "kit", node: "icon" }, "kit/heart");
  for (const icon of icons) expect(layer(`${icon}-shape`)?.text).toBe("Mine");
  await expectReopensEqual();
  session.document.undo();
  for (const icon of icons) expect(layer(`${icon}-glyph`)?.text).toBe("Mine");
});

test("a nested instance keeps its text when it is copied out, and when the variant around it changes", async () => {
  const row = mainComponent("row", [instance("in-row", "button")]);
  const { session, layer, tree, edit, setProp, expectReopensEqual } = await openKit(
    [...KIT, row],
    [instance("buy", "button"), instance("rows", "row")],
  );
  changeLayer(session, { board: "kit", node: "button" }, addVariant);
  const icon = { instanceOf: "kit/heart", children: [{ text: "Mine" }] };
  for (const node of ["buy", "rows-in-row"]) {
    swapComponent(session, { board: "home", node: `${node}-icon` }, "kit/heart");
    edit(`${node}-icon-shape`, { text: "Mine" });
    setProp(node, "Variant", "Variant 2");
    expect(layer(node)?.children?.[1]).toMatchObject(icon);
  }
  select(session, { board: "home", nodes: [layer("buy")?.children?.[1]?.id ?? ""] });
  await copySelection(session);
  select(session, { board: "home", nodes: [] });
  await pasteClipboard(session);
  expect(tree().children?.at(-1)).toMatchObject(icon);
  await expectReopensEqual();
});

test("copies of a main are instances of it, also inside a copied frame, and a main that was cut stays one", async () => {
  const placed = { ...frame("card", [text("title")]), component: true, style: { position: "absolute", left: "8px" } };
  const { session, layer, tree, expectReopensEqual } = await openKit([frame("shelf", [placed])], []);
  const shelf = () => layer("shelf", "kit")?.children;
  select(session, { board: "kit", nodes: ["card"] });
  duplicateSelection(session);
  const copy = { instanceOf: "kit/card", style: { position: "absolute", left: "24px" }, children: [{ text: "title" }] };
  expect(shelf()).toMatchObject([{ component: true }, copy]);

  select(session, { board: "kit", nodes: ["shelf"] });
  await copySelection(session);
  select(session, { board: "home", nodes: [] });
  await pasteClipboard(session);
  expect(tree().children).toMatchObject([{ children: [{ instanceOf: "kit/card" }, { instanceOf: "kit/card" }] }]);
  await expectReopensEqual();

  select(session, { board: "kit", nodes: [] });
  await copySelection(session);
  await pasteClipboard(session);
  const pasted = session.editor.get().selection?.board;
  select(session, { board: "home", nodes: [] });
  await pasteClipboard(session);
  for (const copied of [tree(pasted), tree().children?.at(-1)]) {
    expect(copied?.children).toMatchObject([{ children: [{ instanceOf: "kit/card" }, { instanceOf: "kit/card" }] }]);
  }
  await expectReopensEqual();

  select(session, { board: "kit", nodes: ["card"] });
  await cutSelection(session);
  select(session, { board: "home", nodes: [] });
  await pasteClipboard(session);
  expect(tree().children?.at(-1)).toMatchObject({ id: "card-5", component: true });
  expect(shelf()).toMatchObject([{ instanceOf: "home/card-5" }]);
});

test("layers keep the value of a token that is removed, and follow the default one if it is removed from a mode", async () => {
  const { session, tree, expectReopensEqual } = await openKit(KIT, [
    { ...frame("box"), style: { gap: "var(--space)" } },
  ]);
  const gap = () => tree().children?.[0]?.style.gap;
  setToken(session, "--space", "8px");
  setToken(session, "--space", "4px", "dark");
  setToken(session, "--space", null, "dark");
  expect(gap()).toBe("var(--space)");
  setToken(session, "--space", null);
  expect(gap()).toBe("8px");
  await expectReopensEqual();
});

test("a bound text in an instance follows its board's mode until it is typed over", async () => {
  const { session, tree, layer, edit, expectReopensEqual } = await openKit();
  setToken(session, "--cta", '"Night"', "dark");
  patchBoardEntry(session, "home", { mode: "dark" });
  expect([layer("buy-label")?.text, layer("buy")?.overrides]).toEqual(["Night", undefined]);
  await expectReopensEqual();

  const before = tree();
  edit("buy-label", { name: "Taken back" });
  expect(tree()).toBe(before);
  edit("buy-label", { text: "Go" });
  expect(layer("buy-label")?.text).toBe("Go");
  session.document.undo();
  expect(layer("buy-label")).toMatchObject({ text: "Night", bind: { text: "--cta" } });
});

test("a bound text stays bound if another program changes it together with its variable, but not on its own", async () => {
  const { files, layer, changeOnDisk } = await openKit();
  const replaceOnDisk = (from: string, to: string, names: readonly string[]) =>
    changeOnDisk(Object.fromEntries(names.map((name) => [name, files.get(name)?.replaceAll(from, to) ?? ""])));
  await replaceOnDisk('"Go"', '"Pulled"', ["kit", "home", "tokens.css"]);
  expect(layer("buy-label")).toMatchObject({ text: "Pulled", bind: { text: "--cta" } });
  await replaceOnDisk('"Pulled"', '"Typed"', ["kit", "home"]);
  expect([layer("buy-label")?.text, layer("buy-label")?.bind]).toEqual(["Typed", undefined]);
});

test.each([[[text("title")]], [[]]])(
  "an instance keeps its look if an agent rewrites the board without it (layers: %j)",
  async (layers) => {
    const card = { ...mainComponent("card", layers), style: { padding: "16px", "background-color": "#00f" } };
    const written = { id: "one", instanceOf: "kit/card", style: { width: "90px" } };
    const { layer, changeOnDisk } = await openKit([card], [written]);
    await changeOnDisk({ home: serializeArtboard(frame("root", [written, text("more")])) });
    expect(layer("one")?.style).toMatchObject(card.style);
    expect(layer("one")?.children).toHaveLength(layers.length);
    expect(layer("one")?.overrides).toBeUndefined();
  },
);

test("instances follow a main component that an agent moves to another board, leaving an instance there", async () => {
  const own = { ...instance("own", "star"), overrides: { glyph: { text: "Mine" } } };
  const { tree, layer, changeOnDisk, expectReopensEqual } = await openKit(KIT, [own]);
  const star = findNode(tree("kit"), "star") ?? frame("missing");
  const moved = { id: "star", type: "frame", name: "star", style: {}, instanceOf: "home/star" } as const;
  await changeOnDisk({
    home: serializeArtboard({ ...tree(), children: [...(tree().children ?? []), star] }),
    kit: serializeArtboard(updateNode(tree("kit"), "star", () => moved)),
  });
  expect(["own", "star"].map((id) => layer(id, id === "own" ? "home" : "kit")?.instanceOf)).toEqual(
    Array(2).fill("home/star"),
  );
  expect([layer("icon", "kit")?.instanceOf, layer("own-glyph")?.text]).toEqual(["home/star", "Mine"]);
  await expectReopensEqual();
});

test("an instance keeps how a picture of its own fills it", async () => {
  const logo = { id: "logo", type: "image", src: "assets/logo.png", style: { "object-fit": "cover" } } as const;
  const card = mainComponent("card", [frame("photo", [], { "background-color": "#eee" }), logo]);
  const { layer, edit, expectReopensEqual } = await openKit([card], [instance("one", "card")]);
  const cover = { kind: "image", src: "assets/me.png", fit: "cover", x: 50, y: 50 } as const;
  const style = setStyleEntries({}, fillsToCss([cover]));
  for (const id of ["one", "one-photo"]) {
    edit(id, { style });
    expect(layer(id)?.style).toEqual(style);
  }
  const fitted = { src: "assets/mine.png", style: { "object-fit": "contain", "object-position": "left top" } };
  edit("one-logo", fitted);
  expect(layer("one-logo")).toMatchObject(fitted);
  await expectReopensEqual();
});

test("an instance keeps the coloured edge of its main component when its border changes, also after a push", async () => {
  const callout = { border: "1px solid #ccc", "border-left": "6px solid orange" };
  const { session, layer, edit } = await openKit(
    [{ ...mainComponent("note", []), style: callout }],
    [instance("one", "note")],
  );
  const green = { ...callout, border: "1px solid green" };
  edit("one", { style: green });
  expect(Object.entries(layer("one")?.style ?? {})).toEqual(Object.entries(green));
  pushToMain(session, { board: "home", node: "one" });
  expect(Object.entries(layer("note", "kit")?.style ?? {})).toEqual(Object.entries(green));
  edit("one", { style: { border: "1px solid green" } });
  expect(layer("one")?.style).toEqual({ border: "1px solid green" });
});

test("new points of an icon in an instance are refused, and do not distort it", async () => {
  const icon = {
    id: "icon",
    type: "vector" as const,
    style: { width: "20px" },
    viewBox: "0 0 20 20",
    paths: [{ d: "M0 0L20 20" }],
  };
  const { session, layer, edit } = await openKit([mainComponent("card", [icon])], [instance("one", "card")]);
  edit("one-icon", { style: { width: "40px" }, viewBox: "0 0 40 20", paths: [{ d: "M0 0L40 20" }] });
  expect(layer("one-icon")).toMatchObject({ style: icon.style, viewBox: icon.viewBox });
  expect(session.editor.get().hint).toMatch(/^Change this in the main component/);
});

test("a layer in an instance does not shrink when it is set to fill its flex frame", async () => {
  const dot = { ...frame("dot"), style: { width: "20px" } };
  const card = { ...mainComponent("card", [dot]), style: { display: "flex" } };
  const { session, layer } = await openKit([card], [instance("one", "card")]);
  setSizeMode(session, "home", "one-dot", "width", "fill");
  expect(layer("one-dot")?.style).toEqual(dot.style);
  expect(session.editor.get().hint).toMatch(/^Change this in the main component/);
  setSizeMode(session, "home", "one-dot", "width", "fit");
  expect(layer("one-dot")?.style).toEqual({});
});

test("instances keep what a property has set when an agent renames its layer", async () => {
  const properties = [{ name: "Title", type: "text", layer: "Text" }] as const;
  const card = { ...mainComponent("card", [text("title"), { ...text("body"), name: "Body" }]), properties };
  const { session, files, layer, setProp, changeOnDisk, expectReopensEqual } = await openKit(
    [card],
    [instance("one", "card")],
  );
  setProp("one", "Title", "Mine");
  await session.document.flush();
  const written = files.get("kit")?.replace('"name": "Text"', '"name": "Heading"') ?? "";
  for (const kit of [written, written.replace('"text": "body"', '"text": "More"')]) {
    await changeOnDisk({ kit });
    expect(layer("card", "kit")?.properties).toEqual([{ name: "Title", type: "text", layer: "Heading" }]);
    expect(layer("one-title")).toMatchObject({ name: "Heading", text: "Mine" });
    await expectReopensEqual();
  }
});

test("instances keep their texts and variants when an agent renames these in the main component alone", async () => {
  const properties = [{ name: "Title", type: "text", layer: "Text" }] as const;
  const card = { ...mainComponent("card", [text("title")]), properties };
  const row = mainComponent("row", [instance("in-row", "card")]);
  const { session, tree, layer, setProp, changeOnDisk, expectReopensEqual } = await openKit(
    [card, row],
    [instance("one", "card"), instance("rows", "row")],
  );
  changeLayer(session, { board: "kit", node: "card" }, addVariant);
  for (const node of ["one", "rows-in-row"]) {
    setProp(node, "Title", "Mine");
    setProp(node, "Variant", "Variant 2");
  }
  await session.document.flush();
  for (const [from, to] of [
    ["Variant 2", "Large"],
    ["Variant", "Size"],
    ["Title", "Heading"],
    ["Text", "Heading"],
  ] as const) {
    await changeOnDisk({
      kit: serializeArtboard(updateNode(tree("kit"), "card", (node) => replaceInJson(node, from, to))),
    });
  }
  for (const node of ["one", "rows-in-row"]) {
    expect(layer(node)).toMatchObject({ props: { Size: "Large", Heading: "Mine" }, children: [{ text: "Mine" }] });
  }
  await expectReopensEqual();
});

test("when an agent replaces a text and its property, instances show the new text, not that of the old one", async () => {
  const card = (name: string) => ({
    ...mainComponent("card", [{ ...text(name.toLowerCase()), name }]),
    properties: [{ name, type: "text" as const, layer: name }],
  });
  const { layer, changeOnDisk } = await openKit(
    [card("Body")],
    [{ ...instance("one", "card"), props: { Body: "Mine" } }],
  );
  await changeOnDisk({ kit: serializeArtboard(frame("root", [card("Price")])) });
  expect(layer("one")?.children).toMatchObject([{ name: "Price", text: "price" }]);
});

test("instances keep what they have set in the second property when an agent removes the first one", async () => {
  const children = ["Title", "Body"].map((name) => ({ ...text(name.toLowerCase()), name }));
  const properties = ["Title", "Body"].map((name) => ({ name, type: "text", layer: name }) as const);
  const variants = ["idle", "hover"].map((State) => ({
    ...frame(State, [text(State)]),
    variant: { Size: "S", State },
  }));
  const { tree, layer, changeOnDisk } = await openKit(
    [{ ...mainComponent("card", children), properties }, mainComponent("link", variants)],
    [
      { ...instance("one", "card"), props: { Body: "Mine", Title: "Gone" } },
      { ...instance("two", "link"), props: { State: "hover", Size: "S" } },
    ],
  );
  const card = (node: DesignNode) => ({ ...node, properties: node.properties?.slice(1) });
  const link = (node: DesignNode) => replaceInJson(node, 'Size":"S","State', "State");
  await changeOnDisk({ kit: serializeArtboard(updateNode(updateNode(tree("kit"), "card", card), "link", link)) });
  expect(layer("one")?.children).toMatchObject([{ text: "title" }, { text: "Mine" }]);
  expect(layer("two")?.children).toMatchObject([{ text: "hover" }]);
});

test.each<[string, (button: DesignNode) => DesignNode]>([
  ["swaps its icon", (button) => replaceInJson(button, "kit/star", "kit/heart")],
  ["removes the variant that it shows", (button) => ({ ...button, children: button.children?.slice(0, 1) })],
  ["writes its layers anew", (button) => replaceInJson(replaceInJson(button, "label-2", "cta"), "icon-2", "mark")],
])("an instance keeps its texts when an agent edits the main component and %s", async (_case, change) => {
  const { session, tree, layer, edit, setProp, changeOnDisk, expectReopensEqual } = await openKit();
  changeLayer(session, { board: "kit", node: "button" }, addVariant);
  setProp("buy", "Variant", "Variant 2");
  edit("buy-label-2", { text: "Pay" });
  edit("buy-icon-2-glyph", { text: "Mine" });
  await session.document.flush();
  await changeOnDisk({ kit: serializeArtboard(updateNode(tree("kit"), "button", change)) });
  expect(layer("buy")?.children).toMatchObject([{ text: "Pay" }, { children: [{ text: "Mine" }] }]);
  await expectReopensEqual();
});

test("undoing an agent's changes one by one leaves no overrides of what came from a main", async () => {
  const { session, files, tree, changeOnDisk } = await openKit();
  const snapshot = () => session.document.get().snapshot ?? expect.fail("not loaded");
  const before = snapshot();
  await changeOnDisk({
    kit: files.get("kit")?.replaceAll('"text": "glyph"', '"text": "★"') ?? "",
    home: serializeArtboard(updateNode(tree(), "buy-label", (node) => ({ ...node, text: "Pay" }))),
  });
  const turn = { before, after: snapshot() };
  const changes = reviewChanges(turn).toReversed();
  expect(changes.map(({ key }) => key)).toEqual(["home/buy", "kit/glyph"]);
  for (const change of changes) {
    const undone = undoOneChange(snapshot(), turn, change);
    if (undone.ok) session.document.restore(undone.snapshot);
  }
  expect(snapshot()).toEqual(before);
});

test("an edit inside an instance is kept if a program made it before the design was opened", async () => {
  const { files, tree } = await openKit();
  const before = tree();
  const after = updateNode(before, "buy-label", (node) => ({ ...node, text: "Pay" }));
  files.set("home", serializeArtboard(after));
  const unsaved = { boards: [], manifest: false, tokens: false, boardEdits: { home: { before, after } } };
  const { snapshot, synced } = mergeReloadedDesign(toSnapshot(readDesign(files)), null, unsaved);
  const home = snapshot.artboards.get("home") ?? expect.fail("not loaded");
  expect(findNode(home, "buy-label")?.text).toBe("Pay");
  expect(findNode(home, "buy")?.overrides).toEqual({ label: { text: "Pay" } });
  expect(synced).toEqual(["home"]);
});

test("an edit on disk becomes an override, also while the main's board is broken", async () => {
  const { files, tree, layer, changeOnDisk, expectReopensEqual } = await openKit();
  const kit = files.get("kit") ?? "";
  await changeOnDisk({ kit: "{" });
  await changeOnDisk({
    home: serializeArtboard(updateNode(tree(), "buy-label", (node) => ({ ...node, text: "Pay" }))),
  });
  await changeOnDisk({ kit: kit.replaceAll('"text": "glyph"', '"text": "★"') });
  expect([layer("buy-label")?.text, layer("buy-icon-glyph")?.text]).toEqual(["Pay", "★"]);
  await expectReopensEqual();
});

test("an instance of a component that is pinned to both sides of its board does not collapse", async () => {
  const sidebar = mainComponent("sidebar", []);
  const pins = { position: "absolute", left: "0px", right: "0px", top: "10px", bottom: "10px" };
  const { session, layer } = await openKit([{ ...sidebar, style: pins }], [frame("row", [])]);
  const { width = 0, height = 0 } = session.document.get().snapshot?.manifest.pages[0]?.artboards[0] ?? {};
  commitBoard(session, "home", (home) => setNodeStyle(home, "row", { display: "flex" }));
  select(session, { board: "home", nodes: ["row"] });
  insertComponent(session, "kit/sidebar");
  expect(layer("sidebar-copy")?.style).toMatchObject({ width: `${width}px`, height: `${height - 20}px` });
  commitBoard(session, "home", (home) => setNodeStyle(home, "row", { "flex-direction": "column" }));
  select(session, { board: "home", nodes: ["row"] });
  insertComponent(session, "kit/sidebar");
  expect(layer("sidebar-copy-2")?.style.width).toBeUndefined(); // It stretches.
  commitBoard(session, "home", (home) => setNodeStyle(home, "row", { "align-items": "flex-start" }));
  select(session, { board: "home", nodes: ["row"] });
  insertComponent(session, "kit/sidebar");
  expect(layer("sidebar-copy-3")?.style).toMatchObject({ "align-self": "stretch" });
});

test("an instance gets the size of a component that is pinned to both sides when it is swapped, and back", async () => {
  const pins = { position: "absolute", left: "0px", right: "0px", top: "0px", height: "40px" };
  const badge = { width: "60px", height: "20px" };
  const mains = [
    { ...mainComponent("bar", []), style: pins },
    { ...mainComponent("badge", []), style: badge },
  ];
  const shown = { ...instance("shown", "badge"), style: { position: "absolute", ...badge } };
  const { session, layer } = await openKit(mains, [shown]);
  swapComponent(session, { board: "home", node: "shown" }, "kit/bar");
  expect(layer("shown")?.style).toMatchObject({ width: "800px", height: "40px" });
  swapComponent(session, { board: "home", node: "shown" }, "kit/badge");
  expect(layer("shown")?.style).toMatchObject(badge);
});

test("a component cannot be put inside itself, and a cycle on disk does not grow", async () => {
  const { session, expectReopensEqual } = await openKit([
    ...KIT,
    mainComponent("a", [instance("in-a", "b")]),
    mainComponent("b", [instance("in-b", "a")]),
  ]);
  select(session, { board: "kit", nodes: ["star"] });
  insertComponent(session, "kit/button");
  expect(session.editor.get().hint).toBe("button can't go inside itself");
  commitBoard(session, "kit", (kit) => moveNode(kit, "icon", "star", 0));
  expect(session.editor.get().hint).toBe("star can't go inside itself");
  swapComponent(session, { board: "home", node: "buy-icon" }, "kit/button");
  pushToMain(session, { board: "home", node: "buy" });
  expect(session.editor.get().hint).toBe("button can't go inside itself");
  await expectReopensEqual();
});

test.each(["Icon", "Dot"])(
  "an instance property can show a component whose layer %s has a property too",
  async (name) => {
    const icon = (id: string, layerName: string) => ({ ...instance(id, "star"), name: layerName });
    const properties = ["Icon", "Dot"].map((layer) => ({ name: layer, type: "instance", layer }) as const);
    const tab = { ...mainComponent("tab", [icon("mark", "Icon")]), properties };
    const kit = [...KIT, mainComponent("badge", [icon("dot", name)]), tab];
    const { session, layer, edit, expectReopensEqual } = await openKit(kit, [instance("first", "tab")]);
    const expectInside = (ref: string) =>
      expect(layer("first-mark")).toMatchObject({ instanceOf: "kit/badge", children: [{ instanceOf: ref }] });
    edit("first", { props: { Icon: "kit/badge" } });
    expectInside("kit/star");
    edit("first", { props: { Icon: "kit/badge", Dot: "kit/heart" } });
    expectInside(name === "Dot" ? "kit/heart" : "kit/star");
    edit("first", { props: { Icon: "kit/badge" } });
    swapComponent(session, { board: "home", node: "first-mark-dot" }, "kit/heart");
    expectInside("kit/heart");
    await expectReopensEqual();
  },
);

test("ids stay storable at eight levels of nesting, and when a layer leaves its instance", async () => {
  const long = "x".repeat(60);
  const levels = Array.from({ length: 8 }, (_, level) =>
    mainComponent(`m${level + 1}`, [instance(`${long}${level}`, `m${level}`)]),
  );
  const { session, tree, edit, expectReopensEqual } = await openKit(
    [mainComponent("m0", [text("one"), text("two")]), ...levels],
    [instance("top", "m8")],
  );
  const deepest = () => descendantsOf(tree()).findLast(({ type }) => type === "text");
  edit(deepest()?.id ?? "", { text: "Deep" });
  expect(deepest()?.text).toBe("Deep");
  await expectReopensEqual();
  commitBoard(session, "home", (home) => moveNode(home, deepest()?.id ?? "", "root", 0));
  await expectReopensEqual();
  detachLayer(session, { board: "home", node: "top" });
  expect(deepest()?.text).toBe("Deep");
  await expectReopensEqual();
});

test("deleting a style leaves each layer, instance and token the value of its mode", async () => {
  const textInBrandColor = (id: string) => text(id, { color: "var(--color-brand)" });
  const { session, files, layer, expectReopensEqual } = await openKit(KIT, [
    textInBrandColor("title"),
    instance("like", "heart"),
    { ...frame("day", [textInBrandColor("note")]), mode: "default" },
  ]);
  setToken(session, "--line", "1px solid var(--color-brand)");
  setToken(session, "--color-brand", "#00f", "dark");
  patchBoardEntry(session, "home", { mode: "dark" });
  const shownColors = ["title", "note"].map((node) => {
    select(session, { board: "home", nodes: [node] });
    return resolveTokens("var(--color-brand)", tokensOfSelection(session));
  });
  expect(shownColors).toEqual(["#00f", "#f00"]);
  deleteColorStyle(session, "--color-brand");
  const layers = [layer("title"), layer("like-shape"), layer("note"), layer("shape", "kit")];
  expect(layers.map((node) => node?.style.color)).toEqual(["#00f", "#00f", "#f00", "#f00"]);
  await expectReopensEqual();
  expect(files.get("tokens.css")).toMatch(/--line: 1px solid #f00;.*"dark".*--line: 1px solid #00f;/s);
});

test.each([
  { take: cutSelection, others: [], follows: /^home\/star$/ },
  { take: cutSelection, others: [text("star"), text("glyph")], follows: /^home\/star-/ },
  { take: copySelection, others: [], follows: /^kit\/star$/ },
])("instances keep their overrides when a main is pasted on another board ($follows)", async (row) => {
  const home = [instance("buy", "button"), instance("fav", "star"), ...row.others];
  const { session, layer, edit, expectReopensEqual } = await openKit(KIT, home);
  edit("fav-glyph", { text: "Direct" });
  edit("buy-icon-glyph", { text: "Nested" });
  select(session, { board: "kit", nodes: ["star"] });
  await row.take(session);
  select(session, { board: "home", nodes: [] });
  await pasteClipboard(session);
  expect([layer("fav"), layer("buy-icon")]).toMatchObject(
    ["Direct", "Nested"].map((text) => ({ instanceOf: expect.stringMatching(row.follows), children: [{ text }] })),
  );
  await expectReopensEqual();
});

test("an instance keeps its text in a variant that has it in another frame, beside a new text", async () => {
  const { session, layer, tree, edit, setProp, expectReopensEqual } = await openKit(KIT, [instance("fav", "star")]);
  changeLayer(session, { board: "kit", node: "star" }, addVariant);
  select(session, { board: "kit", nodes: ["glyph-2"] });
  wrapSelection(session);
  edit("fav-glyph", { text: "Mine" });
  setProp("fav", "Variant", "Variant 2");
  expect(layer("fav")?.children).toMatchObject([{ name: "Flex", children: [{ text: "Mine" }] }]);
  setProp("fav", "Variant", "Default");
  expect(layer("fav")?.children).toMatchObject([{ text: "Mine" }]);

  edit("glyph-2", { text: "Featured" }, "kit");
  const flex = descendantsOf(tree("kit")).find(({ name }) => name === "Flex")?.id ?? "";
  commitBoard(session, "kit", (kit) => insertNode(kit, flex, 0, text("badge", { "font-size": "11px" })));
  setProp("fav", "Variant", "Variant 2");
  expect(layer("fav")?.children).toMatchObject([{ children: [{ text: "badge" }, { text: "Mine" }] }]);
  await expectReopensEqual();
});

test("instances keep their variant when another one is moved to the front of the set", async () => {
  const { session, layer, edit, expectReopensEqual } = await openKit(KIT, [instance("buy", "button")]);
  changeLayer(session, { board: "kit", node: "star" }, addVariant);
  edit("glyph-2", { text: "Second" }, "kit");
  select(session, { board: "kit", nodes: [layer("star", "kit")?.children?.[1]?.id ?? ""] });
  nudgeSelection(session, -1, 0);
  expect(layer("star", "kit")?.children).toMatchObject([{ children: [{ text: "Second" }] }, {}]);
  expect(layer("buy-icon")).toMatchObject({ props: { Variant: "Default" }, children: [{ text: "glyph" }] });
  await expectReopensEqual();
});

test("an icon that was picked in an instance keeps its variant when another one is moved to the front", async () => {
  const properties = [{ name: "Icon", type: "instance", layer: "Icon" }] as const;
  const link = { ...mainComponent("link", [{ ...instance("mark", "heart"), name: "Icon" }]), properties };
  const home = [instance("buy", "button"), instance("go", "link")];
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit([...KIT, link], home);
  edit("icon", { instanceOf: "kit/heart" }, "kit");
  changeLayer(session, { board: "kit", node: "star" }, addVariant);
  swapComponent(session, { board: "home", node: "buy-icon" }, "kit/star");
  setProp("go", "Icon", "kit/star");
  select(session, { board: "kit", nodes: [layer("star", "kit")?.children?.[1]?.id ?? ""] });
  nudgeSelection(session, -1, 0);
  expect([layer("buy-icon-glyph")?.text, layer("go-mark-glyph")?.text]).toEqual(["glyph", "glyph"]);
  await expectReopensEqual();
});

test("a pasted variant becomes a plain layer in another component, but stays a variant in its own", async () => {
  const { session, layer, expectReopensEqual } = await openKit(KIT, [instance("buy", "button")]);
  changeLayer(session, { board: "kit", node: "star" }, addVariant);
  select(session, { board: "kit", nodes: ["star-default"] });
  await copySelection(session);
  for (const target of ["button", "star"]) {
    select(session, { board: "kit", nodes: [target] });
    await pasteClipboard(session);
  }
  const variantsIn = (id: string) => layer(id, "kit")?.children?.map(({ variant }) => variant?.Variant);
  expect(variantsIn("star")).toEqual(["Default", "Variant 2", "Default"]);
  expect(variantsIn("button")).toEqual([undefined, undefined, undefined]);
  expect(layer("buy")?.children).toHaveLength(3);
  await expectReopensEqual();
});

test("picking a size that only another style has selects that style, with the instance's text", async () => {
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit(KIT, [instance("fav", "star")]);
  const star = { board: "kit", node: "star" };
  for (const change of [addVariant, addVariantProperty, addVariant]) changeLayer(session, star, change);
  const large = { board: "kit", node: layer("star", "kit")?.children?.[2]?.id ?? "" };
  changeVariantValue(session, large, "Variant", "Default");
  changeVariantValue(session, large, "Property", "Large");
  edit("fav-glyph", { text: "Mine" });
  setProp("fav", "Variant", "Variant 2");
  setProp("fav", "Property", "Large");
  expect(layer("fav")).toMatchObject({
    props: { Variant: "Default", Property: "Large" },
    children: [{ id: "fav-glyph-3", text: "Mine" }],
  });
  await expectReopensEqual();
});

test("a text in a detached icon can be edited after variants have changed and the main component was moved", async () => {
  const kit = [...KIT, mainComponent("card", [instance("act", "button")])];
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit(kit, [
    text("act"),
    instance("one", "card"),
  ]);
  changeLayer(session, { board: "kit", node: "button" }, addVariant);
  detachLayer(session, { board: "home", node: "one-act-icon" });
  select(session, { board: "home", nodes: ["one-act-icon-glyph"] });
  wrapSelection(session);
  select(session, { board: "home", nodes: ["one-act-icon-glyph"] });
  wrapSelection(session);
  const icon = () => layer("one")?.children?.[0]?.children?.[1];
  async function expectEditable(words: string) {
    edit(icon()?.children?.[0]?.children?.[0]?.children?.[0]?.id ?? "", { text: words });
    expect(icon()?.children).toMatchObject([{ children: [{ name: "Flex", children: [{ text: words }] }] }]);
    await expectReopensEqual();
  }
  setProp("one-act", "Variant", "Variant 2");
  await expectEditable("Mine");
  select(session, { board: "kit", nodes: ["card"] });
  await cutSelection(session);
  select(session, { board: "home", nodes: [] });
  await pasteClipboard(session);
  await expectEditable("Moved");
});

test.each([
  { change: "detaches", swap: undefined, shown: "glyph" },
  { change: "swaps", swap: "kit/heart", shown: "shape" },
])("instances keep the text that they set in a nested component which their main component $change", async (row) => {
  const { swap, shown } = row;
  const properties = [{ name: "Glyph", type: "text", layer: "Text" }] as const;
  const star = { ...mainComponent("star", [text("glyph")]), properties };
  const list = mainComponent("row", [instance("in-row", "button")]);
  const home = [instance("buy", "button"), instance("rows", "row")];
  const { session, layer, setProp, expectReopensEqual } = await openKit([star, ...KIT.slice(1), list], home);
  const icons = ["buy-icon", "rows-in-row-icon"];
  for (const id of icons) setProp(id, "Glyph", "Mine");
  const icon = { board: "kit", node: "icon" };
  if (swap) swapComponent(session, icon, swap);
  else detachLayer(session, icon);
  for (const id of icons) expect(layer(`${id}-${shown}`)?.text).toBe("Mine");
  await expectReopensEqual();
});

test.each([
  { change: "a card's main component detaches its button", detached: "act" },
  { change: "the button's main component detaches its icon", detached: "dark-icon" },
  { change: "the main component of the icon is deleted", deleted: "heart" },
])("instances keep the icons and variants that they have picked when $change", async ({ detached, deleted }) => {
  const variant = (id: string) => ({
    ...frame(id, [text(`${id}-text`), { ...instance(`${id}-icon`, "star"), name: "star" }]),
    variant: { Look: id },
  });
  const kit = [
    ...KIT.slice(0, 2),
    {
      ...mainComponent("button", [variant("dark"), variant("light")]),
      properties: [
        { name: "Icon", type: "instance", layer: "star" },
        { name: "Label", type: "text", layer: "Text" },
      ] as const,
    },
    mainComponent("card", [instance("act", "button")]),
  ];
  const { session, layer, setProp, expectReopensEqual } = await openKit(kit, [
    instance("one", "card"),
    instance("two", "card"),
  ]);
  setProp("two-act", "Look", "light");
  for (const id of ["one", "two"]) {
    setProp(`${id}-act`, "Icon", "kit/heart");
    setProp(`${id}-act`, "Label", "Mine");
  }
  const look = () =>
    ["one-act", "two-act"].map((id) => descendantsOf(layer(id) ?? frame("missing")).flatMap(({ text }) => text ?? []));
  expect(look()).toEqual([
    ["Mine", "shape"],
    ["Mine", "shape"],
  ]);
  if (detached) detachLayer(session, { board: "kit", node: detached });
  if (deleted) select(session, { board: "kit", nodes: [deleted] });
  if (deleted) deleteSelection(session);
  expect(look()).toEqual([
    ["Mine", "shape"],
    ["Mine", "shape"],
  ]);
  expect(layer("two-act-light-text")).toBeDefined();
  await expectReopensEqual();
});

test("an icon that was picked with a property stays when the instance is detached or gets another component", async () => {
  const icon = { ...instance("icon", "star"), name: "Icon" };
  const kit = [
    ...KIT.slice(0, 2),
    mainComponent("button", [icon]),
    mainComponent("link", [{ ...icon, id: "mark" }]),
    {
      ...mainComponent("card", [instance("act", "button")]),
      properties: [{ name: "Icon", type: "instance", layer: "Icon" }] as const,
    },
  ];
  const home = [instance("one", "card"), instance("two", "card")];
  const { session, layer, setProp, expectReopensEqual } = await openKit(kit, home);
  for (const node of ["one", "two"]) setProp(node, "Icon", "kit/heart");
  detachLayer(session, { board: "home", node: "one" });
  swapComponent(session, { board: "home", node: "two" }, "kit/link");
  expect(["one-act-icon", "two-mark"].map((id) => layer(id)?.instanceOf)).toEqual(["kit/heart", "kit/heart"]);
  await expectReopensEqual();
});

test("an icon that was picked in a variant stays when the instance gets another component with these variants", async () => {
  const componentSet = (id: string) => {
    const variant = (look: string) => ({
      ...frame(`${id}-${look}`, [{ ...instance(`${id}-${look}-icon`, "star"), name: "star" }]),
      variant: { Look: look },
    });
    return mainComponent(id, [variant("dark"), variant("light")]);
  };
  const properties = [{ name: "Icon", type: "instance", layer: "star" }] as const;
  const kit = [...KIT.slice(0, 2), { ...componentSet("button"), properties }, componentSet("link")];
  const { session, layer, setProp, expectReopensEqual } = await openKit(kit);
  setProp("buy", "Look", "light");
  setProp("buy", "Icon", "kit/heart");
  swapComponent(session, { board: "home", node: "buy" }, "kit/link");
  expect(layer("buy-link-light-icon")?.instanceOf).toBe("kit/heart");
  await expectReopensEqual();
});

test("pushing another icon to the main component keeps the text and the look that its former icon had there", async () => {
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit();
  changeLayer(session, { board: "kit", node: "heart" }, addVariant);
  edit("icon-glyph", { text: "Sale" }, "kit");
  edit("icon", { style: { opacity: "0.5" } }, "kit");
  const style = { opacity: "0.5", "background-color": "red" };
  edit("buy-icon", { style });
  swapComponent(session, { board: "home", node: "buy-icon" }, "kit/heart");
  setProp("buy-icon", "Variant", "Variant 2");
  pushToMain(session, { board: "home", node: "buy" });
  const icon = { props: { Variant: "Variant 2" }, style, children: [{ text: "Sale" }] };
  expect([layer("icon", "kit"), layer("buy-icon")]).toMatchObject([icon, icon]);
  await expectReopensEqual();
});

test("pushing another variant and a text keeps the other texts that the main component has set in it", async () => {
  const variant = (size: string) => ({
    ...frame(size, [
      { ...text(`${size}-title`), name: "Title" },
      { ...text(`${size}-note`), name: "Note" },
    ]),
    variant: { Size: size },
  });
  const tag = mainComponent("tag", [variant("small"), variant("large")]);
  const card = mainComponent("card", [instance("in", "tag")]);
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit([tag, card], [instance("one", "card")]);
  edit("in-small-note", { text: "Sale" }, "kit");
  setProp("one-in", "Size", "large");
  edit("one-in-large-title", { text: "Mine" });
  pushToMain(session, { board: "home", node: "one" });
  expect(layer("in", "kit")?.children?.map(({ text }) => text)).toEqual(["Mine", "Sale"]);
  await expectReopensEqual();
});

test("a text property of a nested instance takes effect although the main component around it has set that text", async () => {
  const card = mainComponent("card", [instance("act", "button")]);
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit(
    [...KIT, card],
    [instance("one", "card")],
  );
  edit("act-label", { text: "Buy now" }, "kit");
  changeLayer(session, { board: "kit", node: "button" }, (button) => addProperty(button, "text", "Label"));
  expect(layer("one-act-label")?.text).toBe("Buy now");
  setProp("one-act", "Label", "Mine");
  expect(layer("one-act-label")?.text).toBe("Mine");
  await expectReopensEqual();
});

test("a nested instance with a variant of its own still follows the text that its main component sets", async () => {
  const card = mainComponent("card", [instance("act", "button")]);
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit(
    [...KIT, card],
    [instance("one", "card")],
  );
  changeLayer(session, { board: "kit", node: "button" }, (button) => addProperty(button, "text", "Label"));
  changeLayer(session, { board: "kit", node: "button" }, addVariant);
  edit("act", { props: { Label: "Buy" } }, "kit");
  setProp("one-act", "Variant", "Variant 2");
  edit("act", { props: { Label: "Order" } }, "kit");
  expect(layer("one-act")?.props).toEqual({ Label: "Order", Variant: "Variant 2" });
  expect(layer("one-act")?.children?.[0]?.text).toBe("Order");
  await expectReopensEqual();
});

test("a text that was set with a property is pushed over one that was typed and pushed before", async () => {
  const properties = [{ name: "Glyph", type: "text", layer: "Text" }] as const;
  const star = { ...mainComponent("star", [text("glyph")]), properties };
  const home = [instance("one", "button"), instance("two", "button")];
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit([star, ...KIT.slice(1)], home);
  edit("one-icon-glyph", { text: "First" });
  pushToMain(session, { board: "home", node: "one" });
  setProp("two-icon", "Glyph", "Second");
  pushToMain(session, { board: "home", node: "two" });
  expect(["one", "two"].map((id) => layer(`${id}-icon-glyph`)?.text)).toEqual(["Second", "Second"]);
  await expectReopensEqual();
});

test("a detached or pushed instance with another icon keeps the text that its main component has set in the icon", async () => {
  const card = mainComponent("card", [instance("act", "button")]);
  const home = [instance("one", "card"), instance("two", "card")];
  const { session, layer, edit, expectReopensEqual } = await openKit([...KIT, card], home);
  edit("act-icon-glyph", { text: "Sale" }, "kit");
  for (const id of ["one", "two"]) swapComponent(session, { board: "home", node: `${id}-act-icon` }, "kit/heart");
  detachLayer(session, { board: "home", node: "one" });
  pushToMain(session, { board: "home", node: "two" });
  for (const id of ["one", "two"]) expect(layer(`${id}-act-icon-shape`)?.text).toBe("Sale");
  await expectReopensEqual();
});

test("an instance keeps an icon that it has swapped when the main component detaches its own icon", async () => {
  const { session, layer, edit, expectReopensEqual } = await openKit();
  swapComponent(session, { board: "home", node: "buy-icon" }, "kit/heart");
  edit("buy-icon-shape", { text: "Mine" });
  detachLayer(session, { board: "kit", node: "icon" });
  expect(layer("buy-icon")?.children).toMatchObject([{ text: "Mine" }]);
  await expectReopensEqual();
  edit("buy-icon-shape", { text: "New" });
  expect(layer("buy-icon")?.children).toMatchObject([{ text: "New" }]);
  await expectReopensEqual();
});

test("an icon in a detached part of an instance can be swapped, and keeps its texts when the rest is detached", async () => {
  const kit = [...KIT, mainComponent("card", [instance("act", "button")])];
  const { session, layer, edit, expectReopensEqual } = await openKit(kit, [
    instance("one", "card"),
    instance("two", "card"),
  ]);
  edit("one-act-icon-glyph", { text: "Before" });
  for (const id of ["one", "two"]) detachLayer(session, { board: "home", node: `${id}-act` });
  edit("two-act-icon-glyph", { text: "After" });
  swapComponent(session, { board: "home", node: "two-act-icon" }, "kit/heart");
  for (const _ of ["in the card", "outside"]) {
    expect(layer("one-act-icon")?.children).toMatchObject([{ id: "one-act-icon-glyph", text: "Before" }]);
    expect(layer("two-act-icon")?.children).toMatchObject([{ id: "two-act-icon-shape", text: "After" }]);
    await expectReopensEqual();
    for (const id of ["one", "two"]) detachLayer(session, { board: "home", node: id });
  }
});

test("a text typed into an icon stays when another instance pushes that icon detached, and the rest is detached", async () => {
  const kit = [...KIT, mainComponent("card", [instance("act", "button")])];
  const home = [instance("one", "card"), instance("two", "card")];
  const { session, layer, edit, expectReopensEqual } = await openKit(kit, home);
  edit("two-act-icon-glyph", { text: "Mine" });
  detachLayer(session, { board: "home", node: "one-act-icon" });
  pushToMain(session, { board: "home", node: "one" });
  for (const node of ["two", "two-act"]) {
    detachLayer(session, { board: "home", node });
    expect(layer("two-act-icon")?.children).toMatchObject([{ text: "Mine" }]);
    await expectReopensEqual();
  }
});

test("an instance keeps the text of a nested one whose variant changes in the main component", async () => {
  const { session, layer, edit, expectReopensEqual } = await openKit();
  changeLayer(session, { board: "kit", node: "star" }, addVariant);
  edit("buy-icon-glyph", { text: "Mine" });
  const star = layer("star", "kit") ?? frame("missing");
  changeLayer(session, { board: "kit", node: "icon" }, (icon) => setInstanceProp(star, icon, "Variant", "Variant 2"));
  expect(layer("buy-icon")).toMatchObject({ props: { Variant: "Variant 2" }, children: [{ text: "Mine" }] });
  await expectReopensEqual();
});

test("a nested instance that is swapped or gets another variant keeps what the main component has set two levels up", async () => {
  const row = mainComponent("row", [instance("cell", "star")]);
  const table = mainComponent("table", [instance("top", "row")]);
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit(
    [...KIT, row, table],
    [instance("one", "table"), instance("two", "table")],
  );
  changeLayer(session, { board: "kit", node: "star" }, addVariant);
  edit("top-cell-glyph", { text: "Name", style: { color: "red" } }, "kit");
  setProp("one-top-cell", "Variant", "Variant 2");
  swapComponent(session, { board: "home", node: "two-top-cell" }, "kit/heart");
  const cells = ["one-top-cell", "two-top-cell"].map((id) => layer(id)?.children);
  expect(cells).toMatchObject([
    [{ id: "one-top-cell-glyph-2", text: "Name", style: { color: "red" } }],
    [{ id: "two-top-cell-shape", text: "Name", style: { color: "red" } }],
  ]);
  await expectReopensEqual();
});

test("the edits of a second icon stay with it when the main component is moved, and are pushed to it", async () => {
  const card = mainComponent("card", [instance("icon", "star"), instance("icon-2", "star")]);
  const home = [frame("icon"), text("icon-2"), instance("one", "card")];
  const { session, layer, edit, expectReopensEqual } = await openKit([...KIT, card], home);
  edit("one-icon-2-glyph", { text: "Mine" });
  swapComponent(session, { board: "home", node: "one-icon-2" }, "kit/heart");
  select(session, { board: "kit", nodes: ["card"] });
  await cutSelection(session);
  select(session, { board: "home", nodes: [] });
  await pasteClipboard(session);
  const icons = [
    { instanceOf: "kit/star", children: [{ text: "glyph" }] },
    { instanceOf: "kit/heart", children: [{ text: "Mine" }] },
  ];
  expect(layer("one")?.children).toMatchObject(icons);
  pushToMain(session, { board: "home", node: "one" });
  expect(
    resolveComponentRef(new Map([["home", layer("root") ?? null]]), layer("one")?.instanceOf)?.children,
  ).toMatchObject(icons);
  await expectReopensEqual();
});

test("new layers and components take nothing from the instances of deleted ones", async () => {
  const main = mainComponent("frame", [text("text"), text("text-2"), text("text-3")]);
  const { session, layer, edit, expectReopensEqual } = await openKit([main], [instance("one", "frame"), main]);
  const texts = () => layer("one")?.children?.map((child) => child.text);
  const selectInKit = (node: string) => select(session, { board: "kit", nodes: [node] });
  const box = { x: 0, y: 0, width: 90, height: 20 };
  edit("one-text-2", { text: "Two" });
  edit("one-text-3", { text: "Three" });
  selectInKit("text-3");
  await cutSelection(session);
  selectInKit("text");
  await pasteClipboard(session);
  expect(texts()).toEqual(["text", "Three", "Two"]);

  selectInKit("text-2");
  deleteSelection(session);
  selectInKit("text");
  duplicateSelection(session);
  createLayer(session, "kit", "frame", 0, "text", box);
  expect(texts()).toEqual(["Text", "text", "text", "Three"]);

  selectInKit("frame");
  deleteSelection(session);
  createLayer(session, "kit", "root", 0, "frame", box);
  wrapSelection(session);
  for (const { id } of descendantsOf(layer("root", "kit") ?? frame("missing"))) {
    makeComponent(session, { board: "kit", node: id });
  }
  select(session, { board: "home", nodes: ["frame"] });
  await cutSelection(session);
  select(session, { board: "kit", nodes: [] });
  await pasteClipboard(session);
  expect(texts()).toEqual(["Text", "text", "text", "Three"]);
  await expectReopensEqual();
});

test("deleting a style keeps the look of vectors and of instances nested across modes", async () => {
  const paths = [{ d: "M0 0L9 9", stroke: "var(--color-brand)" }];
  const tick = mainComponent("tick", [{ id: "line", type: "vector", viewBox: "0 0 9 9", paths }]);
  const night = {
    ...frame("night", [mainComponent("card", [instance("like", "heart"), instance("ok", "tick")])]),
    mode: "dark",
  };
  const { session, layer, expectReopensEqual } = await openKit([...KIT, tick, night], [instance("day", "card")]);
  setToken(session, "--color-brand", "#00f", "dark");
  deleteColorStyle(session, "--color-brand");
  expect([layer("like-shape", "kit"), layer("day-like-shape")].map((node) => node?.style.color)).toEqual([
    "#00f",
    "#f00",
  ]);
  const vectors = [layer("line", "kit"), layer("ok-line", "kit"), layer("day-ok-line")];
  expect(vectors.map((node) => node?.paths?.[0]?.stroke)).toEqual(["#f00", "#00f", "#f00"]);
  await expectReopensEqual();
});

test("a text in an icon stays when a property swaps the icon", async () => {
  const icon = { ...instance("icon", "star"), name: "Icon" };
  const card = {
    ...mainComponent("card", [icon]),
    properties: [{ name: "Icon", type: "instance", layer: "Icon" }] as const,
  };
  const { layer, edit, setProp, expectReopensEqual } = await openKit(
    [...KIT.slice(0, 2), card],
    [instance("one", "card")],
  );
  edit(layer("one")?.children?.[0]?.children?.[0]?.id ?? "", { text: "Mine" });
  for (const id of ["heart", "star"]) {
    setProp("one", "Icon", `kit/${id}`);
    expect(layer("one")?.children).toMatchObject([{ instanceOf: `kit/${id}`, children: [{ text: "Mine" }] }]);
    await expectReopensEqual();
  }
});

test("a text that was set with a property stays when the instance gets a component without that property", async () => {
  const properties = [{ name: "Glyph", type: "text", layer: "Text" }] as const;
  const star = { ...mainComponent("star", [text("glyph")]), properties };
  const home = [instance("fav", "star"), instance("buy", "button")];
  const { session, layer, setProp, expectReopensEqual } = await openKit([star, ...KIT.slice(1)], home);
  for (const node of ["fav", "buy-icon"]) setProp(node, "Glyph", "Mine");
  for (const ref of ["kit/heart", "kit/star"]) {
    for (const node of ["fav", "buy-icon"]) {
      swapComponent(session, { board: "home", node }, ref);
      expect(layer(node)?.children).toMatchObject([{ text: "Mine" }]);
    }
  }
  await expectReopensEqual();
});

test("an instance that goes back to its former component has its texts again", async () => {
  const { session, layer, edit, expectReopensEqual } = await openKit();
  edit("buy-label", { text: "Pay" });
  edit("buy-icon-glyph", { text: "Mine" });
  for (const [node, refs] of [
    ["buy-icon", ["kit/heart", "kit/star"]],
    ["buy", ["kit/star", "kit/button"]],
  ] as const) {
    for (const ref of refs) swapComponent(session, { board: "home", node }, ref);
    expect(layer("buy")?.children).toMatchObject([{ text: "Pay" }, { children: [{ text: "Mine" }] }]);
    await expectReopensEqual();
  }
});

test("trying out another variant loses none of an instance's texts, also if its changes are pushed meanwhile", async () => {
  const names = ["title", "body", "note", "mark-glyph"];
  const card = mainComponent("card", [text("title"), text("body"), text("note"), instance("mark", "star")]);
  const row = mainComponent("row", [instance("in-row", "card")]);
  const home = [instance("one", "card"), instance("rows", "row")];
  const { session, layer, edit, setProp, expectReopensEqual } = await openKit([...KIT, card, row], home);
  for (const _ of ["Variant 2", "New"]) changeLayer(session, { board: "kit", node: "card" }, addVariant);
  select(session, { board: "kit", nodes: ["title-2"] });
  wrapSelection(session);
  select(session, { board: "kit", nodes: ["body-3", "mark-3"] });
  deleteSelection(session);
  function expectWords(node: string, variant: string, words: readonly string[]) {
    setProp(node, "Variant", variant);
    const shown = descendantsOf(layer(node) ?? frame("missing")).flatMap((child) => child.text ?? []);
    expect([variant, shown]).toEqual([variant, words]);
  }
  for (const node of ["one", "rows-in-row"]) {
    for (const name of names) edit(`${node}-${name}`, { text: `my ${name}` });
    for (const variant of ["Variant 2", "New", "Variant 2", "New", "Default"]) {
      const shown = variant === "New" ? ["title", "note"] : names;
      expectWords(
        node,
        variant,
        shown.map((name) => `my ${name}`),
      );
    }
  }
  expectWords("one", "New", ["my title", "my note"]);
  pushToMain(session, { board: "home", node: "one" });
  expectWords("one", "Default", ["title", "my body", "note", "my mark-glyph"]);
  await expectReopensEqual();
});

test.each([
  [["v0-buy", "v0-now"], ["v1-get"], ["v2-now"]],
  [
    ["v0-buy", "v0-now"],
    ["v1-buy", "v1-soon"],
    ["v2-buy", "v2-new", "v2-now"],
  ],
])("an instance has all its texts again after trying out variants with different words: %j", async (...words) => {
  const word = (id: string) => ({ ...text(id, { "font-size": id === "v2-now" ? "30px" : "16px" }), text: id.slice(3) });
  const variants = words.map((ids, size) => ({ ...frame(`v${size}`, ids.map(word)), variant: { Size: `${size}` } }));
  const { layer, edit, setProp } = await openKit(
    [mainComponent("card", variants), mainComponent("row", [instance("in-row", "card")])],
    [instance("one", "card"), instance("rows", "row")],
  );
  for (const node of ["one", "rows-in-row"]) {
    for (const id of ["v0-buy", "v0-now", "v2-new"]) {
      setProp(node, "Size", id.slice(1, 2));
      edit(`${node}-${id}`, { text: `my ${id}` });
    }
    for (const size of ["1", "2", "0"]) setProp(node, "Size", size);
    expect(layer(node)?.children?.map((child) => child.text)).toEqual(["my v0-buy", "my v0-now"]);
  }
});

test("an instance takes hundreds of texts of one name to another variant in a moment", async () => {
  const cells = Array.from({ length: 500 }, (_, index) => text(`cell-${index}`));
  const { session, layer, setProp } = await openKit(
    [mainComponent("table", cells)],
    [{ ...instance("one", "table"), overrides: Object.fromEntries(cells.map(({ id }) => [id, { text: `my ${id}` }])) }],
  );
  changeLayer(session, { board: "kit", node: "table" }, addVariant);
  const before = process.cpuUsage();
  setProp("one", "Variant", "Variant 2");
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
  expect(layer("one")?.children?.map((cell) => cell.text)).toEqual(cells.map(({ id }) => `my ${id}`));
});
