import { expect, test } from "vitest";
import { dayLabel } from "./clock-time";
import { formatAgo, recencyBucket, shortDateOrTime, shortDateTime, shortTimeLabel } from "./recency";

const now = new Date(2026, 4, 13, 0, 30).getTime();
const timestamp = (day: number, hour = 12) => new Date(2026, 4, day, hour).getTime();

test.each([
  { time: timestamp(13, 0), bucket: "today", label: "12:00 AM" },
  { time: timestamp(12, 23), bucket: "week", label: "Tue" },
  { time: timestamp(7), bucket: "week", label: "Thu" },
  { time: timestamp(6, 23), bucket: "week", label: "May 6" },
  { time: timestamp(5), bucket: "earlier", label: "May 5" },
])("$label is $bucket", ({ time, bucket, label }) => {
  expect(recencyBucket(time, now)).toBe(bucket);
  expect(shortTimeLabel(time, now, "en").replace(/\s/g, " ")).toBe(label);
});

test("a time of 0 counts as earlier", () => {
  expect(recencyBucket(0, 1000)).toBe("earlier");
});

test.each([
  { seconds: -60, text: "just now" },
  { seconds: 45, text: "1 min ago" },
  { seconds: 59.5 * 60, text: "1 hr ago" },
  { seconds: 23.5 * 3600, text: "yesterday" },
  { seconds: 36 * 3600, text: "2 days ago" },
  { seconds: 6.5 * 86_400, text: "May 6" },
])("an age of $seconds seconds reads $text", ({ seconds, text }) => {
  expect(formatAgo(now - seconds * 1000, now)).toBe(text);
});

test("a short date shows the time only for today", () => {
  expect([timestamp(13, 0), timestamp(12, 23)].map((time) => shortDateOrTime(time, now))).toEqual([
    "12:00 AM",
    "May 12",
  ]);
});

test("a date and time has its year only in another year", () => {
  const texts = [timestamp(5, 9), new Date(2027, 2, 4, 9).getTime()].map((time) => shortDateTime(time, now));
  expect(texts.map((text) => text.replace(/\s/g, " "))).toEqual(["May 5, 9:00 AM", "Mar 4, 2027, 9:00 AM"]);
});

test.each([
  { date: new Date(2026, 11, 31, 9), label: "Thu", agoLabel: "yesterday", day: "Yesterday" },
  { date: new Date(2026, 11, 8, 9), label: "Dec 8", agoLabel: "Dec 8", day: "Tue, Dec 8" },
  { date: new Date(2026, 0, 8, 9), label: "Jan 8, 2026", agoLabel: "Jan 8, 2026", day: "Thu, Jan 8, 2026" },
])("on January 1, '$day' contains the year only if the date is almost a year old", ({ date, label, agoLabel, day }) => {
  const [time, newYear] = [date.getTime(), new Date(2027, 0, 1, 9).getTime()];
  expect(shortTimeLabel(time, newYear, "en")).toBe(label);
  expect(formatAgo(time, newYear)).toBe(agoLabel);
  expect(dayLabel(time, newYear)).toBe(day);
});
