import { afterAll, beforeAll, expect, test } from "vitest";
import * as dates from "./dates";
import { storableInterval } from "./interval";

const originalZone = process.env.TZ;
beforeAll(() => {
  process.env.TZ = "Europe/Berlin";
});
afterAll(() => {
  if (originalZone === undefined) delete process.env.TZ;
  else process.env.TZ = originalZone;
});

const timestamp = (text: string) => new Date(text).getTime();

test("counts calendar days across a clock change", () => {
  expect(dates.addDays(timestamp("2026-03-28T09:00"), 1)).toBe(timestamp("2026-03-29T09:00"));
  expect(dates.startOfWeek(timestamp("2026-03-29T23:59"))).toBe(timestamp("2026-03-23T00:00"));
  expect(dates.atTimeOfDay(timestamp("2026-10-25T00:10"), "09:30")).toBe(timestamp("2026-10-25T09:30"));
  expect(dates.timeAtOffset(timestamp("2026-10-25T00:00"), 500, 20, 48)).toBe(timestamp("2026-10-25T10:00"));
});

test("fields that were not edited keep the seconds of their time", () => {
  const time = timestamp("2026-05-04T09:07:42");
  const [date, clock] = [dates.localDateValue(time), dates.localTimeValue(time)];
  expect([date, clock]).toEqual(["2026-05-04", "09:07"]);
  expect(dates.dateTimeFromInputs(date, clock, time)).toBe(time);
  expect(dates.dateTimeFromInputs(date, "09:08", time)).toBe(timestamp("2026-05-04T09:08"));
});

test("rounds times", () => {
  expect([-4, 7, 8, 1439].map((minute) => dates.snapMinuteOfDay(minute))).toEqual([0, 5, 10, 1435]);
  expect(dates.nextWholeHour(timestamp("2026-05-04T10:00"))).toBe(timestamp("2026-05-04T11:00"));
  expect(dates.nextWholeHour(timestamp("2026-05-04T23:30"))).toBe(timestamp("2026-05-05T00:00"));
  expect(dates.wholeMinutesAfter(timestamp("2026-05-04T10:00:01"), 5)).toBe(timestamp("2026-05-04T10:06"));
});

test("an interval that cannot be stored becomes the next longer one", () => {
  expect([5, 7, 45, 90, 300, 1440, 1441].map(storableInterval)).toEqual([5, 10, 60, 120, 360, 1440, undefined]);
});
