import { EventEmitter, once } from "node:events";
import { statfs } from "node:fs/promises";
import { totalmem } from "node:os";
import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import { type BusyComputer, RESERVE, ShortageWatch } from "./shortage";
import { sendSignal } from "./signal";
import { bytesWrittenBy, memoryFilesOf, memoryOf, outputOf, processesOf, sharedMemoryInUse } from "./usage";

const MB = 1024 * 1024;
const CHECK_INTERVAL_MS = 250;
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
  /** Ends programs when the memory or disk space that all computers of the machine share runs out. */
  readonly shortages: ShortageWatch;
}

export const LIMITS: Limits = {
  processes: 1000,
  memoryBytes: Math.min(8192 * MB, totalmem() / 2),
  temporaryBytes: 4096 * MB,
  shortages: new ShortageWatch(RESERVE),
};

export interface LimitWatch {
  /** Starts checking. Must be called with the pid of every program that is started in the sandbox. */
  addProgram(pid: number): void;
  stop(): void;
}

/**
 * Calls `onExceeded` with a message for the user whenever a sandbox is over a limit. It polls while programs run,
 * because control groups need privileges and resource limits hold for single processes only.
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
  const computer: BusyComputer = {
    folder: sandbox.temporaryFolder,
    async measure() {
      const running = processesOf(sandbox.initPid);
      const { private: own, shared } = memoryOf(running);
      return { memory: own + Math.max(shared, await memoryFilesOf(running)), disk: bytesWrittenBy(running) };
    },
    end: reportExcess,
  };
  void checkRepeatedly(async () => {
    const processes = processesOf(sandbox.initPid);
    for (const pid of programs) if (!sendSignal(pid, 0)) programs.delete(pid);
    // Keep checking while a program has not yet entered the sandbox, or has left other processes running there.
    isIdle = programs.size === 0 && processes.length <= OWN_PROCESSES;
    if (isIdle) limits.shortages.remove(computer);
    if (processes.length > limits.processes) return `ran more than ${limits.processes} processes`;
    const memory = memoryOf(processes);
    // Listing memory files is slow, so only do it if the shared memory of the whole machine could put the sandbox over
    // its limit.
    const mayHoldFiles = memory.private + sharedMemoryInUse() > limits.memoryBytes;
    const shared = mayHoldFiles ? Math.max(memory.shared, await memoryFilesOf(processes)) : memory.shared;
    const isExceeded = memory.private + shared > limits.memoryBytes;
    return isExceeded ? `used more than ${megabytes(limits.memoryBytes)} of memory` : undefined;
  });
  void checkRepeatedly(async () =>
    (await hasOutgrown()) ? `wrote more than ${megabytes(limits.temporaryBytes)} to /tmp` : undefined,
  );
  return {
    addProgram(pid) {
      programs.add(pid);
      isIdle = false;
      limits.shortages.add(computer);
      changes.emit("change");
    },
    stop() {
      isWatching = false;
      limits.shortages.remove(computer);
      changes.emit("change");
    },
  };

  async function checkRepeatedly(findExcess: () => Promise<string | undefined> | string | undefined): Promise<void> {
    while (isWatching) {
      const wasIdle = isIdle; // Read this before the check, so that one more check follows the end of the last program.
      const excess = await findExcess();
      if (excess) reportExcess(excess);
      if (wasIdle && isIdle) await once(changes, "change");
      else await wait(CHECK_INTERVAL_MS, undefined, { ref: false });
    }
  }

  function reportExcess(excess: string): void {
    if (isWatching) onExceeded(`Stopped: the programs on this computer ${excess}.`);
  }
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

async function sizeOf(folder: string): Promise<number> {
  // `du` fails if a file vanishes meanwhile, but still prints the total.
  return (Number.parseInt(await outputOf("du", ["-sk", folder]), 10) || 0) * 1024;
}

function megabytes(bytes: number): string {
  return `${Math.round(bytes / MB)} MB`;
}
