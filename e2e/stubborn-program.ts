import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";

/**
 * A shell script that ignores SIGTERM and starts a second program, which belongs to no terminal, session or parent. Both
 * write their process ids into the working folder.
 */
export const STUBBORN_SCRIPT = `trap "" TERM HUP; echo $$ >> pids
(setsid sh -c 'trap "" TERM HUP; echo $$ >> pids; while :; do sleep 0.1; done' > /dev/null 2>&1 &)
while :; do sleep 0.1; done`;

/** Returns the ids of the script's programs that still run. */
export function stubbornPrograms(folder: string): number[] {
  const file = join(folder, "pids");
  const pids = existsSync(file) ? readFileSync(file, "utf8").trim().split("\n") : [];
  return pids.map(Number).filter(isRunning);
}

function isRunning(pid: number): boolean {
  try {
    // A process that has ended may stay listed as a zombie.
    return !/^State:\s+Z/m.test(readFileSync(`/proc/${pid}/status`, "utf8"));
  } catch {
    return false;
  }
}
