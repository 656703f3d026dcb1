import { expect, test } from "vitest";
import { uniqueName } from "./unique-name";

test.each([
  { name: " Scout ", taken: ["scout", "scout 2"], chosen: "Scout 3" },
  { name: "n".repeat(120), taken: ["n".repeat(100)], chosen: `${"n".repeat(98)} 2` },
  { name: `${"n".repeat(97)} nn`, taken: [`${"n".repeat(97)} nn`], chosen: `${"n".repeat(97)} 2` },
])("$name becomes $chosen", ({ name, taken, chosen }) => {
  expect(uniqueName(name, new Set(taken))).toBe(chosen);
});

test("repeated calls return distinct names", () => {
  const taken = new Set<string>();
  expect([1, 2, 3].map(() => uniqueName("Ann", taken))).toEqual(["Ann", "Ann 2", "Ann 3"]);
});
