import { randomBytes } from "node:crypto";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { deriveIdePairingKeys } from "@shared/code-remote/sealed-file";
import { expect, onTestFinished, test, vi } from "vitest";
import { Media } from "./media";
import { SealedFolder } from "./sealed-folder";

test("earlier versions of a picture are deleted after an hour, but not the one that still shows", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  const root = mkdtempSync(join(tmpdir(), "phone-media-"));
  onTestFinished(() => {
    vi.useRealTimers();
    rmSync(root, { recursive: true });
  });
  const folder = new SealedFolder(root, await deriveIdePairingKeys(randomBytes(32).toString("base64url")));
  const media = new Media(folder);
  const publishVersion = (version: string) =>
    media.publishOnce(version, async () => ({ bytes: Buffer.from(version), name: "chart.png", mime: "image/png" }));

  await publishVersion("first version");
  const { id } = await publishVersion("second version");
  vi.advanceTimersByTime(50 * 60_000);
  await publishVersion("second version");
  vi.advanceTimersByTime(20 * 60_000);
  await media.removeOld();
  expect(await folder.list("media")).toEqual([`${id}.0.json`, `${id}.json`]);
});
