import { afterAll, beforeAll, expect, test } from "vitest";
import type { Schedule } from "@/lib/records/routine";
import { loadCronModule } from "./cron-runs";
import { deviceTimeZone, nextTriggerRunAt, scheduleToTrigger, triggerToSchedule } from "./trigger-schedule";
import type { Trigger } from "./triggers";

const originalZone = process.env.TZ;
beforeAll(async () => {
  process.env.TZ = "Asia/Kolkata";
  await loadCronModule();
});
afterAll(() => {
  if (originalZone === undefined) delete process.env.TZ;
  else process.env.TZ = originalZone;
});

const now = Date.parse("2026-05-04T10:07:00+05:30");
const today = (time: string) => Date.parse(`2026-05-04T${time}:00+05:30`);
const interval = (everyMinutes: number) => ({ type: "interval", everyMinutes, anchorAt: today("10:30") }) as const;
const window = { start: "09:00", end: "17:00" };
const triggerWith = (fields: Partial<Trigger>) =>
  ({ enabled: true, timezone: "Asia/Kolkata", ...fields }) as unknown as Trigger;

test.each<{ schedule: Schedule; cron: string; returnsAs?: Partial<Schedule> }>([
  { schedule: { type: "daily", time: "07:30", weekdays: [5, 1, 3] }, cron: "30 7 * * 1,3,5" },
  { schedule: { type: "daily", time: "09:00", weekdays: [0, 1, 2, 3, 4, 5, 6] }, cron: "0 9 * * *" },
  { schedule: { ...interval(15), window }, cron: "*/15 9-16 * * *" },
  { schedule: { ...interval(120), window, weekdays: [1] }, cron: "0 9-16/2 * * 1" },
  { schedule: { ...interval(60), window: { start: "22:00", end: "24:00" } }, cron: "0 22-23/1 * * *" },
  { schedule: interval(45), cron: "0 */1 * * *", returnsAs: { everyMinutes: 60 } },
  { schedule: interval(90), cron: "0 */2 * * *", returnsAs: { everyMinutes: 120 } },
  { schedule: interval(300), cron: "0 */6 * * *", returnsAs: { everyMinutes: 360 } },
  { schedule: interval(1440), cron: "30 10 * * *", returnsAs: { type: "daily" } },
])("$schedule is stored as $cron and comes back", ({ schedule, cron, returnsAs }) => {
  const fields = scheduleToTrigger(schedule);
  expect(fields).toEqual({ cron, run_at: null, timezone: deviceTimeZone() });
  const back = triggerToSchedule(triggerWith(fields), now);
  const { type, weekdays, time, everyMinutes, window } = schedule as unknown as Record<string, unknown>;
  const expected = { type, everyMinutes, window, ...(Array.isArray(weekdays) && { weekdays: weekdays.toSorted() }) };
  expect(back).toMatchObject(returnsAs ?? JSON.parse(JSON.stringify({ ...expected, time })));
  // Saving the schedule unchanged must not change the trigger.
  expect(scheduleToTrigger(back)).toEqual(fields);
});

test.each<{ fields: Partial<Trigger>; schedule: Partial<Schedule> }>([
  { fields: { cron: "@daily" }, schedule: { type: "daily", time: "00:00" } },
  { fields: { cron: "0 0 9 * * 7" }, schedule: { type: "daily", weekdays: [0] } },
  { fields: { cron: "0 9 * * 1-5" }, schedule: { type: "cron", expression: "0 9 * * 1-5" } },
  { fields: { cron: "*/7 * * * *" }, schedule: { type: "cron" } },
  { fields: { cron: "0 9 * * *", timezone: "Europe/Paris" }, schedule: { type: "cron", timeZone: "Europe/Paris" } },
  { fields: { cron: null, timezone: null }, schedule: { type: "cron", expression: "0 9 * * *", timeZone: "UTC" } },
  { fields: { cron: "*/15 9-16 * * *" }, schedule: { type: "interval", anchorAt: today("09:00") } },
])("reads $fields", ({ fields, schedule }) => {
  expect(triggerToSchedule(triggerWith(fields), now)).toMatchObject(schedule);
});

test.each([{ window: { start: "09:30", end: "17:00" } }, { everyMinutes: 2000 }])("rejects %o", (change) => {
  expect(() => scheduleToTrigger({ ...interval(30), ...change })).toThrow(/Choose/);
});

test("has no next run when it is paused, over or invalid", () => {
  const nextRunAt = (fields: Partial<Trigger>) => nextTriggerRunAt(triggerWith(fields), now);
  expect(nextRunAt({ cron: "0 12 * * *" })).toBe(today("12:00"));
  expect(nextRunAt({ run_at: new Date(today("11:00")).toISOString() })).toBe(today("11:00"));
  expect(nextRunAt({ run_at: new Date(today("10:00")).toISOString() })).toBeNull();
  expect([nextRunAt({ cron: "0 12 * * *", enabled: false }), nextRunAt({ cron: "nonsense" })]).toEqual([null, null]);
});
