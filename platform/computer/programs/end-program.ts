import { spawnSync } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { setTimeout as wait } from "node:timers/promises";
import { signal } from "../machine/signal";

const GRACE_MS = 500;
const LOOK_EVERY_MS = 20;

/** The variable that marks a program and, since they inherit it, all that it starts. */
export const MARK = "ORVANE_PROGRAM";

/**
 * Ends a program with everything that it started: first with a request, then by force. Where the system tells the
 * environment of processes, those that left the program's group are found by its mark.
 */
export async function endProgram(leader: number, mark: string): Promise<void> {
  if (process.platform === "win32") {
    spawnSync("taskkill", ["/pid", String(leader), "/t", "/f"]);
    return;
  }
  const until = Date.now() + GRACE_MS;
  const asked = new Set<number>();
  for (let left = find(leader, mark); left.length > 0; left = find(leader, mark)) {
    for (const number of left) {
      if (Date.now() > until) signal(number, "SIGKILL");
      else if (!asked.has(number)) signal(number, "SIGTERM");
      asked.add(number);
    }
    await wait(LOOK_EVERY_MS);
  }
}

/** Tells a program and all that it started that its terminal is gone; what wants to outlive that may. */
export function hangUp(leader: number, mark: string): void {
  for (const number of find(leader, mark)) signal(number, "SIGHUP");
}

/** Process numbers; a negative one stands for a whole group. */
function find(leader: number, mark: string): number[] {
  if (process.platform !== "linux") return signal(-leader, 0) ? [-leader] : [];
  return readdirSync("/proc")
    .filter((name) => /^\d+$/.test(name) && environmentOf(name).includes(`${MARK}=${mark}`))
    .map(Number);
}

/** Empty for a process that has ended or is somebody else's. */
function environmentOf(processNumber: string): string {
  try {
    return readFileSync(`/proc/${processNumber}/environ`, "latin1");
  } catch {
    return "";
  }
}
