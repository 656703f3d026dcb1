import { expect, test } from "vitest";
import { recencyBucket, shortTimeLabel } from "./recency";

const now = new Date(2026, 4, 13, 0, 30).getTime();
const at = (day: number, hour = 12) => new Date(2026, 4, day, hour).getTime();

test.each([
  { time: at(13, 0), bucket: "today", label: "12:00 AM" },
  { time: at(12, 23), bucket: "week", label: "Tue" },
  { time: at(7), bucket: "week", label: "Thu" },
  { time: at(6, 23), bucket: "week", label: "May 6" },
  { time: at(5), bucket: "earlier", label: "May 5" },
])("$label is $bucket", ({ time, bucket, label }) => {
  expect(recencyBucket(time, now)).toBe(bucket);
  expect(shortTimeLabel(time, now, "en").replace(/\s/g, " ")).toBe(label);
});

test("a time of 0 counts as earlier", () => {
  expect(recencyBucket(0, 1000)).toBe("earlier");
});
