import { expect, test } from "vitest";
import { parseCronSchedule, previewCronRuns, validateCronSchedule } from "./cron";
import { normalizeCronExpression } from "./cron-expression";

const cron = (expression: string, timeZone = "UTC") => ({ type: "cron", expression, timeZone });
const isoMinutes = (runs: readonly number[]) => runs.map((run) => new Date(run).toISOString().slice(0, 16));

test.each([
  { text: "@Daily", expression: "0 0 * * *" },
  { text: "0 0 9 * * 1-5", expression: "0 9 * * 1-5" },
  { text: "  30 \t9  * *\n1 ", expression: "30 9 * * 1" },
])("normalizes $text", ({ text, expression }) => {
  expect(normalizeCronExpression(text)).toBe(expression);
});

test.each([
  { value: null, message: "Choose a valid cron schedule" },
  { value: { ...cron("0 9 * * *"), endsAt: 1 }, message: "accept only type, expression and timeZone" },
  { value: cron("@reboot"), message: "must have five fields" },
  { value: cron(`0 9 ${"1,".repeat(130)}1 * *`), message: "must have five fields" },
  { value: cron("0 9 * * *", "utc"), message: "Choose an IANA timezone" },
  { value: cron("0 9 * * *", "Mars/Base"), message: "Choose a valid IANA timezone" },
  { value: cron("0 25 * * *"), message: "Invalid cron expression: " },
])("rejects with “$message”", ({ value, message }) => {
  expect(() => parseCronSchedule(value)).toThrow(message);
});

test("a date that does not exist parses but has no runs", () => {
  const schedule = cron("0 9 30 2 *");
  expect(parseCronSchedule(schedule).schedule).toEqual(schedule);
  expect(previewCronRuns(schedule, 0, 3)).toEqual([]);
  expect(() => validateCronSchedule(schedule)).toThrow("no future runs");
  expect(() => previewCronRuns(schedule, 0, 1001)).toThrow("between 1 and 1000");
});

/**
 * The expected times with repetitions are from `systemd-analyze calendar`, and the times of the clock changes from
 * `zdump -v`.
 */
test.each([
  // Berlin skips 02:00–03:00 on 29 March (01:00 UTC).
  ["30 2 * * *", "Europe/Berlin", "2026-03-28T12:00", ["2026-03-29T01:00", "2026-03-30T00:30"]],
  ["*/15 2 * * *", "Europe/Berlin", "2026-03-28T12:00", ["2026-03-29T01:00", "2026-03-30T00:00"]],
  ["0 * * * *", "Europe/Berlin", "2026-03-28T23:30", ["2026-03-29T00:00", "2026-03-29T01:00", "2026-03-29T02:00"]],
  // Berlin repeats 02:00–03:00 on 25 October (from 00:00 and from 01:00 UTC).
  ["30 2 * * *", "Europe/Berlin", "2026-10-24T12:00", ["2026-10-25T00:30", "2026-10-26T01:30"]],
  ["30 2 * * *", "Europe/Berlin", "2026-10-25T01:10", ["2026-10-26T01:30"]],
  ["0,30 2 * * *", "Europe/Berlin", "2026-10-24T12:00", ["2026-10-25T00:00", "2026-10-25T00:30", "2026-10-26T01:00"]],
  ["0 * * * *", "Europe/Berlin", "2026-10-24T22:30", ["2026-10-24T23:00", "2026-10-25T00:00", "2026-10-25T02:00"]],
  // Lord Howe Island shifts by half an hour: it skips 02:00–02:30 (15:30 UTC) and repeats 01:30–02:00.
  ["15 2 * * *", "Australia/Lord_Howe", "2026-10-02T16:00", ["2026-10-03T15:30", "2026-10-04T15:15"]],
  ["45 1 * * *", "Australia/Lord_Howe", "2026-04-03T16:00", ["2026-04-04T14:45", "2026-04-05T15:15"]],
  ["0 9 * * 5", "Asia/Kolkata", "2026-01-01T00:00", ["2026-01-02T03:30", "2026-01-09T03:30"]],
  ["0 9 L * *", "America/New_York", "2026-01-31T14:00", ["2026-02-28T14:00", "2026-03-31T13:00", "2026-04-30T13:00"]],
  ["30 18 * * 5#L", "UTC", "2026-01-01T00:00", ["2026-01-30T18:30", "2026-02-27T18:30"]],
  ["0 9 * * 7#2", "UTC", "2026-01-01T00:00", ["2026-01-11T09:00", "2026-02-08T09:00"]],
] as const)("lists %s in %s after %s", (expression, timeZone, after, runs) => {
  const listed = previewCronRuns(cron(expression, timeZone), Date.parse(`${after}Z`), runs.length);
  expect(isoMinutes(listed)).toEqual(runs);
});

test("a minutely schedule continues after the repeated hour", () => {
  const repeated = Date.parse("2026-10-25T01:00Z");
  expect(isoMinutes(previewCronRuns(cron("* * * * *", "Europe/Berlin"), repeated, 1))).toEqual(["2026-10-25T02:00"]);
});
