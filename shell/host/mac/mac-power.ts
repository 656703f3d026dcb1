import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { runSleepBlocker } from "../sleep-blocker";

export async function isOnBattery(): Promise<boolean> {
  try {
    return (await promisify(execFile)("pmset", ["-g", "batt"])).stdout.includes("'Battery Power'");
  } catch {
    return false;
  }
}

/** Keeps the system awake until the returned function is called. The display may still turn off. */
export function preventSleep(ended: () => void): () => void {
  return runSleepBlocker("caffeinate", ["-i", "cat"], ended);
}
