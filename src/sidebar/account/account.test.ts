import { expect, test } from "vitest";
import { compactCount, dollarsToCredits, formatUsd } from "@/lib/settings/credits";
import { DISK_LOW_BYTES, freeSpaceText, readDiskUsage } from "../footer/disk-space";
import { updateLabel } from "./update-phase";

test.each([
  [0.994, 99, "99"],
  [123.456, 12_346, "12.3k"],
  [200, 20_000, "20k"],
  [-0.001, 0, "0"],
  [Number.NaN, 0, "0"],
])("%s dollars are %i credits, written %s", (amount, credits, text) => {
  expect(Object.is(dollarsToCredits(amount), credits)).toBe(true);
  expect(compactCount(dollarsToCredits(amount))).toBe(text);
});

test("money and space are written as people read them", () => {
  expect([formatUsd(1234.5), formatUsd(Number.NaN)]).toEqual(["$1,234.50", "$0.00"]);
  const free = (gigabytes: number) => freeSpaceText({ total: 1e15, free: gigabytes * 1024 ** 3 });
  expect([free(9.96), free(10.4), free(2)]).toEqual(["10.0", "10", "2.0"]);
  expect(readDiskUsage({ total: 5, free: DISK_LOW_BYTES })).toEqual({ total: 5, free: 5 });
  expect([readDiskUsage({ total: 0, free: 0 }), readDiskUsage(null)]).toEqual([undefined, undefined]);
});

test("an update is told without a gap where its version would stand", () => {
  expect(updateLabel("downloading", { percent: 37.6 })).toBe("Downloading… 38%");
  expect(updateLabel("available", { version: "2.0" })).toBe("Version 2.0 available — download");
  expect(updateLabel("available", {})).toBe("Version available — download");
  expect(updateLabel("error", { message: " " })).toBe("Update failed — try again");
});
