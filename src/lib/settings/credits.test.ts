import { expect, test } from "vitest";
import { compactCount, dollarsToCredits, formatUsd } from "./credits";

test.each([
  [0.994, 99, "99"],
  [123.456, 12_346, "12.3k"],
  [200, 20_000, "20k"],
  [-0.001, 0, "0"],
  [Number.NaN, 0, "0"],
])("%s dollars are %i credits, formatted as %s", (amount, credits, text) => {
  expect(Object.is(dollarsToCredits(amount), credits)).toBe(true);
  expect(compactCount(dollarsToCredits(amount))).toBe(text);
});

test("formats dollars with two decimals, and an unknown amount as zero", () => {
  expect([formatUsd(1234.5), formatUsd(Number.NaN)]).toEqual(["$1,234.50", "$0.00"]);
});
