import { mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { connect } from "node:net";
import { dirname } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { z } from "zod";
import { writeFileAtomically } from "../files/atomic-write";
import { offerProof, type ProcessProof, processProof, testProof } from "./process-proof";

const holderSchema = z.object({
  pid: z.number(),
  /** The URL or local socket where the holder listens; empty while it starts or shuts down. */
  address: z.string(),
  /** Additional data for processes that find the lock taken. */
  about: z.unknown(),
  /** The data with which the holder can prove that it wrote this file. */
  proof: processProof.optional(),
});

/** The content of a lock file. */
export type LockHolder = z.infer<typeof holderSchema>;

export interface Lock {
  /** Writes the holder's address into the lock file, for later processes to find. */
  publishAddress(address: string, about?: unknown): void;
  /** Call this before a shutdown that takes time: later processes then wait for the release. */
  withdraw(): void;
  release(): void;
}

/**
 * How long the process that holds the lock may take to start or to shut down. The limit is generous, because two
 * processes that write to one data folder destroy data. It only matters if a crashed process's id has been reused.
 */
const NO_ADDRESS_TIMEOUT_MS = 10 * 60_000;
const WRITE_TIMEOUT_MS = 1000;
/** The time that a holder may take to answer a challenge while it accepts connections but is busy, in milliseconds. */
const SILENCE_TIMEOUT_MS = 30_000;
const POLL_INTERVAL_MS = 50;

/**
 * Takes the lock for this process. If another process has it, waits until that process has announced its address, and
 * returns the content of its lock file. Two processes can never both get the lock: the file is created exclusively, and
 * a stale file is first moved aside with an atomic rename.
 *
 * It is safe to send secrets to the returned address, because the process there has proved that it wrote the file.
 * Without this proof, another user's program could listen at the address after a crash.
 */
export async function takeLock(file: string): Promise<Lock | { readonly takenBy: LockHolder }> {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  const offer = await offerProof();
  let silentSince: number | undefined;
  for (;;) {
    try {
      writeFileSync(file, formatHolder(offer.proof, ""), { flag: "wx", mode: 0o600 });
      return createLock(file, offer);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EEXIST") {
        offer.withdraw();
        throw error;
      }
    }
    const holder = readHolder(file);
    const state = holder ? await holderState(holder, file) : undefined;
    if (state !== "silent") silentSince = undefined;
    // A new lock file is empty for a moment, so an unreadable file is stale only if it is old.
    if (state === "gone" || (!holder && !wasWrittenWithin(WRITE_TIMEOUT_MS, file))) removeStaleLock(file, holder);
    else if (state === "alive" && holder?.address) {
      offer.withdraw();
      return { takenBy: holder };
    } else if (state === "silent") {
      silentSince ??= Date.now();
      if (Date.now() - silentSince > SILENCE_TIMEOUT_MS) {
        offer.withdraw();
        // Do not take the lock: two processes could then write the same data.
        throw new Error(`process ${holder?.pid} may still use it but does not respond; end it, or delete ${file}`);
      }
    }
    await sleep(POLL_INTERVAL_MS);
  }
}

/** Returns the content of the lock file, if the process that wrote it is alive. */
export async function findHolder(file: string): Promise<LockHolder | undefined> {
  const holder = readHolder(file);
  return holder && (await holderState(holder, file)) === "alive" ? holder : undefined;
}

/** Ends the process that holds the lock. Kills it if it does not exit within the timeout. */
export async function stopHolder(file: string, timeoutMs: number): Promise<void> {
  const holder = await findHolder(file);
  if (!holder) return;
  process.kill(holder.pid, "SIGTERM");
  for (const deadline = Date.now() + timeoutMs; await findHolder(file); await sleep(POLL_INTERVAL_MS)) {
    if (Date.now() > deadline) process.kill(holder.pid, "SIGKILL");
  }
}

function createLock(file: string, { proof, withdraw }: Awaited<ReturnType<typeof offerProof>>): Lock {
  return {
    publishAddress(address, about) {
      writeFileAtomically(file, formatHolder(proof, address, about), { flush: false });
    },
    withdraw() {
      try {
        writeFileAtomically(file, formatHolder(proof, ""), { flush: false });
      } catch {
        // Ignore the error: the process must shut down even if the disk is full.
      }
    },
    release() {
      rmSync(file, { force: true });
      withdraw();
    },
  };
}

function formatHolder(proof: ProcessProof, address: string, about: unknown = null): string {
  return JSON.stringify({ pid: process.pid, address, about, proof });
}

function readHolder(file: string): LockHolder | undefined {
  try {
    return holderSchema.parse(JSON.parse(readFileSync(file, "utf8")));
  } catch {
    return undefined;
  }
}

/**
 * Checks whether the lock's holder is alive. "silent" means that its address accepts connections but the holder does
 * not prove its identity, for example because it is busy.
 */
async function holderState(holder: LockHolder, file: string): Promise<"alive" | "silent" | "gone"> {
  if (holder.pid === process.pid || !isOwnProcess(holder.pid)) return "gone";
  if (!holder.address && !wasWrittenWithin(NO_ADDRESS_TIMEOUT_MS, file)) return "gone";
  if (holder.proof) return testProof(holder.proof);
  // The file is from an earlier version of the app, which offers no proof.
  return !holder.address || (await acceptsConnections(holder.address)) ? "silent" : "gone";
}

function wasWrittenWithin(milliseconds: number, file: string): boolean {
  const since = statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return Date.now() - since < milliseconds;
}

/**
 * Whether a process id belongs to a process of this user. On Windows, processes that run as administrator cannot be
 * checked, so they count as the user's own.
 */
function isOwnProcess(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return process.platform === "win32" && (error as NodeJS.ErrnoException).code === "EPERM";
  }
}

function acceptsConnections(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const isWeb = /^https?:/.test(address);
    const place = isWeb ? { port: Number(new URL(address).port), host: "127.0.0.1" } : { path: address };
    const socket = connect({ ...place, timeout: 2000 });
    const closeAndResolve = (isOpen: boolean) => {
      socket.destroy();
      resolve(isOpen);
    };
    socket.once("connect", () => closeAndResolve(true));
    socket.once("timeout", () => closeAndResolve(true));
    socket.once("error", () => closeAndResolve(false));
  });
}

function removeStaleLock(file: string, left: LockHolder | undefined): void {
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
