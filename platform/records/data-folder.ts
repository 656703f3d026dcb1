import { mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { join } from "node:path";
import { z } from "zod";

const userSchema = z.object({ pid: z.number(), pageAddress: z.string() });

/** Who uses a data folder, as its lock file tells a second start. The address is empty while that one is starting. */
export type FolderUser = z.infer<typeof userSchema>;

const START_LASTS_MS = 30_000;

/**
 * Takes a data folder for this process, or answers who has it. Two starts at once cannot both get it: the lock file is
 * made in one step, and one that a dead process left behind is first moved aside by whoever finds it.
 */
export async function takeDataFolder(folder: string): Promise<{ release: () => void } | { takenBy: FolderUser }> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const lock = lockFile(folder);
  for (;;) {
    try {
      writeFileSync(lock, JSON.stringify({ pid: process.pid, pageAddress: "" }), { flag: "wx", mode: 0o600 });
      return { release: () => rmSync(lock, { force: true }) };
    } catch (problem) {
      if ((problem as NodeJS.ErrnoException).code !== "EEXIST") throw problem;
    }
    const user = readUser(lock);
    if (user && (await isAtWork(user, lock))) return { takenBy: user };
    moveAside(lock, user);
  }
}

/** Tells later starts where this one can be found. */
export function announce(folder: string, pageAddress: string): void {
  const lock = lockFile(folder);
  writeFileSync(`${lock}.new`, JSON.stringify({ pid: process.pid, pageAddress }), { mode: 0o600 });
  renameSync(`${lock}.new`, lock);
}

function lockFile(folder: string): string {
  return join(folder, "in-use.json");
}

function readUser(lock: string): FolderUser | undefined {
  try {
    return userSchema.parse(JSON.parse(readFileSync(lock, "utf8")));
  } catch {
    return undefined;
  }
}

/** The number of a dead process may have gone to another program by now, so its address must answer too. */
async function isAtWork(user: FolderUser, lock: string): Promise<boolean> {
  if (user.pid === process.pid || !isRunning(user.pid)) return false;
  if (user.pageAddress) return accepts(user.pageAddress);
  const since = statSync(lock, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return Date.now() - since < START_LASTS_MS;
}

function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (problem) {
    return (problem as NodeJS.ErrnoException).code === "EPERM";
  }
}

function accepts(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect({ port: Number(new URL(address).port), host: "127.0.0.1", timeout: 2000 });
    const answer = (isOpen: boolean) => {
      socket.destroy();
      resolve(isOpen);
    };
    socket.once("connect", () => answer(true));
    socket.once("timeout", () => answer(true));
    socket.once("error", () => answer(false));
  });
}

function moveAside(lock: string, left: FolderUser | undefined): void {
  const aside = `${lock}.${process.pid}`;
  try {
    renameSync(lock, aside);
    // Between reading and moving, another start may have taken the folder: it gets its lock back.
    if (left && readUser(aside)?.pid !== left.pid) renameSync(aside, lock);
    else rmSync(aside, { force: true });
  } catch {
    // somebody else moved it aside first
  }
}
