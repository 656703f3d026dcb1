import { mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { takeLock } from "./lock-file";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "orvane-lock-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

test("a lock is held while its holder accepts connections, and can be taken over afterwards", async () => {
  const file = join(folder, "lock");
  const address = join(folder, "socket");
  const holder = createServer().listen(address);
  await new Promise((resolve) => holder.once("listening", resolve));
  // Use the pid of another live process: a live pid alone must not hold the lock.
  const held = { pid: process.ppid, address, about: { port: 1 } };
  writeFileSync(file, JSON.stringify(held));
  expect(await takeLock(file)).toEqual({ takenBy: held });

  await new Promise((resolve) => holder.close(resolve));
  const lock = await takeLock(file);
  if ("takenBy" in lock) throw new Error("The lock was not taken over");
  lock.release();
  expect(readdirSync(folder)).toEqual([]);
});

test.each(["", "{", '{"pid": 1}'])("an invalid lock file (%j) is taken over", async (text) => {
  const file = join(folder, "lock");
  writeFileSync(file, text);
  utimesSync(file, 1, 1);
  expect(await takeLock(file)).toHaveProperty("release");
});

test("a process that finds a half-written lock file waits for its holder's details", async () => {
  const file = join(folder, "lock");
  const address = join(folder, "socket");
  const holder = createServer().listen(address);
  writeFileSync(file, "");
  const second = takeLock(file);
  const held = { pid: process.ppid, address, about: null };
  writeFileSync(file, JSON.stringify(held));
  expect(await second).toEqual({ takenBy: held });
  holder.close();
});
