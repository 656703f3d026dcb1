import { readdirSync, readFileSync } from "node:fs";

/** Returns the id of the headless browser that keeps its files in `folder`. */
export function offscreenProcessId(folder: string): number {
  const found = readdirSync("/proc").find((id) => {
    if (!/^\d+$/.test(id)) return false;
    try {
      const commandLine = readFileSync(`/proc/${id}/cmdline`, "utf8");
      const isMain = commandLine.includes("--headless") && !commandLine.includes("--type=");
      return isMain && commandLine.includes(folder);
    } catch {
      return false; // The process has just ended.
    }
  });
  if (!found) throw new Error("No offscreen browser runs");
  return Number(found);
}
