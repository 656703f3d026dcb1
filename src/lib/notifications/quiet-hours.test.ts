import { expect, test } from "vitest";
import { inQuietHours } from "./quiet-hours";

const at = (hours: number, minutes = 0) => new Date(2026, 1, 3, hours, minutes);

test.each([
  { start: "22:00", end: "08:00", quiet: [at(22), at(0), at(7, 59)], loud: [at(21, 59), at(8)] },
  { start: "12:30", end: "13:00", quiet: [at(12, 30)], loud: [at(12, 29), at(13), at(0)] },
  { start: "09:00", end: "09:00", quiet: [], loud: [at(9), at(0)] },
  { start: "soon", end: "01:00", quiet: [at(0, 30)], loud: [at(1)] },
])("from $start to $end", ({ start, end, quiet, loud }) => {
  const hours = { enabled: true, start, end };
  expect(quiet.every((time) => inQuietHours(hours, time))).toBe(true);
  expect(loud.some((time) => inQuietHours(hours, time))).toBe(false);
  expect(quiet.some((time) => inQuietHours({ ...hours, enabled: false }, time))).toBe(false);
});
