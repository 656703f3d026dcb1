import { normalizeArtboard } from "@shared/design/artboard";
import { expect, test } from "vitest";
import type { Box } from "./geometry";
import { containerFrameOf, layersInArea, outermostLayers, pickDeeper, pickTarget } from "./picking";

const text = (id: string, locked = false) => ({ id, text: id, locked });
const tree = normalizeArtboard({
  id: "root",
  children: [
    { id: "section", children: [{ id: "card", children: [text("title"), text("icon"), text("seal", true)] }] },
    { id: "footer", children: [text("note")] },
  ],
});

test.each([
  { leaf: "title", isDirect: true, selected: undefined, picked: "title" },
  { leaf: "title", isDirect: false, selected: undefined, picked: "section" },
  { leaf: "title", isDirect: false, selected: "card", picked: "card" },
  { leaf: "note", isDirect: false, selected: "title", picked: "footer" },
  { leaf: "seal", isDirect: true, selected: undefined, picked: undefined },
  { leaf: "root", isDirect: true, selected: undefined, picked: undefined },
])("a press on $leaf with $selected selected picks $picked", ({ leaf, isDirect, selected, picked }) => {
  expect(pickTarget(tree, leaf, isDirect, selected)?.id).toBe(picked);
});

test("a double click goes one level deeper, drawing finds the frame, and held layers move with their holder", () => {
  expect(["section", "note"].map((selected) => pickDeeper(tree, "title", selected)?.id)).toEqual(["card", "title"]);
  expect(containerFrameOf(tree, "title").id).toBe("card");
  expect(outermostLayers(tree, ["title", "section", "note"]).map(({ id }) => id)).toEqual(["section", "note"]);
});

test("a marquee takes the outermost enclosed layers, or the innermost unlocked ones", () => {
  const square = (x: number, size: number): Box => ({ x, y: x, width: size, height: size });
  const boxes: Record<string, Box> = { section: square(0, 500), card: square(20, 50), footer: square(600, 50) };
  const enclosedLayers = (isDeep: boolean) =>
    layersInArea(tree, square(10, 100), isDeep, (id) => boxes[id] ?? square(30, 9));
  expect(enclosedLayers(false)).toEqual(["card"]);
  expect(enclosedLayers(true)).toEqual(["title", "icon"]);
});
