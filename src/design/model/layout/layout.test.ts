import type { DesignNode, DesignStyle } from "@shared/design/types";
import { describe, expect, test } from "vitest";
import { type Box, DIMENSIONS } from "../geometry";
import { findNode } from "../layer-tree";
import { setStyleEntries } from "../style-patch";
import { flexAlignCss, flexAlignment, flexGapCss, gapValues, isStackedByZ, setStackByZ } from "./flex";
import { gridColumnsCss, gridColumnsText, gridSpanCss, gridSpanOf, gridTrackCount } from "./grid";
import { gridToTailwind, swiftUiGrid } from "./grid-export";
import { editGuides, gridBands, layoutGridLines, snapLinesOf } from "./layout-grid";
import { paddingShorthand, paddingValues } from "./padding";
import { absolutePositionPatch, intoView, withRoomBetweenPins } from "./placement";
import {
  applySizeMode,
  contentSize,
  isFitInWidth,
  isHugging,
  keepCopiedSize,
  setFrameLayoutStyle,
  setSizeCss,
  sizeGivenByParent,
  sizeModeOf,
  textSizingCss,
  textSizingOf,
} from "./size-modes";
import { applyFlexLayout, applyGridLayout, fitsInLine, inferFlexLayout, wrapInFlex } from "./wrap-in-flex";

function frame(style: DesignStyle, children: DesignNode[] = [], id = "frame"): DesignNode {
  return { id, type: "frame", name: id, style, children };
}

const ROW = { display: "flex" };
const COLUMN = { display: "flex", "flex-direction": "column" };
const GRID = { display: "grid" };

