import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { startDesignWindow } from "../e2e/design";
import { canShowWindows } from "../e2e/display";
import type { Benchmark } from "./benchmark";

/**
 * Long enough for the user to count as away (see `src/mascot/user-away.ts`), and for every process to have collected the
 * garbage of its start.
 */
const SETTLING_MS = 120_000;
const MEASURED_MS = 60_000;
/** What the kernel counts processor time in. */
const TICKS_PER_SECOND = 100;

/** Empty where there is no /proc or no display. */
export const benchmarks: readonly Benchmark[] =
  canShowWindows && process.platform === "linux"
    ? [
        {
          name: "idle: share of one core that all processes of the app use, with a signed-in window open",
          limit: 0.01,
          async measure() {
            const { desktop, stop } = await startDesignWindow();
            try {
              await sleep(SETTLING_MS);
              const { pid } = JSON.parse(readFileSync(join(desktop.data, "window-in-use.json"), "utf8"));
              const root = readProcesses().find((process) => process.pid === pid)?.parent ?? pid;
              const before = familyOf(root);
              await sleep(MEASURED_MS);
              const after = familyOf(root);
              const ticks = after.map((now) => now.ticks - (before.find((then) => then.pid === now.pid)?.ticks ?? 0));
              return ticks.reduce((sum, used) => sum + used, 0) / TICKS_PER_SECOND / (MEASURED_MS / 1000);
            } finally {
              await stop();
            }
          },
        },
      ]
    : [];

interface Process {
  readonly pid: number;
  readonly parent: number;
  /** Processor time used so far, with that of its ended children. */
  readonly ticks: number;
}

/** A process and all of its descendants. */
function familyOf(root: number): readonly Process[] {
  const processes = readProcesses();
  const family = processes.filter(({ pid }) => pid === root);
  for (const { pid } of family) family.push(...processes.filter(({ parent }) => parent === pid));
  return family;
}

function readProcesses(): readonly Process[] {
  return readdirSync("/proc").flatMap((name) => {
    try {
      // The name of the program, in parentheses, may contain spaces.
      const fields = readFileSync(`/proc/${Number(name)}/stat`, "utf8")
        .replace(/^.*\) /s, "")
        .split(" ")
        .map(Number);
      const [, parent = 0] = fields;
      return { pid: Number(name), parent, ticks: fields.slice(11, 15).reduce((sum, ticks) => sum + ticks, 0) };
    } catch {
      return []; // not a process, or one that has ended
    }
  });
}
