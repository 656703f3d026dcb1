import { type Dirent, readdirSync } from "node:fs";
import { join, relative } from "node:path";

interface ListedFile {
  readonly path: string;
  /** The path relative to `root`, which is one of the listed folders. */
  readonly rel: string;
  readonly root: string;
}

const MAX_FILES = 3000;
const MAX_DEPTH = 6;
const SKIPPED = new Set([
  ...["node_modules", ".git", ".hg", ".svn", ".venv", "venv", "__pycache__", "dist", "build", "out", ".next"],
  ...[".turbo", ".cache", "target", "coverage", "release"],
]);

/** Lists the files in the folders, breadth-first. Omits symbolic links. */
export function listFiles(roots: readonly string[]): readonly ListedFile[] {
  const files: ListedFile[] = [];
  for (const root of roots) {
    const queue = [{ folder: root, depth: 0 }];
    // The loop also visits the folders that are added to the queue meanwhile.
    for (const { folder, depth } of queue) {
      for (const entry of readEntries(folder)) {
        const path = join(folder, entry.name);
        if (entry.isDirectory()) {
          if (depth < MAX_DEPTH && !SKIPPED.has(entry.name)) queue.push({ folder: path, depth: depth + 1 });
        } else if (entry.isFile()) {
          files.push({ path, rel: relative(root, path), root });
          if (files.length === MAX_FILES) return files;
        }
      }
    }
  }
  return files;
}

/** Returns the entries of a folder; none if it cannot be read. */
function readEntries(folder: string): Dirent[] {
  try {
    return readdirSync(folder, { withFileTypes: true });
  } catch {
    return [];
  }
}
