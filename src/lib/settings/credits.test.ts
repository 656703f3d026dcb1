import { expect, onTestFinished, test } from "vitest";
import { setLanguage } from "@/lib/language/translate";
import { formatCostUsd } from "@/lib/usage/usage";
import { dollarsToCredits, formatUsd } from "./credits";

test.each([
  [0.994, 99],
  [123.456, 12_346],
  [200, 20_000],
  [-0.001, 0],
  [Number.NaN, 0],
])("%s dollars are %i credits", (amount, credits) => {
  expect(Object.is(dollarsToCredits(amount), credits)).toBe(true);
});

test("formats dollars with two decimals, and an unknown amount as zero", () => {
  expect([formatUsd(1234.5), formatUsd(Number.NaN)]).toEqual(["$1,234.50", "$0.00"]);
});

test("writes amounts as the language does", async () => {
  await setLanguage("de");
  onTestFinished(() => setLanguage("en"));
  expect([formatUsd(1234.5), formatCostUsd(0.0001)].map((text) => text.replace(/\s/g, " "))).toEqual([
    "1.234,50 $",
    "<0,001 $",
  ]);
});
