import { statfs } from "node:fs/promises";
import { freemem, totalmem } from "node:os";
import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";

const MB = 1024 * 1024;
/** The check interval. It is short because a program can fill a gigabyte of memory in a quarter of a second. */
const CHECK_INTERVAL_MS = 50;
const MEASURE_INTERVAL_MS = 1000;

/** The memory and disk space that must stay free on the machine, in bytes. */
export interface Reserve {
  readonly memory: number;
  readonly disk: number;
}

/** The memory and disk space that the programs of one computer use, in bytes. */
export type Usage = Reserve;

/** The reserve of a machine whose computers share all its memory and disk space. */
export const RESERVE: Reserve = { memory: Math.min(1024 * MB, totalmem() / 16), disk: 1024 * MB };

export interface BusyComputer {
  /** A folder on the disk that the computer writes to. */
  readonly folder: string;
  measure(): Promise<Usage>;
  /** Ends the computer's programs. The reason completes the sentence "the programs on this computer …". */
  end(reason: string): void;
}

const REASONS = {
  memory: "went on using memory when the machine had little left",
  disk: "went on writing when the disk had little space left",
};

/**
 * Ends programs if the machine has little memory or disk space left and that keeps shrinking. Needed because some
 * memory belongs to no process, and the workspace has no limit of its own.
 */
export class ShortageWatch {
  readonly #reserve: Reserve;
  /** The computers with running programs, with their usage when the machine last had enough memory and disk space. */
  readonly #busy = new Map<BusyComputer, Usage>();
  #isWatching = false;

  constructor(reserve: Reserve) {
    this.#reserve = reserve;
  }

  add(computer: BusyComputer): void {
    if (!this.#busy.has(computer)) this.#busy.set(computer, { memory: 0, disk: 0 });
    if (!this.#isWatching) void this.#watch();
  }

  remove(computer: BusyComputer): void {
    this.#busy.delete(computer);
  }

  async #watch(): Promise<void> {
    this.#isWatching = true;
    const checks = { memory: shortageCheck(this.#reserve.memory), disk: shortageCheck(this.#reserve.disk) };
    let measuredAt = 0;
    for (let [first] = this.#busy.keys(); first; [first] = this.#busy.keys()) {
      const disk = await statfs(first.folder).catch(ignored("the check is skipped"));
      const free = { memory: freemem(), disk: disk ? disk.bavail * disk.bsize : Number.POSITIVE_INFINITY };
      const lost = { memory: checks.memory(free.memory), disk: checks.disk(free.disk) };
      for (const kind of ["memory", "disk"] as const) {
        if (lost[kind].isShort) await this.#endFastestGrowing(kind, lost[kind].bytes);
      }
      const isScarce = free.memory < 2 * this.#reserve.memory || free.disk < 2 * this.#reserve.disk;
      if (isScarce && lost.memory.bytes + lost.disk.bytes === 0 && Date.now() - measuredAt > MEASURE_INTERVAL_MS) {
        measuredAt = Date.now();
        for (const computer of this.#busy.keys()) void this.#measureUsage(computer);
      }
      await wait(CHECK_INTERVAL_MS, undefined, { ref: false });
    }
    this.#isWatching = false;
  }

  async #measureUsage(computer: BusyComputer): Promise<void> {
    const usage = await computer.measure();
    if (this.#busy.has(computer)) this.#busy.set(computer, usage);
  }

  /**
   * Ends the programs of the computers whose use has grown most, until their growth accounts for at least half of
   * `lostBytes`.
   */
  async #endFastestGrowing(kind: keyof Usage, lostBytes: number): Promise<void> {
    const growth = await Promise.all(
      [...this.#busy].map(async ([computer, before]) => ({
        computer,
        bytes: (await computer.measure())[kind] - before[kind],
      })),
    );
    let unexplained = lostBytes / 2;
    for (const { computer, bytes } of growth.sort((one, other) => other.bytes - one.bytes)) {
      if (unexplained <= 0) return;
      computer.end(REASONS[kind]);
      unexplained -= Math.max(bytes, 0);
    }
  }
}

/**
 * Returns a function that reports by how many bytes the free part of the reserve has shrunk, and whether that is too
 * much. Little free space is acceptable as long as it does not keep shrinking, so that a command has a chance to clean
 * up.
 */
export function shortageCheck(
  reserve: number,
): (free: number) => { readonly bytes: number; readonly isShort: boolean } {
  const maxLoss = Math.min(reserve / 8, 128 * MB);
  let most = 0;
  return (free) => {
    most = Math.max(most, Math.min(free, reserve));
    const bytes = Math.max(most - free, 0);
    const isShort = bytes > maxLoss;
    if (isShort) most = 0; // Reset, so that the next command may run.
    return { bytes, isShort };
  };
}
