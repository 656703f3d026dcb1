import { expect, test } from "vitest";
import { type Box, roundBox } from "../geometry";
import { resizeByHandle } from "../resize";
import { dragRotation, rotationOf, withRotation } from "../rotation";
import { measureDistances } from "./marks";
import { constrainTo45, snapMovedBox, snapResizedBox } from "./snap";

const box = (x: number, y = 0, width = 50, height = 50): Box => ({ x, y, width, height });

test.each([
  { name: "centres between neighbours", moved: box(104), others: [box(0), box(200)], x: 100, gaps: [50, 50] },
  { name: "stays outside the reach", moved: box(107), others: [box(0), box(200)], x: 107, gaps: [] },
  { name: "repeats a gap", moved: box(221), others: [box(0), box(74), box(148)], x: 222, gaps: [24, 24, 24] },
  {
    name: "ignores boxes that only touch its row",
    moved: box(104),
    others: [box(0, 50), box(200, 50)],
    x: 104,
    gaps: [],
  },
  { name: "prefers a box to a guide", moved: box(100), others: [box(117, 200, 20)], guide: 98, x: 102, gaps: [] },
  { name: "snaps an edge to a guide", moved: box(100), others: [], guide: 153, x: 103, gaps: [] },
  { name: "never snaps its centre to a guide", moved: box(100), others: [], guide: 126, x: 100, gaps: [] },
])("a moved box $name", ({ moved, others, guide, x, gaps }) => {
  const snap = snapMovedBox(moved, others, 6, { x: guide ? [guide] : [] });
  expect(snap.box.x).toBe(x);
  expect(snap.marks.map(({ value }) => value)).toEqual(gaps);
});

test("a resize snaps only the dragged edge, and never below one pixel", () => {
  expect(snapResizedBox(box(102), "w", [box(0, 100, 100)], 6)).toEqual({
    box: box(100, 0, 52),
    lines: [{ x1: 100, y1: 0, x2: 100, y2: 150 }],
    marks: [],
  });
  expect(snapResizedBox(box(100, 0, 2), "e", [box(0, 100, 100)], 6).box.width).toBe(2);
});

test("distances are the insets inside a parent, and the gaps to a box that lies apart", () => {
  expect(measureDistances(box(0, 10), box(0, 0, 200, 100)).marks.map(({ value }) => value)).toEqual([150, 10, 40]);
  expect(measureDistances(box(0), box(80, 100))).toEqual({
    marks: [
      { x1: 50, y1: 25, x2: 80, y2: 25, value: 30 },
      { x1: 25, y1: 50, x2: 25, y2: 100, value: 50 },
    ],
    helpers: [
      { x1: 80, y1: 100, x2: 80, y2: 25 },
      { x1: 80, y1: 100, x2: 25, y2: 100 },
    ],
  });
});

test.each([
  { handle: "e", dx: -500, dy: 9, options: {}, result: box(0, 0, 1, 100) },
  { handle: "w", dx: 500, dy: 0, options: {}, result: box(199, 0, 1, 100) },
  { handle: "se", dx: 20, dy: 30, options: { keepRatio: true }, result: box(0, 0, 260, 130) },
  { handle: "s", dx: 0, dy: 50, options: { keepRatio: true }, result: box(-50, 0, 300, 150) },
  { handle: "nw", dx: -10, dy: -5, options: { fromCenter: true }, result: box(-10, -5, 220, 110) },
] as const)("handle $handle with $options", ({ handle, dx, dy, options, result }) => {
  expect(resizeByHandle(box(0, 0, 200, 100), handle, dx, dy, options)).toEqual(result);
});

test("rounding keeps edges, and Shift holds a drag to 45 degrees", () => {
  expect(roundBox(box(0.4, 0, 10.2))).toEqual(box(0, 0, 11));
  expect([constrainTo45(10, 4), constrainTo45(10, -8), constrainTo45(-3, 10)]).toEqual([
    { x: 10, y: 0 },
    { x: 9, y: -9 },
    { x: 0, y: 10 },
  ]);
});

test("a rotation wraps around, and leaves the rest of the transform alone", () => {
  const angleAfterDrag = (start: number, inSteps: boolean) =>
    dragRotation({ x: 0, y: 0 }, { x: 9, y: 0 }, { x: 0, y: 9 }, start, inSteps);
  expect([angleAfterDrag(90, false), angleAfterDrag(100.04, false), angleAfterDrag(-83, true)]).toEqual([180, -170, 0]);
  expect(rotationOf("scale(2) rotateZ(0.25turn)")).toBe(90);
  expect(withRotation("rotate(5deg)  scale(2)", 12.345)).toBe("rotate(12.35deg) scale(2)");
  expect(withRotation("rotate(5deg)", 0)).toBeNull();
});
