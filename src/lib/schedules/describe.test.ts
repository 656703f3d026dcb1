import { expect, onTestFinished, test } from "vitest";
import { setLanguage } from "@/lib/language/translate";
import type { Schedule } from "@/lib/records/routine";
import { describeRoutineSchedule, durationLabel, gmtOffsetLabel } from "./describe";

const interval = { type: "interval", everyMinutes: 15, anchorAt: 0 } as const;
const cron = (expression: string, timeZone = "Europe/Paris"): Schedule => ({ type: "cron", expression, timeZone });

test.each<[Schedule, string]>([
  [{ type: "once", at: new Date(2025, 2, 5, 9).getTime() }, "Wednesday, March 5, 2025, 9:00 AM"],
  [{ type: "daily", time: "09:05", weekdays: [0, 1, 2, 3, 4, 5, 6] }, "Every day at 9:05 AM"],
  [{ type: "daily", time: "09:00", weekdays: [1, 2, 3, 4, 5] }, "Every weekday at 9:00 AM"],
  [{ type: "daily", time: "09:00", weekdays: [5, 1, 2, 3, 4] }, "Fri, Mon, Tue, Wed, Thu at 9:00 AM"],
  [{ type: "daily", time: "09:00", weekdays: [0] }, "Weekly on Sun at 9:00 AM"],
  [{ ...interval, everyMinutes: 60, weekdays: [0, 1, 2, 3, 4, 5, 6] }, "Every hour"],
  [
    {
      ...interval,
      weekdays: [1, 2, 3, 4, 5],
      window: { start: "09:00", end: "17:00" },
      endsAt: new Date(2025, 2, 5).getTime(),
    },
    "Every 15 min · weekdays · 9:00 AM–5:00 PM · until Mar 5, 2025",
  ],
  [cron("5 9 * * *"), "Every day at 09:05 · Europe/Paris"],
  [cron("0 9 L * *"), "Monthly on the last day at 09:00 · Europe/Paris"],
  [cron("0 9 1 * *"), "Monthly on day 1 at 09:00 · Europe/Paris"],
  [cron("0 9 29 2 *"), "Yearly on February 29 at 09:00 · Europe/Paris"],
  [cron("0 9 * * mon-fri"), "Every weekday at 09:00 · Europe/Paris"],
  [cron("0 9 * * 1,2,3,4,5"), "Every weekday at 09:00 · Europe/Paris"],
  [cron("0 9 * * 1,4"), "Mon, Thu at 09:00 · Europe/Paris"],
  [cron("0 9 * * 7"), "Weekly on Sunday at 09:00 · Europe/Paris"],
  [cron("30 18 * * 5#L", "UTC"), "Monthly on the last Friday at 18:30 · UTC"],
  [cron("*/15 * * * *"), "Cron */15 * * * * · Europe/Paris"],
  [cron("0 9 L 12 *"), "Cron 0 9 L 12 * · Europe/Paris"],
  [cron("0 9 1 * 1"), "Cron 0 9 1 * 1 · Europe/Paris"],
])("describes %o", (schedule, text) => {
  expect(describeRoutineSchedule(schedule).replace(/\s/g, " ")).toBe(text);
});

test.each([
  [
    "de",
    "Jeden Werktag um 9:00",
    "Alle 15 Min. · Mo und Do · bis 5. März 2025",
    "Monatlich am letzten Freitag um 18:30 · UTC",
  ],
  [
    "fr",
    "Chaque jour ouvré à 9:00",
    "Toutes les 15 min · Lun, Jeu · jusqu’au 5 mars 2025",
    "Chaque mois le dernier vendredi à 18:30 · UTC",
  ],
  ["ja", "平日 9:00", "15 分ごと · 月、木 · 2025年3月5日まで", "毎月最後の金曜日 18:30 · UTC"],
])("describes schedules in %s", async (language, ...texts) => {
  await setLanguage(language);
  onTestFinished(() => setLanguage("en"));
  const schedules: readonly Schedule[] = [
    { type: "daily", time: "09:00", weekdays: [1, 2, 3, 4, 5] },
    { ...interval, weekdays: [1, 4], endsAt: new Date(2025, 2, 5).getTime() },
    cron("30 18 * * 5#L", "UTC"),
  ];
  expect(schedules.map((schedule) => describeRoutineSchedule(schedule).replace(/\s/g, " "))).toEqual(texts);
});

test("labels durations and offsets", () => {
  expect([45, 120, 90].map(durationLabel)).toEqual(["45 min", "2 hr", "1 hr 30 min"]);
  expect([0, 330, -480].map(gmtOffsetLabel)).toEqual(["GMT+0", "GMT+5:30", "GMT-8"]);
});
