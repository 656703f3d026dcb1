import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";

/**
 * A shell script that ignores SIGTERM and starts a second, fully detached program. Both write their process ids to a
 * file in the working folder.
 */
export const STUBBORN_SCRIPT = `trap "" TERM HUP; echo $$ >> pids
(setsid sh -c 'trap "" TERM HUP; echo $$ >> pids; while :; do sleep 0.1; done' > /dev/null 2>&1 &)
while :; do sleep 0.1; done`;

/** Returns the process ids of the script's programs that are still running. */
export function stubbornPrograms(folder: string): number[] {
  const file = join(folder, "pids");
  const pids = existsSync(file) ? readFileSync(file, "utf8").trim().split("\n") : [];
  return pids.map(Number).filter(isRunning);
}

function isRunning(pid: number): boolean {
  try {
    // An ended process can remain as a zombie.
    return !/^State:\s+Z/m.test(readFileSync(`/proc/${pid}/status`, "utf8"));
  } catch {
    return false;
  }
}
