import { execFile } from "node:child_process";
import { EventEmitter, once } from "node:events";
import { readdirSync, readFileSync, readlinkSync } from "node:fs";
import { statfs } from "node:fs/promises";
import { freemem, totalmem } from "node:os";
import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import { signal } from "./signal";

const MB = 1024 * 1024;
const CHECK_INTERVAL_MS = 250;
/** The check interval. It is short because a program can fill a gigabyte of memory in a quarter of a second. */
const FREE_CHECK_INTERVAL_MS = 50;
/**
 * The number of the sandbox's own processes: the init process and the subshell that reads its input (see `root.sh`).
 */
const OWN_PROCESSES = 2;

/** Limits for all programs of one computer together. */
export interface Limits {
  readonly processes: number;
  readonly memoryBytes: number;
  /** The size of `/tmp`. */
  readonly temporaryBytes: number;
  /**
   * Programs are ended if less than this is free and the free space keeps shrinking. Needed because some memory belongs
   * to no process, and the workspace has no limit of its own.
   */
  readonly freeMemoryBytes: number;
  readonly freeDiskBytes: number;
}

export const LIMITS: Limits = {
  processes: 1000,
  memoryBytes: Math.min(8192 * MB, totalmem() / 2),
  temporaryBytes: 4096 * MB,
  freeMemoryBytes: Math.min(1024 * MB, totalmem() / 16),
  freeDiskBytes: 1024 * MB,
};

export interface LimitWatch {
  /** Starts checking. Must be called with the pid of every program that is started in the sandbox. */
  addProgram(pid: number): void;
  stop(): void;
}

/**
 * Calls `onExceeded` with a message for the user whenever a sandbox is over a limit. It polls while programs run, because
 * control groups need privileges and resource limits hold for single processes only.
 */
export function watchLimits(
  sandbox: { readonly initPid: number; readonly temporaryFolder: string },
  limits: Limits,
  onExceeded: (message: string) => void,
): LimitWatch {
  const hasOutgrown = growthCheck(sandbox.temporaryFolder, limits.temporaryBytes);
  const programs = new Set<number>();
  const changes = new EventEmitter();
  let isIdle = true;
  let isWatching = true;
  void checkRepeatedly(() => {
    const processes = processesOf(sandbox.initPid);
    for (const pid of programs) if (!signal(pid, 0)) programs.delete(pid);
    // Keep checking while a program has not yet entered the sandbox, or has left other processes running there.
    isIdle = programs.size === 0 && processes.length <= OWN_PROCESSES;
    if (processes.length > limits.processes) return `ran more than ${limits.processes} processes`;
    const memory = processes.reduce((sum, folder) => sum + memoryOf(folder), 0);
    return memory > limits.memoryBytes ? `used more than ${megabytes(limits.memoryBytes)} of memory` : undefined;
  });
  void checkRepeatedly(async () =>
    (await hasOutgrown()) ? `wrote more than ${megabytes(limits.temporaryBytes)} to /tmp` : undefined,
  );
  const isMemoryShort = shortageCheck(limits.freeMemoryBytes);
  const isDiskShort = shortageCheck(limits.freeDiskBytes);
  void checkRepeatedly(async () => {
    const disk = await statfs(sandbox.temporaryFolder).catch(ignored("what is free is unknown"));
    const [memoryLeft, diskLeft] = isIdle || !disk ? [undefined, undefined] : [freemem(), disk.bavail * disk.bsize];
    if (isMemoryShort(memoryLeft)) return "went on using memory when the machine had little left";
    return isDiskShort(diskLeft) ? "went on writing when the disk had little space left" : undefined;
  }, FREE_CHECK_INTERVAL_MS);
  return {
    addProgram(pid) {
      programs.add(pid);
      isIdle = false;
      changes.emit("change");
    },
    stop() {
      isWatching = false;
      changes.emit("change");
    },
  };

  async function checkRepeatedly(
    findExcess: () => Promise<string | undefined> | string | undefined,
    intervalMs = CHECK_INTERVAL_MS,
  ): Promise<void> {
    while (isWatching) {
      const wasIdle = isIdle; // Read this before the check, so that one more check follows the end of the last program.
      const excess = await findExcess();
      if (excess && isWatching) onExceeded(`Stopped: the programs on this computer ${excess}.`);
      if (wasIdle && isIdle) await once(changes, "change");
      else await wait(intervalMs, undefined, { ref: false });
    }
  }
}

/** Returns the `/proc` folders of a sandbox's processes. In a container, its `/proc` also lists those of the host. */
function processesOf(initPid: number): string[] {
  const proc = `/proc/${initPid}/root/proc`;
  const namespaceOf = (folder: string) => readUnlessEnded(() => readlinkSync(`${folder}/ns/pid`));
  const own = namespaceOf(`/proc/${initPid}`);
  return (readUnlessEnded(() => readdirSync(proc)) ?? [])
    .filter((name) => /^\d+$/.test(name))
    .map((name) => `${proc}/${name}`)
    .filter((folder) => namespaceOf(folder) === own);
}

/** Returns the memory of a process that the kernel cannot reclaim, in bytes. Mapped files are excluded. */
function memoryOf(folder: string): number {
  const status = readUnlessEnded(() => readFileSync(`${folder}/status`, "latin1")) ?? "";
  const sizes = Array.from(status.matchAll(/^(?:RssAnon|RssShmem|VmSwap):\s+(\d+) kB/gm), ([, size]) => Number(size));
  return sizes.reduce((sum, size) => sum + size * 1024, 0);
}

function readUnlessEnded<Result>(read: () => Result): Result | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}

/**
 * Returns a function that reports whether less than `reserve` bytes are free and the free space is still shrinking, so
 * that a command has a chance to clean up. Pass undefined to reset it.
 */
export function shortageCheck(reserve: number): (free: number | undefined) => boolean {
  const shrinkageMax = Math.min(reserve / 8, 128 * MB);
  let most = 0;
  return (free) => {
    most = free === undefined ? 0 : Math.max(most, Math.min(free, reserve));
    const isShort = free !== undefined && free < most - shrinkageMax;
    if (isShort) most = 0; // Reset, so that the next command may run.
    return isShort;
  };
}

/**
 * Returns a function that reports whether a folder exceeds the limit and is still growing, so that a command has a
 * chance to clean up. Measuring is slow, so it only happens after the disk's free space has changed by a sixteenth of
 * the limit.
 */
function growthCheck(folder: string, limit: number): () => Promise<boolean> {
  let last: { free: number; size: number } | undefined;
  return async () => {
    const disk = await statfs(folder).catch(ignored("the folder is measured instead"));
    const free = disk ? disk.bfree * disk.bsize : 0;
    if (last && Math.abs(free - last.free) < limit / 16) return false;
    const size = await sizeOf(folder);
    const hasGrown = last !== undefined && size > last.size + limit / 32;
    const isOver = hasGrown && size > limit;
    if (isOver)
      last = undefined; // Reset: data written until the programs ended must not stop the next command.
    else if (size <= limit || hasGrown || !last || size < last.size) last = { free, size };
    else last.free = free;
    return isOver;
  };
}

function sizeOf(folder: string): Promise<number> {
  // `du` fails if a file vanishes meanwhile, but still prints the total.
  return new Promise((resolve) =>
    execFile("du", ["-sk", folder], (_, output) => resolve((Number.parseInt(output, 10) || 0) * 1024)),
  );
}

function megabytes(bytes: number): string {
  return `${Math.round(bytes / MB)} MB`;
}
