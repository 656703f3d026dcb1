import { statSync } from "node:fs";

/** Never fails: a path that is too long, runs in a circle or may not be looked at is no folder. */
export function isFolder(path: string): boolean {
  try {
    return statSync(path).isDirectory();
  } catch {
    return false;
  }
}
