import { expect, test } from "vitest";
import { detectEvenGrid, detectEvenRun, gridPositions, reorderByDrop } from "./even-spacing";
import { paddingCss } from "./frame-spacing";

const box = (x: number, y = 0) => ({ id: `${x},${y}`, x, y, width: 20, height: 20 });

test("boxes form a run only while their gaps agree within half a pixel", () => {
  expect(detectEvenRun([box(60.4), box(0), box(30)])).toMatchObject({ axis: "x", gap: 10 });
  expect(detectEvenRun([box(0), box(30), box(61)])).toBeNull();
});

test("a grid changes its row gap, and a dropped box takes the place of another", () => {
  const first = box(0);
  const boxes = [first, box(36), box(0, 36), box(36, 36)];
  const grid = detectEvenGrid(boxes);
  if (!grid) throw new Error("No grid was found");
  expect(detectEvenRun(boxes)).toBeNull();
  expect(
    gridPositions(grid.rows, { x: 16, y: 24 })
      .flat()
      .map(({ y }) => y),
  ).toEqual([0, 0, 44, 44]);
  expect(
    reorderByDrop(grid, first, { x: 10, y: 50 })
      .flat()
      .map(({ id, x, y }) => `${id} at ${x},${y}`),
  ).toEqual(["36,0 at 0,0", "0,36 at 36,0", "0,0 at 0,36", "36,36 at 36,36"]);
});

test("padding is written in its shortest form", () => {
  expect(paddingCss({ top: 16, right: 16, bottom: 8.2, left: 16 }).padding).toBe("16px 16px 8px");
});
