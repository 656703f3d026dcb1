import { expect, test } from "vitest";
import { summedBadge } from "./window-handlers";

test("the badge shows the sum of both counts, and an invalid count is zero", () => {
  const labels: string[] = [];
  const setBadge = summedBadge({ setBadge: async (label) => void labels.push(label) }, undefined);
  setBadge("orvane", 2);
  setBadge("code", 3);
  setBadge("orvane", 0);
  setBadge("code", "many");
  expect(labels).toEqual(["2", "5", "3", ""]);
});
