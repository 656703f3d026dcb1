import { expect, test } from "vitest";
import { keyGesture, pressGesture, scrollGesture } from "./input-gesture";

const SIZE = { width: 1080, height: 2400 };
const swipe = (fromX: number, fromY: number, toX: number, toY: number, durationMs: number) => ({
  type: "swipe",
  ...{ fromX, fromY, toX, toY, durationMs },
  ...SIZE,
});

test("a press is a tap where it ends, or a swipe if it moved", () => {
  const from = { x: 0, y: 0.5 };
  expect(pressGesture(from, { x: 0.011, y: 0.5 }, 80, SIZE)).toEqual({ type: "tap", x: 0.011, y: 0.5, ...SIZE });
  expect(pressGesture(from, { x: 0.012, y: 0.5 }, 80, SIZE)).toEqual(swipe(0, 0.5, 0.012, 0.5, 80));
});

test.each([
  [0, 1000, swipe(0.5, 0.65, 0.5, 0.65 - 0.45, 260)],
  [0, -10, swipe(0.5, 0.65, 0.5, 0.65 + 0.18, 260)],
  [-150, 20, swipe(0.5, 0.5, 0.8, 0.5, 260)],
  [0, 1.5, undefined],
])("scrolling by %d, %d", (x, y, event) => {
  expect(scrollGesture({ x, y }, SIZE)).toEqual(event);
});

test.each([
  ["Escape", { type: "key", key: "back" }],
  ["a", { type: "text", text: "a" }],
  ["é", undefined],
  ["#", undefined],
  ["F5", undefined],
])("the key %s", (key, event) => {
  const bare = { key, metaKey: false, ctrlKey: false, altKey: false };
  expect(keyGesture(bare)).toEqual(event);
  expect(keyGesture({ ...bare, ctrlKey: true })).toBeUndefined();
});
