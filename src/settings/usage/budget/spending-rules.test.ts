import { expect, test } from "vitest";
import { parseBudget, parseCurrency, parsePrices, priceRowsOf } from "./spending-rules";

test.each([
  ["", "80", { monthlyUsd: 0, warnAtPercent: 80 }],
  [" 12.5 ", "100", { monthlyUsd: 12.5, warnAtPercent: 100 }],
  ["12,5", "80", { monthlyUsd: 12.5, warnAtPercent: 80 }],
  ["１２．５", "８０", { monthlyUsd: 12.5, warnAtPercent: 80 }], // as typed in Japanese
  ["١٢٫٥", "٨٠", { monthlyUsd: 12.5, warnAtPercent: 80 }], // as typed in Arabic
  ["1,000", "80", undefined], // ambiguous: a thousand, or one with three decimals
  ["1.000", "80", undefined], // ambiguous: a thousand in German, one in English
  ["-5", "80", undefined],
  ["abc", "80", undefined],
  ["Infinity", "80", undefined],
  ["5", "", undefined],
  ["5", "101", undefined],
  ["5", "50.5", undefined],
])("a limit of %j that warns at %j is read as %j", (monthly, warnAt, budget) => {
  expect(parseBudget(monthly, warnAt)).toEqual(budget);
});

test("prices survive the way to the server and back, under any name", () => {
  const rows = [
    { key: "__proto__", input: "3", output: "", cached: "0" },
    { key: " default ", input: "1", output: "0,075", cached: " " },
    { key: " ", input: "x", output: "", cached: "" },
  ];
  const parsed = JSON.parse(JSON.stringify(parsePrices(rows)));
  expect(priceRowsOf(parsed.prices)).toEqual([
    { key: "__proto__", input: "3", output: "0", cached: "0" },
    { key: "default", input: "1", output: "0.075", cached: "" },
  ]);
  expect(priceRowsOf({})).toEqual([{ key: "default", input: "", output: "", cached: "" }]);
});

test.each(["-1", "x"])("a price of %j is refused with its model", (cached) => {
  const rows = [{ key: " opus ", input: "1", output: "1", cached }];
  expect(parsePrices(rows)).toEqual({ invalidModel: "opus" });
});

test.each([
  [" usd", "USD"],
  ["us", undefined],
  ["u1d", undefined],
])("the currency %j is read as %j", (text, currency) => {
  expect(parseCurrency(text)).toBe(currency);
});
