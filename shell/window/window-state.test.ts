import { expect, test } from "vitest";
import { defaultZoom, parseWindowState, resolveWindowState } from "./window-state";

const main = { x: 0, y: 0, width: 1920, height: 1040 };
const left = { x: -1280, y: 0, width: 1280, height: 984 };

test.each([
  { case: "the first window", bounds: undefined, areas: [main], opens: "410,130 1100×780" },
  {
    case: "the first window on a small screen",
    bounds: undefined,
    areas: [{ x: 0, y: 0, width: 1024, height: 700 }],
    opens: "0,0 1024×700",
  },
  {
    case: "a window on two screens",
    bounds: { x: -300, y: 100, width: 1000, height: 700 },
    areas: [main, left],
    opens: "0,100 1000×700",
  },
  {
    case: "a window whose screen is gone",
    bounds: { x: -1200, y: 50, width: 900, height: 700 },
    areas: [main],
    opens: "510,170 900×700",
  },
  { case: "a huge window", bounds: { x: 10, y: 10, width: 5000, height: 900 }, areas: [main], opens: "0,10 1920×900" },
  { case: "a tiny window", bounds: { x: 10, y: 10, width: 300, height: 200 }, areas: [main], opens: "10,10 840×620" },
  {
    case: "a window of a system that names no screens",
    bounds: { x: 5, y: 6, width: 900, height: 700 },
    areas: [],
    opens: "5,6 900×700",
  },
])("$case opens fully on screen", ({ bounds, areas, opens }) => {
  const { x, y, width, height } = resolveWindowState(bounds, areas);
  expect(`${x},${y} ${width}×${height}`).toBe(opens);
});

test("a stored state is accepted only with valid bounds", () => {
  const bounds = { x: 1, y: 2, width: 900, height: 700 };
  expect(parseWindowState(JSON.stringify({ bounds, maximized: "yes", skin: 7 }))).toEqual({ bounds, maximized: false });
  for (const text of ["{", "null", "[]", JSON.stringify(bounds), JSON.stringify({ bounds: { ...bounds, width: 0 } })]) {
    expect(parseWindowState(text)).toBeUndefined();
  }
});

test("only wide windows are zoomed in", () => {
  expect([0, 1899, 1900, 2399, 2400].map(defaultZoom)).toEqual([1, 1, 1.12, 1.12, 1.25]);
});
