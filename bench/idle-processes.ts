import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type { Page } from "playwright-core";
import { waitUntilIdle } from "../e2e/conversation";
import { startDesignWindow } from "../e2e/design";
import { canShowWindows } from "../e2e/display";
import type { Benchmark } from "./benchmark";

const MEASURED_MS = 60_000;
/** The number of clock ticks per second, in which the kernel reports processor time. */
const TICKS_PER_SECOND = 100;

interface IdleMinute {
  readonly name: string;
  /** The maximum processor usage, as a share of one core. */
  readonly limit: number;
  /** Uses the page before the measurement, so that the minute follows this activity. */
  readonly prepare?: (page: Page) => Promise<void>;
  readonly settlingMs: number;
}

const MINUTES: readonly IdleMinute[] = [
  {
    name: "a signed-in window after two minutes without input",
    limit: 0.01,
    settlingMs: 120_000, // Time for all processes to collect the garbage of their start.
  },
  {
    name: "a signed-in window 10 s after a reply, with its computer awake",
    limit: 0.03,
    prepare: async (page) => {
      await page.getByRole("textbox", { name: /^Message / }).fill("run `pwd`");
      await page.keyboard.press("Enter");
      await page.getByRole("button", { name: "Allow once" }).click();
      await page.getByRole("log").getByText("/workspace").first().waitFor();
      await waitUntilIdle(page);
    },
    settlingMs: 10_000,
  },
];

/** An empty list on systems without /proc or a display, which the measurements need. */
export const benchmarks: readonly Benchmark[] =
  canShowWindows && process.platform === "linux"
    ? MINUTES.map((minute) => ({
        name: `idle: share of one core that all processes of the app use: ${minute.name}`,
        limit: minute.limit,
        measure: () => measureCpuTime(minute),
      }))
    : [];

async function measureCpuTime({ prepare, settlingMs }: IdleMinute): Promise<number> {
  const { desktop, page, stop } = await startDesignWindow();
  try {
    await prepare?.(page);
    await sleep(settlingMs);
    const { pid } = JSON.parse(readFileSync(join(desktop.data, "window-in-use.json"), "utf8"));
    const root = readProcesses().find((process) => process.pid === pid)?.parent ?? pid;
    const before = ticksOf(root);
    await sleep(MEASURED_MS);
    return (ticksOf(root) - before) / TICKS_PER_SECOND / (MEASURED_MS / 1000);
  } finally {
    await stop();
  }
}

interface Process {
  readonly pid: number;
  readonly parent: number;
  /** The processor time used so far in clock ticks, including ended child processes. */
  readonly ticks: number;
}

/** Returns the processor time used so far by a process and all its descendants, including ended ones. */
function ticksOf(root: number): number {
  const processes = readProcesses();
  const family = processes.filter(({ pid }) => pid === root);
  for (const { pid } of family) family.push(...processes.filter(({ parent }) => parent === pid));
  return family.reduce((sum, { ticks }) => sum + ticks, 0);
}

function readProcesses(): readonly Process[] {
  return readdirSync("/proc").flatMap((name) => {
    try {
      // The program's name is in parentheses and may contain spaces.
      const fields = readFileSync(`/proc/${Number(name)}/stat`, "utf8")
        .replace(/^.*\) /s, "")
        .split(" ")
        .map(Number);
      const [, parent = 0] = fields;
      return { pid: Number(name), parent, ticks: fields.slice(11, 15).reduce((sum, ticks) => sum + ticks, 0) };
    } catch {
      return []; // The entry is not a process, or the process has ended.
    }
  });
}
