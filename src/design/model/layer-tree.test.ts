import type { DesignNode } from "@shared/design/types";
import { expect, test } from "vitest";
import { frame, text } from "../test-design";
import { duplicateNodes } from "./duplicate";
import { toHexColor, withHash } from "./hex-color";
import {
  findNode,
  findParent,
  insertNode,
  moveNode,
  pathToNode,
  removeNodes,
  setNodeStyle,
  uniqueNodeId,
  updateNode,
  wrapInFrame,
} from "./layer-tree";
import { reactStyle } from "./react-style";
import { cycleSelection, selectableSiblings, selectSameLook } from "./selection";

const absoluteAt = (left: number) => ({ position: "absolute", left: `${left}px`, top: "5px" });
const TREE = frame("root", [
  text("a", absoluteAt(40)),
  text("b", absoluteAt(10)),
  frame("card", [text("c"), frame("card-2")]),
]);

/** Formats a tree by its layers' ids, such as "root(a b)". */
function outline({ id, children = [] }: DesignNode): string {
  return children.length > 0 ? `${id}(${children.map(outline).join(" ")})` : id;
}

test("an edit copies only the path to its layer, and later searches see the new structure", () => {
  const styled = setNodeStyle(TREE, "c", { color: " red " });
  expect(findNode(styled, "c")?.style).toEqual({ color: "red" });
  expect(findNode(styled, "a")).toBe(findNode(TREE, "a"));
  expect(findNode(TREE, "c")?.style).toEqual({});

  const grown = insertNode(styled, "card", 0, text("new"));
  expect(findParent(grown, "c")).toMatchObject({ parent: { id: "card" }, index: 1 });
  expect(pathToNode(grown, "new")).toEqual(["root", "card", "new"]);
  expect(pathToNode(styled, "new")).toEqual([]);
});

test.each<[string, DesignNode]>([
  ["an update that returns its layer", updateNode(TREE, "c", (layer) => layer)],
  ["a style that is already set", setNodeStyle(TREE, "a", { left: "40px", color: null })],
  ["removing a missing layer", removeNodes(TREE, new Set(["gone"]))],
  ["inserting into a text", insertNode(TREE, "a", 0, text("new"))],
  ["moving into a text", moveNode(TREE, "b", "a", 0)],
  ["moving into its own child", moveNode(TREE, "card", "card-2", 0)],
  ["moving to its own place", moveNode(TREE, "b", "root", 2)],
  ["wrapping layers of two parents", wrapInFrame(TREE, ["a", "c"], { name: "Flex", style: {} }).tree],
])("%s returns the same tree", (_name, result) => {
  expect(result).toBe(TREE);
});

test.each([
  { parent: "root", index: 2, result: "root(b a card(c card-2))" },
  { parent: "root", index: 99, result: "root(b card(c card-2) a)" },
  { parent: "card", index: 1, result: "root(b card(c a card-2))" },
])("moves a layer to $parent at $index", ({ parent, index, result }) => {
  expect(outline(moveNode(TREE, "a", parent, index))).toBe(result);
});

test("duplicates follow their sources with fresh ids, and absolute ones are offset", () => {
  const { tree, ids } = duplicateNodes(TREE, ["card", "b"]);
  expect(ids).toEqual(["card-3", "b-2"]);
  expect(outline(tree)).toBe("root(a b b-2 card(c card-2) card-3(c-2 card-4))");
  expect(findNode(tree, "b-2")?.style).toMatchObject({ left: "26px", top: "21px" });

  const masked = { ...TREE, children: [{ ...text("mask"), mask: true }, text("photo"), text("badge")] };
  expect(outline(duplicateNodes(masked, ["mask", "photo"]).tree)).toBe("root(mask photo badge mask-2 photo-2)");
});

test("a frame around absolute layers takes their corner and puts them into its flow", () => {
  const { tree } = wrapInFrame(TREE, ["b", "a"], { name: "Flex", style: {} });
  expect(outline(tree)).toBe("root(frame(a b) card(c card-2))");
  expect([findNode(tree, "frame")?.style, findNode(tree, "a")?.style]).toEqual([absoluteAt(10), {}]);
});

test.each([
  ["My Card!", "my-card"],
  ["?!", "node"],
  ["frame", "frame-3"],
])("the id for %s is %s", (name, id) => {
  expect(uniqueNodeId(name, new Set(["frame", "frame-2"]))).toBe(id);
});

test("selecting by keyboard skips hidden and locked layers, and a look ignores placement", () => {
  const tree = frame("root", [
    text("a", absoluteAt(1)),
    { ...text("hidden"), hidden: true },
    frame("card", [text("b", { width: "9px" }), text("red", { color: "red" })]),
    { ...text("locked"), locked: true },
  ]);
  expect(selectableSiblings(tree, [])).toEqual(["a", "card"]);
  expect([cycleSelection(tree, "card", 1), cycleSelection(tree, "a", -1)]).toEqual(["a", "card"]);
  expect([cycleSelection(tree, "hidden", 1), cycleSelection(tree, null, -1)]).toEqual(["card", "card"]);
  expect(selectSameLook(tree, ["b"])).toEqual(["b", "a"]);
});

test("style keys take the form of inline styles", () => {
  const style = reactStyle({ "background-color": "a", "-webkit-mask-image": "b", "--my-gap": "c" });
  expect(Object.keys(style)).toEqual(["backgroundColor", "WebkitMaskImage", "--my-gap"]);
});

test.each([
  [" #ABC ", "#aabbcc"],
  ["#11223344", "#112233"],
  ["rgba(255, 0, 0, 0.5)", "#ff0000"],
  ["rgb(300 20.6 4)", "#ff1504"],
  ["white", "#ffffff"],
  ["rgb(0 0 0 / 0%)", undefined],
  ["rgb(-1 0 0)", undefined],
])("the hex form of %s is %s", (color, hex) => {
  expect(toHexColor(color)).toBe(hex);
});

test("only a hexadecimal colour without # gets one", () => {
  const typed = ["1E90FF", "abc", "#abc", "tan", "12345", "var(--fade)"];
  expect(typed.map(withHash)).toEqual(["#1E90FF", "#abc", ...typed.slice(2)]);
});
