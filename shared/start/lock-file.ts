import { mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { dirname } from "node:path";
import { z } from "zod";
import { writeFileAtomically } from "../files/atomic-write";

const holderSchema = z.object({
  pid: z.number(),
  /** The URL or local socket where the holder listens; empty while it starts or shuts down. */
  address: z.string(),
  /** Extra data for later processes that find the lock taken. */
  about: z.unknown(),
});

/** The content of a lock file. */
export type LockHolder = z.infer<typeof holderSchema>;

export interface Lock {
  /** Writes the holder's address into the lock file, for later processes to find. */
  announce(address: string, about?: unknown): void;
  /** Call this before a shutdown that takes time: later processes then wait for the release. */
  withdraw(): void;
  release(): void;
}

/**
 * How long the process that holds the lock may take to start or to shut down. Generous, because two processes on one data
 * folder destroy data. It matters only if a crashed process's id is in use again.
 */
const NO_ADDRESS_TIMEOUT_MS = 10 * 60_000;
const WRITE_TIMEOUT_MS = 1000;
const POLL_INTERVAL_MS = 50;

/**
 * Takes the lock for this process, or returns its holder once that has announced an address. Two processes cannot both
 * get it: the file is created exclusively, and a stale file is first moved aside with an atomic rename.
 */
export async function takeLock(file: string): Promise<Lock | { readonly takenBy: LockHolder }> {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  for (;;) {
    try {
      writeFileSync(file, holderText(""), { flag: "wx", mode: 0o600 });
      return lockAt(file);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
    }
    const holder = readHolder(file);
    // A new lock file is empty for a moment, so an unreadable one is stale only if it is old.
    if (!(holder ? await isHolderAlive(holder, file) : isYoungerThan(WRITE_TIMEOUT_MS, file))) moveAside(file, holder);
    else if (holder?.address) return { takenBy: holder };
    else await new Promise((resolve) => setTimeout(resolve, POLL_INTERVAL_MS));
  }
}

/** The lock's holder, if that process is alive. */
export async function findHolder(file: string): Promise<LockHolder | undefined> {
  const holder = readHolder(file);
  return holder && (await isHolderAlive(holder, file)) ? holder : undefined;
}

function lockAt(file: string): Lock {
  return {
    announce(address, about) {
      writeFileAtomically(file, holderText(address, about), { flush: false });
    },
    withdraw() {
      try {
        writeFileAtomically(file, holderText(""), { flush: false });
      } catch {
        // The process must shut down even if the disk is full.
      }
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

/** A dead holder's pid may have been reused, so its address must also accept connections. */
async function isHolderAlive(holder: LockHolder, file: string): Promise<boolean> {
  if (holder.pid === process.pid || !isRunning(holder.pid)) return false;
  if (holder.address) return accepts(holder.address);
  return isYoungerThan(NO_ADDRESS_TIMEOUT_MS, file);
}

function isYoungerThan(milliseconds: number, file: string): boolean {
  const since = statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return Date.now() - since < milliseconds;
}

function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === "EPERM";
  }
}

function accepts(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const isWeb = /^https?:/.test(address);
    const place = isWeb ? { port: Number(new URL(address).port), host: "127.0.0.1" } : { path: address };
    const socket = connect({ ...place, timeout: 2000 });
    const settle = (isOpen: boolean) => {
      socket.destroy();
      resolve(isOpen);
    };
    socket.once("connect", () => settle(true));
    socket.once("timeout", () => settle(true));
    socket.once("error", () => settle(false));
  });
}

function moveAside(file: string, left: LockHolder | undefined): void {
  const aside = `${file}.${process.pid}`;
  try {
    renameSync(file, aside);
    // Another process may have taken the lock between the read and the rename; if so, restore its file.
    if (readHolder(aside)?.pid !== left?.pid) renameSync(aside, file);
    else rmSync(aside, { force: true });
  } catch {
    // Another process moved the file aside first.
  }
}