describe("size modes", () => {
  test.each<{ parent: DesignStyle; style: DesignStyle; mode: string }>([
    { parent: COLUMN, style: {}, mode: "fill" },
    { parent: ROW, style: {}, mode: "fit" },
    { parent: ROW, style: { flex: "1 1 0" }, mode: "fill" },
    { parent: ROW, style: { width: "min-content" }, mode: "fixed" },
    { parent: GRID, style: { width: "min-content" }, mode: "fit" },
    { parent: GRID, style: { "justify-self": "center" }, mode: "fit" },
    { parent: COLUMN, style: { position: "absolute", left: "0", right: "0" }, mode: "fixed" },
  ])("the width of $style in $parent is $mode", ({ parent, style, mode }) => {
    expect(sizeModeOf(frame(style), frame(parent), "width")).toBe(mode);
  });

  const parents: DesignStyle[] = [{}, ROW, COLUMN, { ...ROW, "align-items": "center" }, GRID];
  test.each(parents)("in %o, every mode reads back as written, whatever came before", (style) => {
    const parent = frame(style);
    let node = frame({});
    for (const axis of DIMENSIONS) {
      for (const mode of ["fill", "fit", "fixed", "fill", "fixed", "fit", "fill"] as const) {
        node = frame(setStyleEntries(node.style, applySizeMode(node, parent, axis, mode)));
        expect(sizeModeOf(node, parent, axis)).toBe(mode);
      }
    }
    for (const sizing of ["auto-width", "auto-height", "fixed"] as const) {
      node = frame(setStyleEntries(node.style, textSizingCss(node, parent, sizing, { width: 80, height: 20 })));
      expect(textSizingOf(node, parent)).toBe(sizing);
    }
  });

  test("a layer that is pinned only to the right stays there when its width changes between fixed and fit", () => {
    const pinned = (style: DesignStyle) => frame({ position: "absolute", right: "24px", ...style });
    for (const mode of ["fixed", "fit"] as const) {
      expect(applySizeMode(pinned({}), frame({}), "width", mode)).not.toHaveProperty("right");
      expect(applySizeMode(pinned({ left: "0px" }), frame({}), "width", mode)).toHaveProperty("right", null);
    }
  });

  test("fixing a size rounds it up, so that no word wraps, and keeps one that is already set", () => {
    const measured = { width: 170.3, height: 39.001 };
    expect(textSizingCss(frame({}), frame({}), "fixed", measured)).toMatchObject({ width: "171px", height: "39px" });
    expect(textSizingCss(frame({ width: "20em" }), frame({}), "fixed", measured)).not.toHaveProperty("width");
    expect(contentSize(frame({}), "width", 170, 170.3)).toBe(171);
    expect(sizeGivenByParent(frame({}), frame(COLUMN), measured)).toEqual({ width: "171px" });
    expect(sizeGivenByParent(frame({ width: "100%" }), frame({}), measured)).toEqual({ width: "171px" });
  });

  test("a text of one line wraps once it gets a width", () => {
    const text: DesignNode = { ...frame({ "white-space": "nowrap" }), type: "text" };
    expect(setSizeCss(text, frame({}), "width", "80px")).toEqual({ width: "80px", "white-space": null });
    expect(setSizeCss(text, frame({}), "height", "80px")).toEqual({ height: "80px" });
  });

  test("children keep their modes when the direction changes, and untouched ones are shared", () => {
    const fixed = frame({ width: "50%", height: "10px" });
    const filling = [frame({ height: "40px" }), frame({ height: "40px", width: "100%" })];
    const row = setFrameLayoutStyle(frame(COLUMN, [fixed, ...filling]), { "flex-direction": "row" });
    expect(row.children?.[0]).toBe(fixed);
    for (const child of row.children?.slice(1) ?? []) {
      expect(child.style).toEqual({ height: "40px", flex: "1 1 0", "min-width": "0" });
    }
    expect(isHugging(fixed, row, null, "width")).toBe(true);
  });

  test("cards that a row stretched keep at least the height of their content in a column", () => {
    const row = frame(ROW, [frame({}, [], "a"), frame({ flex: "1 1 0", "min-width": "0" }, [], "b")], "root");
    const column = setFrameLayoutStyle(row, { "flex-direction": "column" });
    const wrapped = wrapInFlex(row, ["b"], new Map([["b", { x: 0, y: 0, width: 90, height: 40 }]]));
    for (const card of [...(column.children ?? []), findNode(wrapped.tree, "b")]) {
      expect(card?.style).toMatchObject({ flex: "1 1 auto" });
      expect(card?.style).not.toHaveProperty("min-height");
    }
    expect(setFrameLayoutStyle(column, { "flex-direction": "row" }).children?.[0]).toEqual(row.children?.[0]);
    const plain = setFrameLayoutStyle(row, { display: null });
    expect(plain.children?.map(({ style }) => style.height)).toEqual([undefined, undefined]);
  });

  test("layers that filled a column keep at least their own width in a row that wraps or fits its content", () => {
    const label = [frame({})];
    const cards = [frame({}, label), frame({ height: "1px" }, label), frame({ width: "100%" }, label)];
    const row = { "flex-direction": "row" };
    for (const parent of [
      setFrameLayoutStyle(frame(COLUMN, cards), { ...row, "flex-wrap": "wrap" }),
      setFrameLayoutStyle(frame({ ...COLUMN, position: "absolute" }, cards), row, frame({})),
    ]) {
      expect(parent.children?.map(({ style }) => style.flex)).toEqual(["1 1 auto", "1 1 auto", "1 1 auto"]);
      expect(parent.children?.[0]?.style).not.toHaveProperty("min-width");
    }
    const wrapping = setFrameLayoutStyle(frame(COLUMN, cards), { ...row, "flex-wrap": "wrap" });
    const equal = setFrameLayoutStyle(wrapping, { "flex-wrap": null });
    expect(equal.children?.map(({ style }) => style.flex)).toEqual(["1 1 0", "1 1 0", "1 1 0"]);
  });

  test("a panel with `flex: 2` does not collapse when it leaves its row", () => {
    const panel = frame({ flex: "2", padding: "16px" });
    const measured = { width: 600, height: 300 };
    expect(sizeGivenByParent(panel, frame(ROW), measured)).toEqual({ width: "600px", height: "300px" });
    const column = setFrameLayoutStyle(frame(ROW, [panel]), COLUMN);
    expect(sizeModeOf(column.children?.[0] ?? panel, column, "width")).toBe("fill");
    const plain = setFrameLayoutStyle(frame(ROW, [panel]), { display: null });
    expect(plain.children?.[0]?.style.width).toBe("100%");
    expect(setFrameLayoutStyle(frame(ROW, [panel]), { "flex-wrap": "wrap" }).children?.[0]).toBe(panel);
    const place = { frame: frame(ROW), givenSize: { width: "600px" }, isFit: isFitInWidth(panel, frame(ROW)) };
    expect(keepCopiedSize(panel, frame(COLUMN), place).style).toEqual({ padding: "16px" });
    expect(keepCopiedSize(panel, frame(ROW), place)).toBe(panel);
  });

  test("a dividing line stays visible when a frame that fits its content changes direction", () => {
    const list = frame({ ...COLUMN, position: "absolute" }, [frame({ height: "2px", background: "tan" })]);
    const row = setFrameLayoutStyle(list, { "flex-direction": "row" }, frame({}));
    expect(row.children?.[0]?.style).toEqual({ width: "2px", background: "tan", "flex-shrink": "0" });
    const column = setFrameLayoutStyle(row, { "flex-direction": "column" }, frame({}));
    expect(column.children?.[0]?.style).toEqual({ height: "2px", background: "tan", "flex-shrink": "0" });
  });

  test("a frame that gets or loses its layout neither stretches buttons nor narrows cards", () => {
    const [card, button] = [frame({ height: "9px" }), frame({ height: "9px" }, [], "button")];
    const widthsIn = (parent: DesignNode) => parent.children?.map((child) => sizeModeOf(child, parent, "width"));
    for (const layout of [COLUMN, GRID]) {
      expect(widthsIn(setFrameLayoutStyle(frame({}, [card]), layout))).toEqual(["fill"]);
      const plain = setFrameLayoutStyle(frame(ROW, [button]), { display: null });
      expect(plain.children?.[0]?.style).toEqual({ height: "9px", width: "fit-content" });
      expect(widthsIn(setFrameLayoutStyle(plain, layout))).toEqual(["fit"]);
    }
  });

  describe("a copied layer", () => {
    const label = (style: DesignStyle): DesignNode => ({ ...frame(style), type: "text" });
    const picture = (style: DesignStyle): DesignNode => ({ ...frame(style), type: "image" });
    const filled = (style: DesignStyle) => frame(style, [frame({ flex: "1 1 0" })]);
    function copied(layer: DesignNode, from: DesignStyle, to: DesignNode, givenSize: DesignStyle = {}, share?: number) {
      const isFit = isFitInWidth(layer, frame(from));
      return keepCopiedSize(layer, to, { frame: frame(from), givenSize, isFit }, share).style;
    }

    test("does not grow in a column if it filled a row", () => {
      const button = frame({ flex: "1 1 0", height: "40px" });
      expect(copied(button, ROW, frame(COLUMN))).toEqual({ height: "40px" });
      expect(copied(button, ROW, frame(ROW))).toBe(button.style);
    });

    test("is not stretched if it was as wide as its content, unless stretching it is invisible", () => {
      const absolute = frame({ position: "absolute" });
      expect([isFitInWidth(absolute, frame({})), isFitInWidth(frame({}), frame({}))]).toEqual([true, false]);
      for (const button of [frame({ background: "tan" }), label({ background: "tan" })]) {
        expect(copied(button, ROW, frame(COLUMN))).toEqual({ background: "tan", "align-self": "flex-start" });
        expect(copied(button, ROW, frame({}))).toEqual({ background: "tan", width: "fit-content" });
        expect(copied(button, ROW, frame(ROW))).toBe(button.style);
        expect(copied(button, COLUMN, frame(COLUMN))).toBe(button.style);
      }
      expect(copied(label({}), ROW, frame(COLUMN))).toEqual({});
    });

    test("keeps its width in a frame without a layout, unless that is narrower", () => {
      const pastedOn = (width: number) => copied(frame({}), COLUMN, frame({}), { width: "400px" }, width);
      expect([pastedOn(1440), pastedOn(390)]).toEqual([{ width: "400px" }, {}]);
    });

    test("shares a row with its layers if it filled a column, unless it needs less than its share", () => {
      const pasted = (width: string) => copied(frame({}), COLUMN, filled(ROW), { width }, 200);
      expect(pasted("400px")).toEqual({ flex: "1 1 0", "min-width": "0" });
      expect(pasted("120px")).toEqual({ width: "120px" });
    });

    test("fills a row if it filled its frame on another page, where it cannot be measured", () => {
      const field = frame({ width: "100%" });
      expect(copied(field, COLUMN, frame(ROW))).toEqual({ flex: "1 1 0", "min-width": "0" });
      for (const to of [COLUMN, {}]) expect(copied(field, COLUMN, frame(to))).toBe(field.style);
    });

    test("does not take all of a row if it is a picture that was as wide as a card or covered a frame", () => {
      const photo = picture({ width: "100%", height: "60px" });
      expect(copied(photo, COLUMN, filled(ROW), { width: "200px" })).toEqual({ width: "200px", height: "60px" });
      expect(copied(photo, COLUMN, filled(COLUMN), { width: "200px" })).toBe(photo.style);
      const size = { width: "48px", height: "48px" };
      const avatar = picture({ width: "100%", height: "100%" });
      for (const to of [ROW, COLUMN]) expect(copied(avatar, {}, filled(to), size)).toEqual(size);
    });
  });
});

