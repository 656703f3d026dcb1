import { expect, test } from "vitest";
import { compactCount, dollarsToCredits, formatUsd } from "@/lib/settings/credits";
import { DISK_LOW_BYTES, freeSpaceText, normalizeDiskUsage } from "../footer/disk-space";
import { updatePhaseLabel } from "./update-phase";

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

test("formats dollars and disk space, and validates disk usage", () => {
  expect([formatUsd(1234.5), formatUsd(Number.NaN)]).toEqual(["$1,234.50", "$0.00"]);
  const free = (gigabytes: number) => freeSpaceText({ total: 1e15, free: gigabytes * 1024 ** 3 });
  expect([free(9.96), free(10.4), free(2)]).toEqual(["10.0", "10", "2.0"]);
  expect(normalizeDiskUsage({ total: 5, free: DISK_LOW_BYTES })).toEqual({ total: 5, free: 5 });
  expect([normalizeDiskUsage({ total: 0, free: 0 }), normalizeDiskUsage(null)]).toEqual([undefined, undefined]);
});

test("update labels name the next step, with no double space when the version is unknown", () => {
  expect(updatePhaseLabel("downloading", { percent: 37.6 })).toBe("Downloading… 38%");
  expect(updatePhaseLabel("available", { version: "2.0" })).toBe("Version 2.0 available — download");
  expect(updatePhaseLabel("available", {})).toBe("Version available — download");
  expect(updatePhaseLabel("downloaded", { version: "2.0", installMode: "handoff" })).toBe(
    "Version 2.0 ready — install",
  );
  expect(updatePhaseLabel("error", { message: " " })).toBe("Update failed — try again");
});
