import { mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { dirname } from "node:path";
import { z } from "zod";

const holderSchema = z.object({
  pid: z.number(),
  /** Where the holder answers, a web address or a local socket; empty while it is starting. */
  address: z.string(),
  /** What else a later start has to know. */
  about: z.unknown(),
});

/** Who has a lock, as its file tells later starts. */
export type LockHolder = z.infer<typeof holderSchema>;

export interface Lock {
  /** Tells later starts where this one can be reached. */
  announce(address: string, about?: unknown): void;
  release(): void;
}

const START_LASTS_MS = 30_000;
const WRITING_LASTS_MS = 1000;
const LOOK_AGAIN_MS = 50;

/**
 * Takes a lock for this process, or answers who has it, once that one can be reached. Two starts at once cannot both
 * get it: only one of them can make the file, and one that a dead process left behind is first moved aside by whoever
 * finds it.
 */
export async function takeLock(file: string): Promise<Lock | { readonly takenBy: LockHolder }> {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  for (;;) {
    try {
      writeFileSync(file, holderText(""), { flag: "wx", mode: 0o600 });
      return lockAt(file);
    } catch (problem) {
      if ((problem as NodeJS.ErrnoException).code !== "EEXIST") throw problem;
    }
    const holder = readHolder(file);
    // A file is there a moment before it says anything.
    if (!(holder ? await isAtWork(holder, file) : isYoungerThan(WRITING_LASTS_MS, file))) moveAside(file, holder);
    else if (holder?.address) return { takenBy: holder };
    else await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN_MS));
  }
}

function lockAt(file: string): Lock {
  return {
    announce(address, about) {
      writeFileSync(`${file}.new`, holderText(address, about), { mode: 0o600 });
      renameSync(`${file}.new`, file);
    },
    release: () => rmSync(file, { force: true }),
  };
}

function holderText(address: string, about: unknown = null): string {
  return JSON.stringify({ pid: process.pid, address, about });
}

function readHolder(file: string): LockHolder | undefined {
  try {
    return holderSchema.parse(JSON.parse(readFileSync(file, "utf8")));
  } catch {
    return undefined;
  }
}

/** The number of a dead process may have gone to another program by now, so its address must answer too. */
async function isAtWork(holder: LockHolder, file: string): Promise<boolean> {
  if (holder.pid === process.pid || !isRunning(holder.pid)) return false;
  if (holder.address) return accepts(holder.address);
  return isYoungerThan(START_LASTS_MS, file);
}

function isYoungerThan(milliseconds: number, file: string): boolean {
  const since = statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return Date.now() - since < milliseconds;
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
    const isWeb = /^https?:/.test(address);
    const place = isWeb ? { port: Number(new URL(address).port), host: "127.0.0.1" } : { path: address };
    const socket = connect({ ...place, timeout: 2000 });
    const answer = (isOpen: boolean) => {
      socket.destroy();
      resolve(isOpen);
    };
    socket.once("connect", () => answer(true));
    socket.once("timeout", () => answer(true));
    socket.once("error", () => answer(false));
  });
}

function moveAside(file: string, left: LockHolder | undefined): void {
  const aside = `${file}.${process.pid}`;
  try {
    renameSync(file, aside);
    // Between reading and moving, another start may have taken the lock: it gets it back.
    if (readHolder(aside)?.pid !== left?.pid) renameSync(aside, file);
    else rmSync(aside, { force: true });
  } catch {
    // somebody else moved it aside first
  }
}
