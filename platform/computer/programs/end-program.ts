import { spawnSync } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { setTimeout as wait } from "node:timers/promises";
import { sendSignal } from "../machine/signal";

const GRACE_MS = 500;
const POLL_INTERVAL_MS = 20;

/** The environment variable that identifies a program and, by inheritance, all its descendants. */
export const MARK = "ORVANE_PROGRAM";

/**
 * Kills a program and all its descendants: SIGTERM first, SIGKILL after a grace period. On Linux, descendants that left
 * the process group are found by the `MARK` variable.
 */
export async function endProgram(leader: number, mark: string): Promise<void> {
  if (process.platform === "win32") {
    spawnSync("taskkill", ["/pid", String(leader), "/t", "/f"]);
    return;
  }
  const until = Date.now() + GRACE_MS;
  const signalled = new Set<number>();
  for (let left = findProcesses(leader, mark); left.length > 0; left = findProcesses(leader, mark)) {
    for (const pid of left) {
      if (Date.now() > until) sendSignal(pid, "SIGKILL");
      else if (!signalled.has(pid)) sendSignal(pid, "SIGTERM");
      signalled.add(pid);
    }
    await wait(POLL_INTERVAL_MS);
  }
}

/** Sends SIGHUP to a program and its descendants, as closing a terminal does; a process that ignores it survives. */
export function hangUp(leader: number, mark: string): void {
  for (const pid of findProcesses(leader, mark)) sendSignal(pid, "SIGHUP");
}

/** Returns the pids of a program and its descendants; a negative pid stands for a process group. */
function findProcesses(leader: number, mark: string): number[] {
  if (process.platform !== "linux") return sendSignal(-leader, 0) ? [-leader] : [];
  return readdirSync("/proc")
    .filter((name) => /^\d+$/.test(name) && environmentOf(name).includes(`${MARK}=${mark}`))
    .map(Number);
}

/** Returns the environment of a process; "" if the process has exited or belongs to another user. */
function environmentOf(pid: string): string {
  try {
    return readFileSync(`/proc/${pid}/environ`, "latin1");
  } catch {
    return "";
  }
}
