import { expect, test } from "vitest";
import { PageZoom } from "./page-zoom";

test("the zoom follows the window's width in steps, and the user's own steps stay within their limits", () => {
  const factors: number[] = [];
  const zoom = new PageZoom(1);
  zoom.connect((factor) => factors.push(Number(factor.toFixed(3))));
  expect(factors.splice(0)).toEqual([1]);
  for (const width of [1899, 1900, 1950, 2399]) zoom.handleResize(width);
  expect(factors.splice(0)).toEqual([1.12]);
  for (let press = 0; press < 4; press++) zoom.zoomIn();
  expect(factors.splice(0)).toEqual([1.232, 1.344, 1.456, 1.456]);
  zoom.handleResize(2400);
  zoom.reset();
  for (let press = 0; press < 4; press++) zoom.zoomOut();
  expect(factors).toEqual([1.625, 1.25, 1.125, 1, 0.875, 0.875]);
});
