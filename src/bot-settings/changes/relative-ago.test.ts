import { expect, test } from "vitest";
import { relativeAgo } from "./relative-ago";

test.each([
  ["2030-01-10T12:05:00Z", "just now"],
  ["2030-01-10T11:55:00Z", "5m ago"],
  ["2030-01-10T11:00:20Z", "1h ago"],
  ["2030-01-08T13:00:00Z", "47h ago"],
  ["2030-01-08T12:20:00Z", "2d ago"],
  ["soon", ""],
])("%s reads %j", (time, text) => {
  expect(relativeAgo(time, Date.parse("2030-01-10T12:00:00Z"))).toBe(text);
});
