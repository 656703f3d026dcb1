import { beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { setLanguage } from "@/lib/language/translate";
import type { Routine, Schedule } from "@/lib/records/routine";
import { cronEditorState, parseSimpleCron, scheduleFromEditor } from "./cron-form";
import {
  cronResultOf,
  type EditorContext,
  initialForm,
  isComplete,
  isPastEvent,
  runsBeforeChosenDate,
  scheduleOf,
} from "./editor-form";
import { seedForRoutine } from "./editor-seed";
import { intervalErrors, intervalFormOf, intervalNote } from "./interval-form";
import { repeatChoiceOf } from "./repeat";

beforeAll(() => vi.stubEnv("TZ", "Asia/Kolkata"));

const NOW = Date.UTC(2026, 0, 7, 6, 12, 34);

function contextFor(schedule: Schedule): EditorContext {
  const routine: Routine = {
    ...{ id: "b:r", name: "Report", prompt: "Do it", target: "bot", botId: "b", runOn: "cloud", enabled: false },
    ...{ schedule, durationMinutes: 45, rememberLastRun: false, nextRunAt: null, createdAt: 0, updatedAt: 0 },
  };
  return { seed: seedForRoutine(routine), bots: [], routinesOnly: true, openedAt: NOW };
}

test.each<{ repeat: string; schedule: Schedule }>([
  { repeat: "none", schedule: { type: "once", at: NOW } },
  { repeat: "daily", schedule: { type: "daily", time: "07:05", weekdays: [0, 1, 2, 3, 4, 5, 6] } },
  { repeat: "weekdays", schedule: { type: "daily", time: "07:05", weekdays: [1, 2, 3, 4, 5] } },
  { repeat: "custom", schedule: { type: "daily", time: "07:05", weekdays: [1, 3] } },
  {
    repeat: "interval",
    schedule: { type: "interval", everyMinutes: 20, anchorAt: NOW },
  },
  {
    repeat: "interval",
    schedule: {
      ...{ type: "interval", everyMinutes: 120, anchorAt: NOW, weekdays: [2, 4] },
      window: { start: "09:00", end: "24:00" },
    },
  },
  { repeat: "monthly", schedule: { type: "cron", expression: "00 09 L * *", timeZone: "America/New_York" } },
  { repeat: "yearly", schedule: { type: "cron", expression: "30 7 29 2 *", timeZone: "UTC" } },
  { repeat: "cron", schedule: { type: "cron", expression: "0 9 * * 5#L", timeZone: "Europe/Paris" } },
])("an unchanged $repeat schedule is saved as it was", ({ repeat, schedule }) => {
  const context = contextFor(schedule);
  const form = initialForm(context);
  const cron = cronResultOf(form, context);
  expect(form.repeat).toBe(repeat);
  expect(isComplete(form, cron)).toBe(true);
  expect(scheduleOf(form, context, cron)).toEqual(schedule);
});

test.each([
  { date: "2026-03-26", repeat: "weekly", first: "2026-01-08T04:30:00.000Z" }, // Thursdays, from tomorrow
  { date: "2026-03-26", repeat: "daily", first: "2026-01-08T04:30:00.000Z" },
  { date: "2026-01-08", repeat: "weekly" },
  { date: "2026-03-26", repeat: "none" },
] as const)(
  "a new routine ($repeat, $date) shows its next runs if it starts before the date",
  ({ date, repeat, first }) => {
    const seed = { kind: "routine", at: NOW, durationMinutes: 30, botIds: ["b"] } as const;
    const context: EditorContext = { seed, bots: [], routinesOnly: true, openedAt: NOW };
    const [run] = runsBeforeChosenDate({ ...initialForm(context), date, time: "10:00", repeat }, context);
    expect(run && new Date(run).toISOString()).toBe(first);
  },
);

test("a routine keeps its time if it is edited on the day on which a clock change skips that time", () => {
  vi.stubEnv("TZ", "Europe/Berlin");
  onTestFinished(() => void vi.stubEnv("TZ", "Asia/Kolkata"));
  const schedule: Schedule = { type: "daily", time: "02:30", weekdays: [0] };
  const { seed, ...context } = contextFor(schedule);
  const onSunday = { ...context, seed: { ...seed, at: Date.UTC(2026, 2, 29, 1) } };
  const form = initialForm(onSunday);
  expect(form.repeat).toBe("weekly");
  expect(scheduleOf(form, onSunday, undefined)).toEqual(schedule);
});

test("a past time is kept for a one-time routine, but refused for a recurring one that is to run only once", () => {
  const isPast = (schedule: Schedule) => {
    const { seed, ...context } = contextFor(schedule);
    const opened = { ...seed, at: NOW };
    return isPastEvent({ ...initialForm({ ...context, seed: opened }), repeat: "none" }, opened);
  };
  expect(isPast({ type: "once", at: NOW })).toBe(false);
  expect(isPast({ type: "daily", time: "09:00", weekdays: [1] })).toBe(true);
});

test("a weekly schedule is shown as such only on its own weekday", () => {
  const wednesday = Date.UTC(2026, 0, 7, 6);
  const schedule: Schedule = { type: "daily", time: "09:00", weekdays: [3] };
  expect(repeatChoiceOf(schedule, wednesday)).toBe("weekly");
  expect(repeatChoiceOf(schedule, wednesday + 86_400_000)).toBe("custom");
});

test("reads and builds monthly and yearly expressions", () => {
  expect(parseSimpleCron("30 7 L 2 *")).toEqual({ day: "L", month: "2", time: "07:30" });
  expect(parseSimpleCron("0 9 05 * *")).toEqual({ day: "5", month: "*", time: "09:00" });
  for (const expression of ["0 9 * * 1", "0 9 1-5 * *", "0 24 1 * *"])
    expect(parseSimpleCron(expression)).toBeUndefined();

  const form = cronEditorState(undefined, Date.UTC(2026, 0, 31, 9));
  expect(form).toMatchObject({ expression: "30 14 31 * *", day: "31", month: "1", time: "14:30" });
  const lastDay = scheduleFromEditor("monthly", { ...form, day: "L", timeZone: " America/New_York " }, NOW);
  expect(lastDay.schedule).toEqual({ type: "cron", expression: "30 14 L * *", timeZone: "America/New_York" });
  expect(lastDay.runs).toEqual([
    Date.UTC(2026, 0, 31, 19, 30),
    Date.UTC(2026, 1, 28, 19, 30),
    Date.UTC(2026, 2, 31, 18, 30),
  ]);
  expect(scheduleFromEditor("yearly", { ...form, day: "30", month: "2" }, NOW).error).toMatch("no future runs");
  expect(scheduleFromEditor("monthly", { ...form, time: "" }, NOW).error).toBe("Choose a time for this routine.");
});

test.each([
  ["en", "Invalid cron expression: CronPattern: Invalid value for minute: 99", "Cron must have five fields"],
  ["de", "Ungültiger Cron-Ausdruck: CronPattern: Invalid value for minute: 99", "Cron braucht fünf Felder"],
])("says in %s what is wrong with an expression", async (language, invalid, tooShort) => {
  await setLanguage(language);
  onTestFinished(() => setLanguage("en"));
  const form = cronEditorState(undefined, NOW);
  const errorOf = (expression: string) => scheduleFromEditor("cron", { ...form, expression }, NOW).error;
  expect(errorOf("99 9 * * *")).toBe(invalid);
  expect(errorOf("0 9")).toMatch(tooShort);
});

test("checks an interval, and says what becomes of one that cannot be stored", () => {
  const form = intervalFormOf({ type: "interval", everyMinutes: 15, anchorAt: 0 });
  const custom = { ...form, hasWindow: true };
  expect(intervalErrors(form)).toEqual({});
  expect(intervalErrors({ ...form, everyMinutes: 7.5 }).step).toMatch("whole number");
  expect(intervalErrors({ ...form, daysMode: "custom", customDays: [] }).days).toMatch("at least one day");
  expect(intervalErrors({ ...custom, start: "09:00", end: "09:10" }).window).toMatch("at least 15 minutes");
  expect(intervalErrors({ ...custom, start: "22:00", end: "02:00" }).window).toMatch("same-day");
  expect(intervalErrors({ ...custom, start: "", end: "10:00" }).window).toMatch("same-day");
  expect(intervalErrors({ ...custom, start: "09:30", end: "17:00" }).window).toMatch("on the hour");
  expect(intervalNote(form)).toBe("");
  expect(intervalNote({ ...form, everyMinutes: 45 })).toMatch("will run every hour");
  expect(intervalNote({ ...form, everyMinutes: 90 })).toMatch("will run every 2 hr");
});