test("flex gaps, alignment, padding and stacking are written in their shortest form", () => {
  expect(flexGapCss({ ...ROW, "row-gap": "3px" }, { items: "8" })).toEqual({
    gap: "8px",
    "row-gap": null,
    "column-gap": null,
  });
  expect(flexGapCss({ ...ROW, "flex-wrap": "wrap", gap: "16px" }, { items: "8px" }).gap).toBe("16px 8px");
  expect(flexGapCss(ROW, { items: "-4" }).gap).toBeNull();
  expect(gapValues({ "row-gap": "8px", gap: "16px 24px", "column-gap": "2px" })).toEqual({
    row: "16px",
    column: "2px",
  });
  const aligned = setStyleEntries(COLUMN, flexAlignCss(COLUMN, "end", "center"));
  expect(aligned).toMatchObject({ "align-items": "flex-end", "justify-content": "center" });
  expect(flexAlignment(aligned)).toMatchObject({ x: "end", y: "center" });
  expect(paddingValues({ padding: "8px 16px", "padding-left": "2px" })).toEqual([8, 16, 8, 2]);
  expect(paddingValues({ "padding-left": "2px", padding: "8px 16px" })).toEqual([8, 16, 8, 16]);
  expect([paddingShorthand([8, 16, 8, 16]), paddingShorthand([0, -1, 0, 0])]).toEqual(["8px 16px", null]);
  const pair = frame(ROW, [frame({}), frame({})]);
  expect([isStackedByZ(pair), isStackedByZ(setStackByZ(pair, true))]).toEqual([false, true]);
});

