import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { SnapshotCache } from "./snapshot-cache";

test("a board's picture is used until one of the board's images is replaced", async () => {
  const design = mkdtempSync(join(tmpdir(), "orvane-snapshots-"));
  onTestFinished(() => rmSync(design, { recursive: true }));
  const image = join(design, "design", "assets", "photo (1).png");
  mkdirSync(join(image, ".."), { recursive: true });
  writeFileSync(image, "red");
  const cache = new SnapshotCache(join(design, "cache"));
  const [plain, withImage] = ["ab".repeat(32), `${"cd".repeat(32)} assets/photo%20%281%29.png`];
  for (const key of [plain, withImage]) await cache.write(design, key, Buffer.from("picture"));
  const cachedKeys = async () => Object.keys(await cache.read(design, [plain, withImage]));
  expect(await cachedKeys()).toEqual([plain, withImage]);
  utimesSync(image, new Date(), new Date(0));
  expect(await cachedKeys()).toEqual([plain]);
});
