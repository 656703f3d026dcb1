import { execFile } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";
import { TASK_VARIABLE } from "@shared/this-pc/worker-messages";
import { APP_VARIABLE } from "./environment";

interface RunningProcess {
  readonly pid: number;
  readonly parent: number;
  /** The value of `TASK_VARIABLE` in the process's environment; undefined for an app that the desktop has launched. */
  readonly task: string | undefined;
}

export interface EndedProcesses {
  readonly killed: readonly number[];
  readonly survivors: readonly number[];
}

/** How long to wait for a process to exit before killing it. */
const GRACE_MS = 700;
const POLL_MS = 50;
const KILL_TIMEOUT_MS = 4500;
const MAX_TABLE = 64 * 1024 * 1024;

/** Windows does not reveal the environment of other processes, so job objects are used there instead. */
const windowsJobs = process.platform === "win32" ? import("./windows-jobs") : undefined;

/** Assigns a process to its task. Call this for each process that is started for a task. */
export function registerProcess(task: string, pid: number | undefined): void {
  if (pid) void windowsJobs?.then(({ joinJob }) => joinJob(task, pid));
}

/**
 * On Windows, makes sure that all child processes end with this process. On other systems, the next worker ends
 * leftover processes.
 */
export async function endChildrenWithWorker(): Promise<void> {
  (await windowsJobs)?.endChildrenWithProcess();
}

/**
 * Ends all processes of a task and its subtasks, whose names continue with "/". That includes detached processes,
 * because they inherit the task variable, and processes without the variable that have an ancestor with it. Apps that
 * the desktop has launched in processes of their own keep running.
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
    // Search again, because new processes may have started.
    for (const pid of running) {
      if (elapsed > GRACE_MS) sendSignal(pid, "SIGKILL");
      else if (!killed.has(pid)) sendSignal(pid, "SIGTERM");
      killed.add(pid);
    }
    await sleep(POLL_MS);
  }
}

/** Lists the processes of a task, except the current process. */
async function processesOf(task: string, roots: readonly number[] = []): Promise<number[]> {
  const table = await listProcesses();
  const found = new Set(roots.filter((pid) => table.some((running) => running.pid === pid)));
  for (const running of table) {
    if (running.task === task || running.task?.startsWith(`${task}/`)) found.add(running.pid);
  }
  // Iterating over the set includes the ids that the loop adds.
  for (const pid of found) for (const running of table) if (running.parent === pid) found.add(running.pid);
  found.delete(process.pid);
  return [...found];
}

function sendSignal(pid: number, name: "SIGTERM" | "SIGKILL"): void {
  try {
    process.kill(pid, name);
  } catch {
    // The process has ended, or belongs to another user and is reported as a survivor.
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
    // The program name is in parentheses and may contain any character.
    const [state, parent] = readText(`/proc/${pid}/stat`)
      .replace(/^.*\) /s, "")
      .split(" ");
    if (!parent || state === "Z") return [];
    const environment = readText(`/proc/${pid}/environ`);
    const isApp = `\0${environment}`.includes(`\0${APP_VARIABLE}=`);
    return { pid, parent: Number(parent), task: isApp ? undefined : mark.exec(environment)?.[1] };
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

/** Reads the process list of `ps`, which on macOS prints the environment after the command line. */
async function readPs(): Promise<readonly RunningProcess[]> {
  const mark = new RegExp(`\\s${TASK_VARIABLE}=(\\S*)`);
  const args = ["-axEww", "-o", "pid=,ppid=,stat=,command="];
  const { stdout } = await promisify(execFile)("/bin/ps", args, { maxBuffer: MAX_TABLE });
  return stdout.split("\n").flatMap((line) => {
    const [, pid, parent, command = ""] = /^\s*(\d+)\s+(\d+)\s+[^Z\s]\S*\s(.*)$/.exec(line) ?? [];
    return pid ? { pid: Number(pid), parent: Number(parent), task: mark.exec(command)?.[1] } : [];
  });
}
