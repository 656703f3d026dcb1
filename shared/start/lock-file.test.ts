import { once } from "node:events";
import { mkdtempSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { type AddressInfo, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { findHolder, type Lock, type LockHolder, takeLock } from "./lock-file";

let folder: string;
let file: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "orvane-lock-"));
  file = join(folder, "lock");
});
afterEach(() => rmSync(folder, { recursive: true }));

/** The locks in this test have the pid of another live process, since a process never waits for itself. */
function asOtherProcess(changes: object = {}): LockHolder {
  const held = { ...JSON.parse(readFileSync(file, "utf8")), pid: process.ppid, ...changes };
  writeFileSync(file, JSON.stringify(held));
  return held;
}

async function takeFreeLock(): Promise<Lock> {
  const lock = await takeLock(file);
  if ("takenBy" in lock) throw new Error("The lock was not taken over");
  return lock;
}

test("a lock is held until its holder releases it", async () => {
  const first = await takeFreeLock();
  first.publishAddress("http://127.0.0.1:1", { port: 1 });
  const held = asOtherProcess();
  expect(await takeLock(file)).toEqual({ takenBy: held });
  expect(await findHolder(file)).toEqual(held);

  first.release();
  (await takeFreeLock()).release();
  expect(readdirSync(folder)).toEqual([]);
});

test("a program that listens where a crashed holder did does not get its lock", async () => {
  // This program receives a challenge but does not know the secret, so it can only send the challenge back.
  const stranger = createServer((socket) => socket.on("data", (challenge) => socket.end(challenge))).listen(0);
  await once(stranger, "listening");
  const { port } = stranger.address() as AddressInfo;
  const crashed = await takeFreeLock();
  crashed.publishAddress(`http://127.0.0.1:${port}`, { credential: "secret" });
  asOtherProcess({ proof: { port, secret: "a".repeat(64) } });
  expect(await findHolder(file)).toBeUndefined();
  (await takeFreeLock()).release();
  stranger.close();
});

test("another user's process never holds the lock", async () => {
  const holder = await takeFreeLock();
  asOtherProcess();
  const kill = vi.spyOn(process, "kill").mockImplementation(() => {
    throw Object.assign(new Error("not permitted"), { code: "EPERM" });
  });
  (await takeFreeLock()).release();
  kill.mockRestore();
  holder.release();
});

test.each(["", "{", '{"pid": 1}'])("an invalid lock file (%j) is taken over", async (text) => {
  writeFileSync(file, text);
  utimesSync(file, 1, 1);
  expect(await takeLock(file)).toHaveProperty("release");
});

test("a process that finds a half-written lock file waits for its holder's details", async () => {
  const first = await takeFreeLock();
  first.publishAddress("http://127.0.0.1:1");
  const held = asOtherProcess();
  writeFileSync(file, "");
  const second = takeLock(file);
  setTimeout(() => writeFileSync(file, JSON.stringify(held)), 100);
  expect(await second).toEqual({ takenBy: held });
  first.release();
});
