import { expect, test } from "vitest";
import { rulerTicks } from "./ruler-ticks";

test.each([
  { zoom: 0.5, major: 200, minor: 40 },
  { zoom: 1, major: 100, minor: 20 },
  { zoom: 16, major: 5, minor: 1 },
])("at zoom $zoom the ruler counts from the board in steps of $major", ({ zoom, major, minor }) => {
  const ticks = rulerTicks(1000, { offset: 300 - 900 * zoom, zoom, origin: 900 }).filter(({ value }) => value >= 0);
  expect(ticks.slice(0, 2)).toMatchObject([
    { at: 300, value: 0, major: true },
    { value: minor, major: false },
  ]);
  expect(ticks.filter((tick) => tick.major)[1]).toMatchObject({ at: 300 + major * zoom, value: major });
});
