import { expect, test } from "vitest";
import { isVerticalPull, pullDistance, pullProgress } from "./pull";
import { isHorizontalSwipe, swipeOffset, swipeSettlesOpen } from "./swipe";

test("a pull resists, refreshes from 128 px on and ends at 96 px", () => {
  expect([-5, 0, 6, 128, 300].map(pullDistance)).toEqual([0, 0, 3, 64, 96]);
  expect([64, 127, 128, 300].map((travel) => pullProgress(travel) === 1)).toEqual([false, false, true, true]);
  expect(isVerticalPull(0, 6)).toBe(false);
  expect(isVerticalPull(5, 7)).toBe(false);
  expect(isVerticalPull(4, 7)).toBe(true);
});

test.each([
  { dx: -70, ms: 1000, isOpen: false, settles: true },
  { dx: -50, ms: 1000, isOpen: false, settles: false },
  { dx: -30, ms: 40, isOpen: false, settles: true },
  { dx: 30, ms: 40, isOpen: true, settles: false },
  { dx: 20, ms: 1000, isOpen: true, settles: true },
])("a row swiped by $dx px in $ms ms (open before: $isOpen) stays open: $settles", ({ dx, ms, isOpen, settles }) => {
  expect(swipeSettlesOpen({ dx, isOpen, width: 148 }, ms)).toBe(settles);
});

test("a row follows the finger to the left only, and little further than its actions", () => {
  const offsets = [
    { dx: 40, isOpen: false },
    { dx: -40, isOpen: false },
    { dx: -60, isOpen: true },
    { dx: 40, isOpen: true },
  ].map((swipe) => swipeOffset({ ...swipe, width: 148 }));
  expect(offsets).toEqual([0, -40, -164, -108]);
  expect([isHorizontalSwipe(-16, 10), isHorizontalSwipe(-15, 10), isHorizontalSwipe(10, 0)]).toEqual([
    true,
    false,
    false,
  ]);
});
