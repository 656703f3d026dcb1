import { mkdtempSync, readFileSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { acquireInstance, type Instance } from "./instance";

let folder: string;
let running: Instance;

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), "orvane-instance-"));
  const first = await acquireInstance(folder, []);
  if (!first) throw new Error("Another instance runs in a new folder");
  running = first;
  appearAsOtherProcess();
});
afterEach(() => {
  running.release();
  rmSync(folder, { recursive: true });
});

/** Makes the lock look like another process's, because a lock with this process's id counts as stale. */
function appearAsOtherProcess(): void {
  const file = join(folder, "window-in-use.json");
  writeFileSync(file, JSON.stringify({ ...JSON.parse(readFileSync(file, "utf8")), pid: process.ppid }));
}

test("a later launch hands over its command line, however long, and ends", async () => {
  const receive = vi.fn();
  running.onCommandLine(receive);
  const link = `orvanebot://thread/${"x".repeat(300_000)}`;
  expect(await acquireInstance(folder, [link])).toBeUndefined();
  expect(receive).toHaveBeenCalledExactlyOnceWith([link]);
});

test("a launch while the app quits waits for the release, and then becomes the running instance", async () => {
  const receive = vi.fn();
  running.onCommandLine(receive);
  running.stopReceiving();
  appearAsOtherProcess();
  const aMinuteAgo = Date.now() / 1000 - 60; // The lock stays valid, because stopping the bots' programs can take long.
  utimesSync(join(folder, "window-in-use.json"), aMinuteAgo, aMinuteAgo);
  const looks = vi.spyOn(process, "kill");
  const next = acquireInstance(folder, ["orvanebot://thread/1"]);
  await vi.waitFor(() => expect(looks.mock.calls.length).toBeGreaterThan(2));
  running.release();
  const instance = await next;
  expect(instance).toBeDefined();
  expect(receive).not.toHaveBeenCalled();
  instance?.release();
});
