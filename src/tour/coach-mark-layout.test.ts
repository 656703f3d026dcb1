import { expect, test } from "vitest";
import { placeCard } from "./coach-mark-layout";

const WINDOW = { width: 1000, height: 700 };
const CONTROL = { w: 100, h: 40 };

test.each([
  { name: "beside a menu", box: { x: 10, y: 300, ...CONTROL }, placement: "right", side: "right", left: 122, y: 250 },
  {
    name: "beside a low menu",
    box: { x: 10, y: 650, ...CONTROL },
    placement: "right",
    side: "right",
    left: 122,
    y: 520,
  },
  {
    name: "without room beside",
    box: { x: 800, y: 300, ...CONTROL },
    placement: "right",
    side: "above",
    left: 668,
    y: 288,
  },
  { name: "below a header", box: { x: 900, y: 5, ...CONTROL }, placement: "below", side: "below", left: 668, y: 57 },
  {
    name: "without room below",
    box: { x: 20, y: 550, ...CONTROL },
    placement: "below",
    side: "above",
    left: 20,
    y: 538,
  },
  {
    name: "without room above",
    box: { x: 20, y: 60, ...CONTROL },
    placement: "above",
    side: "below",
    left: 20,
    y: 112,
  },
  {
    name: "over a tall panel",
    box: { x: 100, y: 20, w: 800, h: 660 },
    placement: "below",
    side: "insideTop",
    left: 556,
    y: 44,
  },
  {
    name: "at the bottom of a tall and narrow panel",
    box: { x: 500, y: 0, w: 500, h: 700 },
    placement: "below",
    side: "insideBottom",
    left: 656,
    y: 676,
  },
] as const)("the card is in view $name", ({ box, placement, side, left, y }) => {
  expect(placeCard({ box, viewport: WINDOW }, placement)).toEqual({ side, left, y, width: 320 });
});

test("the card is narrower than a narrow window", () => {
  const place = placeCard({ box: { x: -8, y: 600, w: 316, h: 90 }, viewport: { width: 300, height: 700 } }, "above");
  expect(place).toMatchObject({ left: 12, width: 276 });
});
