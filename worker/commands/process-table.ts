import { execFile } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";
import { TASK_VARIABLE } from "@shared/this-pc/worker-messages";

interface RunningProcess {
  readonly pid: number;
  readonly parent: number;
  /** The value of `TASK_VARIABLE` that it was started with. */
  readonly task: string | undefined;
}

export interface EndedProcesses {
  readonly killed: readonly number[];
  readonly survivors: readonly number[];
}

/** How long a process may take to end by itself before it is killed. */
const GRACE_MS = 700;
const POLL_MS = 50;
const KILL_TIMEOUT_MS = 4500;
const MAX_TABLE = 64 * 1024 * 1024;

/** Windows does not tell the environment of a process, but has jobs. */
const windowsJobs = process.platform === "win32" ? import("./windows-jobs") : undefined;

/** Call it for each process that is started for a task. */
export function registerProcess(task: string, pid: number | undefined): void {
  if (pid) void windowsJobs?.then(({ joinJob }) => joinJob(task, pid));
}

/** Makes sure that nothing outlives this process on Windows. Elsewhere, the next worker ends what is left. */
export async function endChildrenWithWorker(): Promise<void> {
  (await windowsJobs)?.endChildrenWithProcess();
}

/**
 * Ends every process of a task and of the tasks below it, whose names continue with "/". Finds detached ones too, since
 * the mark is inherited, and those that have dropped the mark but still have a marked ancestor.
 */
export async function endTask(task: string, roots: readonly number[] = []): Promise<EndedProcesses> {
  if (windowsJobs) return { killed: (await windowsJobs).endJobs(task), survivors: [] };
  const killed = new Set<number>();
  const started = Date.now();
  for (;;) {
    const running = await processesOf(task, roots);
    const elapsed = Date.now() - started;
    if (running.length === 0 || elapsed > KILL_TIMEOUT_MS) {
      return { killed: [...killed].filter((pid) => !running.includes(pid)), survivors: running };
    }
    // New ones may have started since the last look.
    for (const pid of running) {
      if (elapsed > GRACE_MS) signal(pid, "SIGKILL");
      else if (!killed.has(pid)) signal(pid, "SIGTERM");
      killed.add(pid);
    }
    await sleep(POLL_MS);
  }
}

/** Lists the processes of a task, without this one. */
async function processesOf(task: string, roots: readonly number[] = []): Promise<number[]> {
  const table = await listProcesses();
  const found = new Set(roots.filter((pid) => table.some((running) => running.pid === pid)));
  for (const running of table) {
    if (running.task === task || running.task?.startsWith(`${task}/`)) found.add(running.pid);
  }
  // A set iterates over what is added meanwhile.
  for (const pid of found) for (const running of table) if (running.parent === pid) found.add(running.pid);
  found.delete(process.pid);
  return [...found];
}

function signal(pid: number, name: "SIGTERM" | "SIGKILL"): void {
  try {
    process.kill(pid, name);
  } catch {
    // It has ended, or belongs to another user and is reported as a survivor.
  }
}

function listProcesses(): Promise<readonly RunningProcess[]> {
  return process.platform === "linux" ? readProc() : readPs();
}

async function readProc(): Promise<readonly RunningProcess[]> {
  const mark = new RegExp(`(?:^|\0)${TASK_VARIABLE}=([^\0]*)`);
  return readdirSync("/proc").flatMap((name) => {
    const pid = Number(name);
    if (!Number.isInteger(pid)) return [];
    // The program's name stands in parentheses and may hold any character.
    const [state, parent] = readText(`/proc/${pid}/stat`)
      .replace(/^.*\) /s, "")
      .split(" ");
    if (!parent || state === "Z") return [];
    return { pid, parent: Number(parent), task: mark.exec(readText(`/proc/${pid}/environ`))?.[1] };
  });
}

/** Returns "" if the process has ended or belongs to another user. */
function readText(file: string): string {
  try {
    return readFileSync(file, "utf8");
  } catch {
    return "";
  }
}

/** macOS shows the environment of the user's own processes after their command line. */
async function readPs(): Promise<readonly RunningProcess[]> {
  const mark = new RegExp(`\\s${TASK_VARIABLE}=(\\S*)`);
  const args = ["-axEww", "-o", "pid=,ppid=,stat=,command="];
  const { stdout } = await promisify(execFile)("/bin/ps", args, { maxBuffer: MAX_TABLE });
  return stdout.split("\n").flatMap((line) => {
    const [, pid, parent, command = ""] = /^\s*(\d+)\s+(\d+)\s+[^Z\s]\S*\s(.*)$/.exec(line) ?? [];
    return pid ? { pid: Number(pid), parent: Number(parent), task: mark.exec(command)?.[1] } : [];
  });
}
