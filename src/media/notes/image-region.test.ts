import { expect, test } from "vitest";
import { moveWithImage } from "./image-region";

test("a region stays on the same part of its image when a phone's keyboard makes the image smaller", () => {
  const before = { x: 10, y: 50, w: 340, h: 680 };
  const after = { x: 95, y: 50, w: 170, h: 340 };
  const region = { x: 44, y: 390, w: 68, h: 34 };
  expect(moveWithImage(region, before, after)).toEqual({ x: 112, y: 220, w: 34, h: 17 });
});
