import { expect, test } from "vitest";
import { isSheetDismissGesture, sheetDragOffset } from "./sheet-gesture";

test.each([
  [100, 100, true],
  [100, 200, false],
  [130, 5000, true],
  [120, 5000, false],
  [0, 0, false],
  [1, 0, true],
])("a sheet dragged %i px in %i ms closes: %s", (distance, elapsed, closes) => {
  expect(isSheetDismissGesture(distance, elapsed)).toBe(closes);
});

test("a sheet does not follow the finger up", () => {
  expect(sheetDragOffset(300, 350)).toBe(50);
  expect(sheetDragOffset(300, 250)).toBe(0);
});
