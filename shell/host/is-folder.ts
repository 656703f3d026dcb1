import { statSync } from "node:fs";

/** Never throws: a path that is too long, has a symlink loop or is not accessible yields false. */
export function isFolder(path: string): boolean {
  try {
    return statSync(path).isDirectory();
  } catch {
    return false;
  }
}
