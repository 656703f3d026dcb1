import { expect, test } from "vitest";
import { DISK_LOW_BYTES, freeSpaceText, normalizeDiskUsage } from "./disk-space";

test("shows free space in gigabytes, with a decimal below ten", () => {
  const freeText = (gigabytes: number) => freeSpaceText({ total: 1e15, free: gigabytes * 1024 ** 3 });
  expect([freeText(9.96), freeText(10.4), freeText(2)]).toEqual(["10.0", "10", "2.0"]);
});

test("accepts disk usage only with a total, and limits free space to it", () => {
  expect(normalizeDiskUsage({ total: 5, free: DISK_LOW_BYTES })).toEqual({ total: 5, free: 5 });
  expect([normalizeDiskUsage({ total: 0, free: 0 }), normalizeDiskUsage(null)]).toEqual([undefined, undefined]);
});
