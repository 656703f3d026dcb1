import { beforeAll, expect, test, vi } from "vitest";
import type { Routine, RoutineRun, RunStatus, Schedule } from "@/lib/records/routine";
import { addDays, atTimeOfDay } from "@/lib/schedules/dates";
import { expandCalendarItems } from "./calendar-items";
import { moveSchedule } from "./move-schedule";
import { layoutOverlappingEvents } from "./overlap-layout";
import { rangeLabel } from "./range-label";

/** The clocks go forward on Sunday, 30 March 2025, and back on 26 October. */
beforeAll(() => vi.stubEnv("TZ", "Europe/Paris"));

const MONDAY = () => new Date(2025, 2, 24).getTime();
const atDayAndTime = (day: number, time: string) => atTimeOfDay(addDays(MONDAY(), day), time);

function routine(schedule: Schedule, fields: Partial<Routine> = {}): Routine {
  return {
    id: "r",
    name: "Report",
    prompt: "Report",
    target: "bot",
    botId: "b",
    runOn: "cloud",
    enabled: true,
    schedule,
    durationMinutes: 120,
    rememberLastRun: false,
    nextRunAt: 0,
    createdAt: 0,
    updatedAt: 0,
    ...fields,
  };
}

function routineRun(scheduledFor: number, status: RunStatus = "completed"): RoutineRun {
  const { name, prompt, target, botId, runOn } = routine({ type: "once", at: 0 });
  const id = `r:${scheduledFor}`;
  return {
    ...{ id, routineId: "r", routineName: name, prompt, target, botId, runOn, status },
    ...{ manual: false, scheduledFor, createdAt: scheduledFor },
  };
}

const shownTimes = (routines: readonly Routine[], runs: readonly RoutineRun[] = [], days = 7, now = MONDAY()) =>
  expandCalendarItems(routines, runs, MONDAY(), addDays(MONDAY(), days), now).map((item) => item.at);

test("expands each kind of schedule, without the occurrences that have a run", () => {
  const daily: Schedule = { type: "daily", time: "09:00", weekdays: [1, 5, 0] };
  expect(shownTimes([routine(daily)])).toEqual([
    atDayAndTime(0, "09:00"),
    atDayAndTime(4, "09:00"),
    atDayAndTime(6, "09:00"),
  ]);
  expect(shownTimes([routine(daily, { createdAt: atDayAndTime(1, "00:00") })])).toEqual([
    atDayAndTime(4, "09:00"),
    atDayAndTime(6, "09:00"),
  ]);
  const ran = expandCalendarItems(
    [routine(daily)],
    [routineRun(atDayAndTime(0, "09:00") + 59_000)],
    MONDAY(),
    addDays(MONDAY(), 1),
  );
  expect(ran).toMatchObject([{ run: { id: expect.any(String) }, routine: { id: "r" }, durationMinutes: 30 }]);

  expect(shownTimes([routine({ type: "once", at: atDayAndTime(2, "10:00") })])).toEqual([atDayAndTime(2, "10:00")]);
  expect(shownTimes([routine({ type: "once", at: atDayAndTime(7, "00:00") })])).toEqual([]);
  const interval: Schedule = { type: "interval", everyMinutes: 15, anchorAt: 0 };
  expect(shownTimes([routine(interval, { nextRunAt: atDayAndTime(3, "08:15") })])).toEqual([atDayAndTime(3, "08:15")]);
  expect(shownTimes([routine(daily, { enabled: false })], [routineRun(atDayAndTime(1, "07:00"))])).toEqual([
    atDayAndTime(1, "07:00"),
  ]);
});

test("omits past days on which a daily routine did not run, but not a run that is about to start", () => {
  const daily: Schedule = { type: "daily", time: "09:00", weekdays: [1, 2, 3, 4] };
  const waiting = routineRun(atDayAndTime(0, "09:00"), "waiting");
  expect(shownTimes([routine(daily)], [waiting], 7, atDayAndTime(2, "09:01"))).toEqual([
    atDayAndTime(0, "09:00"),
    atDayAndTime(2, "09:00"),
    atDayAndTime(3, "09:00"),
  ]);
});

test("if a clock change skips the time of a daily routine, shows the routine at its actual time", () => {
  const daily: Schedule = { type: "daily", time: "02:30", weekdays: [6, 0] };
  expect(shownTimes([routine(daily)])).toEqual([atDayAndTime(5, "02:30"), atDayAndTime(6, "03:00")]);
});

test("lists at most 12 cron times a day, none before the next run", () => {
  const cron: Schedule = { type: "cron", expression: "*/5 * * * *", timeZone: "Europe/Paris" };
  const times = shownTimes([routine(cron, { nextRunAt: atDayAndTime(1, "23:50") })], [], 3);
  expect(times).toHaveLength(14);
  expect(times[0]).toBe(atDayAndTime(1, "23:50"));
  expect(shownTimes([routine({ ...cron, expression: "nonsense" })])).toEqual([]);
  expect(shownTimes([routine(cron, { nextRunAt: null })])).toEqual([]);
});

test("shows all active runs, and the 12 newest others of a routine", () => {
  const runs = Array.from({ length: 20 }, (_, hour) =>
    routineRun(atDayAndTime(0, `${hour}:00`), hour === 0 ? "running" : "failed"),
  );
  const times = shownTimes([], runs);
  expect(times).toHaveLength(13);
  expect(times.slice(0, 2)).toEqual([atDayAndTime(0, "00:00"), atDayAndTime(0, "08:00")]);
});

test("overlapping events share their column, and short ones count as 15 minutes", () => {
  const event = (id: string, time: string, durationMinutes = 10) => ({
    id,
    at: atDayAndTime(0, time),
    durationMinutes,
  });
  const layout = layoutOverlappingEvents([
    event("third", "09:15", 5),
    event("second", "09:05"),
    event("first", "09:00"),
    event("alone", "09:30"),
  ]);
  expect(Object.fromEntries(layout)).toEqual({
    first: { column: 0, columns: 2 },
    second: { column: 1, columns: 2 },
    third: { column: 0, columns: 2 },
    alone: { column: 0, columns: 1 },
  });
});

test("moves a whole series by days, also across a clock change", () => {
  const daily: Schedule = { type: "daily", time: "09:00", weekdays: [1, 5] };
  const moved = { type: "daily", time: "10:05", weekdays: [0, 3] };
  expect(moveSchedule(daily, atDayAndTime(4, "09:00"), atDayAndTime(6, "10:05"))).toEqual(moved);
  expect(moveSchedule(daily, atDayAndTime(7, "09:00"), atDayAndTime(2, "10:05"))).toEqual({
    ...moved,
    weekdays: [0, 3],
  });
  expect(moveSchedule({ type: "once", at: 1 }, 1, 5)).toEqual({ type: "once", at: 5 });
  expect(() => moveSchedule({ type: "cron", expression: "* * * * *", timeZone: "UTC" }, 1, 2)).toThrow("cron timing");
});

test.each([
  { start: new Date(2025, 2, 5), days: 1, label: "March 5, 2025" },
  { start: new Date(2025, 2, 3), days: 7, label: "March 3 – 9, 2025" },
  { start: new Date(2025, 11, 29), days: 7, label: "Dec 29 – Jan 4, 2026" },
])("labels a range of $days days: $label", ({ start, days, label }) => {
  expect(rangeLabel(start.getTime(), days, "en")).toBe(label);
});

test("a range of days follows the order of its language", () => {
  expect(rangeLabel(new Date(2025, 2, 3).getTime(), 7, "de")).toMatch(/^3\.\W9\. März 2025$/);
});
