import { expect, test } from "vitest";
import type { Schedule } from "@/lib/records/routine";
import { liveZoravarUrl } from "./open-remote-desktop";
import { describeScheduleShort, nextRunText } from "./schedule-text";
import { screenshotDataUrl } from "./use-desktop-preview";

const anchorAt = new Date(new Date().getFullYear(), 2, 4, 9).getTime();

test.each<[Schedule, string]>([
  [{ type: "daily", weekdays: [1, 2, 3, 4, 5], time: "09:30" }, "Weekdays · 9:30 AM"],
  [{ type: "daily", weekdays: [0, 6], time: "18:05" }, "Sun, Sat · 6:05 PM"],
  [{ type: "daily", weekdays: [0, 1, 2, 3, 4, 5, 6], time: "00:00" }, "Every day · 12:00 AM"],
  [{ type: "interval", everyMinutes: 120, anchorAt }, "Every 2 hr · starting Mar 4, 9:00 AM"],
  [{ type: "interval", everyMinutes: 90, anchorAt }, "Every 90 min · starting Mar 4, 9:00 AM"],
  [{ type: "once", at: anchorAt }, "Mar 4, 9:00 AM"],
])("the schedule %j", (schedule, text) => {
  expect(describeScheduleShort({ schedule }).replace(/\s/g, " ")).toBe(text);
});

test("the next run", () => {
  expect(nextRunText(null)).toBe("Paused");
  expect(nextRunText(Date.now())).toMatch(/^Today, /);
  expect(nextRunText(anchorAt).replace(/\s/g, " ")).toBe("Mar 4, 9:00 AM");
});

test.each([
  [{ png: "QUJD", format: "png" }, "data:image/png;base64,QUJD"],
  [{ png: "QUJD\n", format: "png" }, undefined],
  [{ png: "QUJD", format: "gif" }, undefined],
  [{ png: "", format: "png" }, undefined],
])("the screenshot %j", (answer, url) => {
  expect(screenshotDataUrl(answer)).toBe(url);
});

test("the link to a live desktop", () => {
  expect(liveZoravarUrl("/vps-viewer/a", "http://app.localhost")).toBe("http://app.localhost/vps-viewer/a");
  expect(liveZoravarUrl("https://desk.example/", "http://app.localhost")).toBe("https://desk.example/");
  for (const link of ["", undefined]) expect(() => liveZoravarUrl(link, "")).toThrow("did not return a live desktop");
});
