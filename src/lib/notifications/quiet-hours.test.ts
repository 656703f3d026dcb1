import { expect, test } from "vitest";
import { inQuietHours } from "./quiet-hours";

const atTime = (hours: number, minutes = 0) => new Date(2026, 1, 3, hours, minutes);

test.each([
  { start: "22:00", end: "08:00", quiet: [atTime(22), atTime(0), atTime(7, 59)], loud: [atTime(21, 59), atTime(8)] },
  { start: "12:30", end: "13:00", quiet: [atTime(12, 30)], loud: [atTime(12, 29), atTime(13), atTime(0)] },
  { start: "09:00", end: "09:00", quiet: [], loud: [atTime(9), atTime(0)] },
  { start: "soon", end: "01:00", quiet: [atTime(0, 30)], loud: [atTime(1)] },
])("from $start to $end", ({ start, end, quiet, loud }) => {
  const hours = { enabled: true, start, end };
  expect(quiet.every((time) => inQuietHours(hours, time))).toBe(true);
  expect(loud.some((time) => inQuietHours(hours, time))).toBe(false);
  expect(quiet.some((time) => inQuietHours({ ...hours, enabled: false }, time))).toBe(false);
});