describe("wrapping in flex", () => {
  const boxes = new Map([
    ["c", { x: 141, y: 30, width: 50, height: 20 }],
    ["a", { x: 20, y: 20, width: 50, height: 40 }],
    ["b", { x: 80, y: 25, width: 50, height: 30 }],
  ]);
  const stackedBoxes = new Map([
    ["a", { x: 0, y: 0, width: 90, height: 20 }],
    ["b", { x: 20, y: 30, width: 50, height: 20 }],
  ]);
  const absoluteFrame = (id: string, children: DesignNode[] = []) =>
    frame({ position: "absolute", right: "5px" }, children, id);
  const tree = frame(
    {},
    [absoluteFrame("c"), absoluteFrame("a", [absoluteFrame("badge")]), absoluteFrame("b")],
    "root",
  );
  const inFlow = [
    { id: "a", style: { position: "relative" } },
    { id: "b", style: {} },
    { id: "c", style: {} },
  ];
  const stylesOf = (node?: DesignNode) => node?.children?.map(({ id, style }) => ({ id, style }));

  test("loose layers become a row in their place; one with absolute children stays positioned", () => {
    const [wrapper] = wrapInFlex(tree, ["c", "a", "b"], boxes).tree.children ?? [];
    expect(wrapper?.style).toMatchObject({
      "flex-direction": "row",
      gap: "11px",
      "align-items": "center",
      left: "20px",
    });
    expect(stylesOf(wrapper)).toEqual(inFlow);
    expect(wrapInFlex(tree, ["b", "badge"], boxes)).toEqual({ tree });
  });

  test.each<{ parent: DesignStyle; filling: DesignStyle; boxes: typeof boxes }>([
    { parent: COLUMN, filling: {}, boxes: stackedBoxes },
    { parent: { ...COLUMN, "align-items": "center" }, filling: { width: "100%" }, boxes: stackedBoxes },
    { parent: ROW, filling: { flex: "1 1 0" }, boxes },
    { parent: { display: "grid" }, filling: {}, boxes },
  ])("layers that fill the width of $parent still do so", ({ parent, filling, boxes }) => {
    const outer = frame(parent, [frame(filling, [], "a"), frame({ width: "50px" }, [], "b")], "root");
    const [wrapper] = wrapInFlex(outer, ["a", "b"], boxes).tree.children ?? [];
    expect(wrapper && sizeModeOf(wrapper, outer, "width")).toBe("fill");
    expect(wrapper?.children?.map((child) => sizeModeOf(child, wrapper, "width"))).toEqual(["fill", "fixed"]);
  });

  test("a single layer that fills a row keeps its own height", () => {
    const row = frame(ROW, [frame({ flex: "1 1 0", height: "40px" }, [], "a")], "root");
    const [wrapper] = wrapInFlex(row, ["a"], boxes).tree.children ?? [];
    const [layer] = wrapper?.children ?? [];
    expect(layer && DIMENSIONS.map((axis) => sizeModeOf(layer, wrapper, axis))).toEqual(["fill", "fixed"]);
  });

  test("a frame that becomes flex gets the padding around its children, which keep their length", () => {
    const row = applyFlexLayout(tree, "root", boxes, { width: 200, height: 100 });
    expect(row.style.padding).toBe("20px 8px 40px 20px"); // The gap of 10.5px is rounded up.
    const label = { id: "label", box: { x: 40, y: 20, width: 65.28, height: 20 } };
    expect(inferFlexLayout([label], { width: 200, height: 60 }).padding).toEqual([20, 94, 20, 40]);
    const title = { id: "title", box: { x: 0, y: 10, width: 122.43, height: 20 } };
    const link = { id: "link", box: { x: 446, y: 10, width: 54.25, height: 20 } };
    // The average gap of 323.57px would be rounded up to more than the frame has.
    expect(inferFlexLayout([title, link], { width: 500, height: 40 }).gap).toBe(323);
    expect(inferFlexLayout([title, link], { width: 400, height: 40 }).gap).toBe(324); // The link was already outside.
    const bar = frame({}, [absoluteFrame("title"), absoluteFrame("link")], "root");
    const textBoxes = new Map([title, link].map(({ id, box }) => [id, box]));
    const [wrapper] = wrapInFlex(bar, ["title", "link"], textBoxes, { width: 500, height: 40 }).tree.children ?? [];
    expect(wrapper?.style).toMatchObject({ gap: "323px" });
    expect(wrapper?.style).not.toHaveProperty("padding");
    expect(stylesOf(row)).toEqual(inFlow);
    expect(inferFlexLayout([])).toMatchObject({ direction: "column", gap: 0, align: "flex-start" });
  });

  test("duplicates of a row, each 16px further right and down, become a column", () => {
    const measuringError = 0.0001;
    const duplicates = [0, 16 + measuringError].map((x, index) => {
      return { id: `${index}`, box: { x, y: 16 * index, width: 300, height: 48 } };
    });
    expect(inferFlexLayout(duplicates).direction).toBe("column");
  });

  test("a form fits on its artboard as a column, and a dashboard with a side bar does not", () => {
    const size = { width: 1440, height: 900 };
    const fits = (...list: Box[]) => {
      const layers = list.map((_, index) => absoluteFrame(`${index}`));
      return fitsInLine(frame({}, layers, "root"), new Map(list.map((box, index) => [`${index}`, box])), size);
    };
    const title = { x: 272, y: 32, width: 200, height: 40 };
    const table = { x: 272, y: 96, width: 1100, height: 780 };
    expect(fits(title, table)).toBe(true);
    expect(fits({ x: 0, y: 0, width: 240, height: 900 }, title, table)).toBe(false);
    expect(fits(title, { ...table, height: 2000 })).toBe(true); // It is already longer than the board.
  });

  test("layers that followed the size of their frame keep their measured size in a flex or grid frame", () => {
    const pinned = frame({ position: "absolute", left: "10px", right: "300px", height: "20px" }, [], "a");
    const scaled = frame({ position: "absolute", left: "5%", width: "16.5%", height: "20px" }, [], "b");
    const holder = frame({}, [pinned, scaled], "root");
    const sizes = { a: { width: "90px", height: "20px" }, b: { width: "50px", height: "20px" } };
    for (const flex of [
      wrapInFlex(holder, ["a", "b"], stackedBoxes).tree.children?.[0],
      applyFlexLayout(holder, "root", stackedBoxes, { width: 400, height: 100 }),
      applyGridLayout(holder, stackedBoxes),
    ]) {
      expect(Object.fromEntries(flex?.children?.map(({ id, style }) => [id, style]) ?? [])).toEqual(sizes);
    }
  });

  test("an absolute bar with a width of 100% keeps its measured width in a wrapper that fits its content", () => {
    const bar = frame({ position: "absolute", width: "100%", height: "20px" }, [], "a");
    const wrapped = wrapInFlex(frame({}, [bar, absoluteFrame("b")], "root"), ["a", "b"], stackedBoxes);
    expect(findNode(wrapped.tree, "a")?.style).toEqual({ width: "90px", height: "20px" });
  });

  test("layers that filled a frame without a layout still fill it when it becomes flex", () => {
    const inline = frame({ display: "inline-block" }, [], "b");
    const plain = frame({ padding: "10px" }, [frame({ height: "20px" }, [], "a"), inline], "root");
    const column = applyFlexLayout(plain, "root", stackedBoxes, { width: 110, height: 100 });
    expect(column.children?.map((child) => sizeModeOf(child, column, "width"))).toEqual(["fill", "fit"]);
  });

  test("a text stays below its title in a row, although its measured position differs by a fraction of a pixel", () => {
    const title = { id: "title", box: { x: 80, y: 100, width: 560, height: 120 } };
    const subtitle = { id: "subtitle", box: { x: 79.992, y: 320, width: 205.6, height: 20 } };
    const picture = { id: "picture", box: { x: 760, y: 40, width: 600, height: 400 } };
    expect(inferFlexLayout([picture, subtitle, title])).toMatchObject({
      direction: "row",
      order: ["title", "subtitle", "picture"],
    });
  });

  test("a grid arranges drawn layers, but leaves an absolute layer over others in its place", () => {
    expect(stylesOf(applyGridLayout(tree))?.map(({ style }) => style.position)).toEqual([
      undefined,
      "relative",
      undefined,
    ]);
    const withBadge = frame({}, [frame({}, [], "card"), absoluteFrame("badge")]);
    expect(stylesOf(applyGridLayout(withBadge))?.at(-1)?.style.position).toBe("absolute");
  });
});

