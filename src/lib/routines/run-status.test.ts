import { expect, onTestFinished, test } from "vitest";
import { setLanguage } from "@/lib/language/translate";
import type { Schedule } from "@/lib/records/routine";
import { checkInPrompt, checkInTitle, isCheckInFor } from "./check-ins";
import { runStatusTone, runText } from "./run-status";
import { scheduleLabel } from "./schedule-label";

test.each([
  { run: { status: "completed" }, tone: "success" },
  { run: { status: "completed", goalStatus: "needs-input" }, tone: "warning" },
  { run: { status: "completed", goalStatus: "blocked" }, tone: "danger" },
  { run: { status: "running" }, tone: "accent" },
  { run: { status: "missed" }, tone: "danger" },
  { run: { status: "completed", goalStatus: "stopped" }, tone: "secondary" },
] as const)("$run is $tone", ({ run, tone }) => {
  expect(runStatusTone(run)).toBe(tone);
});

test("shortens a run's text beyond 280 characters", () => {
  expect(runText(`${"a".repeat(279)}\n b`)).toBe(`${"a".repeat(279)}…`);
  expect(runText(" a\n\nb ")).toBe("a b");
});

test.each<[Schedule, string]>([
  [{ type: "daily", time: "09:00", weekdays: [1, 2, 3, 4, 5] }, "Weekdays at 9:00 AM"],
  [{ type: "daily", time: "09:00", weekdays: [6, 0] }, "Sat, Sun at 9:00 AM"],
  [{ type: "interval", everyMinutes: 120, anchorAt: 0 }, "Every 2 hours"],
  [{ type: "interval", everyMinutes: 90, anchorAt: 0 }, "Every 90 min"],
])("labels %o", (schedule, label) => {
  expect(scheduleLabel(schedule)).toBe(label);
});

test("lists weekdays as the language does", async () => {
  onTestFinished(() => setLanguage("en"));
  await setLanguage("ja");
  expect(scheduleLabel({ type: "daily", time: "09:00", weekdays: [1, 3] })).toBe("月、水 9:00");
});

test("a check-in is recognized by its shortened title, and by its prompt if another responsibility begins alike", () => {
  const responsibility = "Keep every open invoice moving until it has been paid, and remind me";
  expect(checkInTitle(responsibility)).toBe("Check-in: Keep every open invoice moving until it has been paid, an…");
  const routine = { name: checkInTitle(responsibility), prompt: checkInPrompt(responsibility) };
  expect(isCheckInFor(routine, ` ${responsibility}`)).toBe(true);
  expect(isCheckInFor(routine, `${responsibility.slice(0, -2)}Ada`)).toBe(false);
});
