import { expect, test } from "vitest";
import { modelEfforts, setModelEffort } from "./model-efforts";
import { tokenCountLabel } from "./token-count";

test.each([
  [Number.NaN, undefined],
  [0.9, undefined],
  [1.9, "1 token"],
  [999.9, "999 tokens"],
  [1000, "1k"],
  [1234, "1.2k"],
  [999_940, "999.9k"],
  [999_950, "1M"],
  [12_340_000, "12.3M"],
])("%s tokens are labelled %s", (tokens, label) => {
  expect(tokenCountLabel(tokens)).toBe(label);
});

test("setting or clearing an effort leaves other settings unchanged", () => {
  const settings = { a: { temperature: 1 }, b: { reasoningEffort: "low" }, c: "odd" };
  const changed = setModelEffort(setModelEffort(settings, "a", "high"), "b", null);
  expect(changed).toEqual({ a: { temperature: 1, reasoningEffort: "high" }, c: "odd" });
  expect(modelEfforts(changed)).toEqual({ a: "high" });
  expect(modelEfforts(undefined)).toEqual({});
});