test("an absolute layer makes its parent relative, unless that is the root", () => {
  const tree = frame({}, [frame(ROW, [frame({}, [], "child")], "row")], "root");
  const parentPatch = (id: string) => absolutePositionPatch(tree, id, { x: 1, y: 2 }).parent;
  expect([parentPatch("child"), parentPatch("row")]).toEqual([{ id: "row", patch: { position: "relative" } }, null]);
});

test("a pinned layer of a large board is visible on a small one", () => {
  const phone = { x: 0, y: 0, width: 400, height: 800 };
  const size = { position: "absolute", top: "20px", width: "200px", height: "50px" };
  const pasted = (style: DesignStyle) =>
    intoView([withRoomBetweenPins(frame({ ...size, ...style }), phone)], phone, phone, phone)[0]?.style;
  expect(pasted({ right: "700px" })).toEqual({ ...size, right: "100px" });
  expect(pasted({ left: "calc(50% + 280px)" })).toEqual({ ...size, left: "calc(50% - 100px)" });
  expect(pasted({ left: "500px", right: "500px", width: "auto" })).toMatchObject({ left: "0px", right: "0px" });
  expect(pasted({ left: "20px", right: "30px", width: "auto" })).toMatchObject({ left: "20px", right: "30px" });
});

test.each([
  { typed: "3", shown: "3", tracks: 3 },
  { typed: "100", shown: "48", tracks: 48 },
  { typed: "[a] 1fr 200 repeat(2, 1fr 9px)", shown: "[a] 1fr 200px repeat(2, 1fr 9px)", tracks: 6 },
  { typed: "1fr repeat(auto-fill, 9px)", shown: "1fr repeat(auto-fill, 9px)", tracks: 0 },
])("grid columns typed as $typed", ({ typed, shown, tracks }) => {
  const template = gridColumnsCss(typed) ?? "";
  expect([gridColumnsText(template), gridTrackCount(template)]).toEqual([shown, tracks]);
});

