import { type ChildProcess, fork } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { Benchmark } from "./benchmark";

const TRIGGERS = 10_000;
/** The measured time. It includes two checks of the scheduler, which runs every minute. */
const MEASURED_MS = 121_000;
/** How long to wait after the start, so that garbage collection does not count as idle work. */
const SETTLING_MS = 120_000;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "an idle platform with 10,000 triggers that are not due against one without any",
    limit: 1.2,
    async measure() {
      const platforms = [await startPlatform(TRIGGERS), await startPlatform(0)];
      try {
        await wait(SETTLING_MS);
        const before = platforms.map(processorTime);
        await wait(MEASURED_MS);
        const [full = 0, empty = 0] = platforms.map(
          (platform, index) => processorTime(platform) - (before[index] ?? 0),
        );
        return full / empty;
      } finally {
        for (const { child, data } of platforms) {
          child.disconnect();
          await once(child, "exit");
          rmSync(data, { recursive: true, force: true });
        }
      }
    },
  },
];

interface RunningPlatform {
  readonly child: ChildProcess;
  readonly data: string;
}

async function startPlatform(triggers: number): Promise<RunningPlatform> {
  const data = mkdtempSync(join(tmpdir(), "orvane-idle-"));
  mkdirSync(join(data, "records"));
  const lines = Array.from({ length: triggers }, (_, index) => JSON.stringify(triggerRecord(index)));
  writeFileSync(join(data, "records", "triggers.jsonl"), lines.map((line) => `${line}\n`).join(""));
  const child = fork("dist/platform/main.js", ["--data", data, "--page", "dist/page"], { stdio: "ignore" });
  await once(child, "message");
  return { child, data };
}

/** Creates a yearly routine that is due in half a year. */
function triggerRecord(index: number) {
  const due = new Date();
  due.setMonth(due.getMonth() + 6, 1);
  const value = {
    projectId: "bot",
    slug: `routine-${index}`,
    ownerId: "user",
    createdBy: "user",
    name: "Routine",
    type: "cron",
    agentName: "general",
    isEnabled: true,
    prompt: "say: Tea",
    pinnedSessionId: null,
    cron: `${index % 60} 9 1 ${due.getMonth() + 1} *`,
    runAt: null,
    timeZone: "Europe/Berlin",
    isFinished: false,
    nextRunAt: due.setHours(9, index % 60, 0, 0),
    remembersLastRun: false,
    encryptedKey: null,
    lastRun: null,
    lastAnswer: "",
  };
  return { id: `bot/${value.slug}`, value };
}

/** Returns the processor time that all threads of the process have used, in nanoseconds. */
function processorTime({ child: { pid } }: RunningPlatform): number {
  const threads = `/proc/${pid}/task`;
  return readdirSync(threads)
    .map((thread) => Number(readFileSync(join(threads, thread, "schedstat"), "utf8").split(" ")[0]))
    .reduce((sum, time) => sum + time, 0);
}
