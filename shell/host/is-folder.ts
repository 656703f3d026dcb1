import { statSync } from "node:fs";
import { stat } from "node:fs/promises";

/** Never throws: a path that is too long, has a symlink loop or is not accessible yields false. */
export function isFolder(path: string): boolean {
  try {
    return statSync(path).isDirectory();
  } catch {
    return false;
  }
}

/** Like `isFolder`, but does not block the shell: a path on a network drive that is offline can take minutes. */
export async function isFolderAsync(path: string): Promise<boolean> {
  return stat(path).then(
    (stats) => stats.isDirectory(),
    () => false,
  );
}