test("grid spans and export forms", () => {
  expect(["span 3", "2 / 5", "1 / -1", "auto", "2 / span 4"].map((value) => gridSpanOf(value))).toEqual([
    3, 3, 1, 1, 4,
  ]);
  expect(["span 3", "2 / 5"].map((value) => gridSpanCss(2, value))).toEqual(["span 2", "2 / span 2"]);
  expect(["span 3", "2 / 5"].map((value) => gridSpanCss(1, value))).toEqual([null, "2"]);
  expect(gridToTailwind("grid-template-columns", "repeat(3, 1fr)")).toBe("grid-cols-3");
  expect(gridToTailwind("grid-column", "1 / -1")).toBe("col-span-full");
  expect(swiftUiGrid({ ...GRID, "grid-template-columns": "1fr 1fr", gap: "4px 8px" })).toBe(
    "LazyVGrid(columns: Array(repeating: GridItem(.flexible(), spacing: 8), count: 2), alignment: .leading, spacing: 4)",
  );
});

test("layout grids and guides become snap lines on the page", () => {
  const layoutGrid = { columns: { count: 2, gutter: 20, margin: 10 } };
  const guides = editGuides({ x: [50], y: [] }, "x", 0, 4.6);
  const board = { id: "a", name: "", x: 1000, y: 0, width: 200, height: 100, layoutGrid, guides };
  expect(snapLinesOf(board, true, true)).toEqual({ x: [1010, 1090, 1110, 1190, 1005], y: [] });
  expect(gridBands(layoutGrid.columns, 40)).toEqual([]);
  expect(layoutGridLines({ square: 4 }, 4000, 12)).toMatchObject({ x: { length: 400 }, y: [4, 8] });
  expect(editGuides(guides, "x", 0, null)).toBeUndefined();
});
