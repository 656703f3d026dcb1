import { expect, test } from "vitest";
import { type Align, type Box, placeBeside, type Side } from "./placement";

const WINDOW = { width: 1000, height: 600 };
const MENU = { width: 200, height: 300 };

function button(left: number, top: number): Box {
  return { left, top, width: 80, height: 28 };
}

test.each<[string, Box, Side, Align, { left: number; top: number; side: Side }]>([
  ["below, where there is room", button(100, 40), "bottom", "start", { left: 100, top: 72, side: "bottom" }],
  ["level with the end", button(400, 40), "bottom", "end", { left: 280, top: 72, side: "bottom" }],
  ["centred", button(400, 40), "bottom", "center", { left: 340, top: 72, side: "bottom" }],
  ["flips up at the lower edge", button(100, 560), "bottom", "start", { left: 100, top: 256, side: "top" }],
  ["flips down at the upper edge", button(100, 10), "top", "start", { left: 100, top: 42, side: "bottom" }],
  ["shifts in from the right edge", button(915, 40), "bottom", "start", { left: 792, top: 72, side: "bottom" }],
  ["shifts in from the left edge", button(5, 40), "bottom", "end", { left: 8, top: 72, side: "bottom" }],
  ["flips left at the right edge", button(900, 40), "right", "start", { left: 696, top: 40, side: "left" }],
  ["flips right at the left edge", button(20, 40), "left", "start", { left: 104, top: 40, side: "right" }],
  ["covers its anchor rather than leave", button(100, 290), "bottom", "start", { left: 100, top: 8, side: "top" }],
])("%s", (_, anchor, side, align, place) => {
  expect(placeBeside(anchor, MENU, WINDOW, { side, align, gap: 4 })).toMatchObject(place);
});

test("at the pointer, it opens towards the free space", () => {
  const menuPlacement = (left: number, top: number) =>
    placeBeside({ left, top, width: 0, height: 0 }, MENU, WINDOW, { side: "bottom", align: "start", gap: 0 });
  expect(menuPlacement(30, 30)).toMatchObject({ left: 30, top: 30 });
  expect(menuPlacement(990, 590)).toMatchObject({ left: 792, top: 290 });
});

test("a panel larger than the window starts inside it", () => {
  const place = placeBeside(button(300, 300), { width: 2000, height: 900 }, WINDOW, {
    side: "bottom",
    align: "start",
    gap: 4,
  });
  expect(place).toMatchObject({ left: 8, top: 8 });
});
