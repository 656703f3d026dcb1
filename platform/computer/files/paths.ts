import { posix } from "node:path";
import { Problem } from "../problem";

/** The folders that a computer has of its own, at the top of its file tree. */
export const OWN_FOLDERS = ["workspace", "tmp", "home", "opt"];

/**
 * The names that lead to a path from the computer's own folder on, like `["workspace", "a.txt"]`. Relative paths begin
 * in `/workspace`. Refuses what lies outside the computer's folders.
 */
export function partsOf(path: string): string[] {
  const parts = path.split("/").filter((part) => part !== "" && part !== ".");
  if (parts.includes("..") || path.includes("\0")) throw new Problem(400, `Invalid path: ${path}`);
  if (!path.startsWith("/")) return ["workspace", ...parts];
  if (OWN_FOLDERS.includes(parts[0] ?? "")) return parts;
  throw new Problem(400, `Files can only be in /workspace, /tmp, /home and /opt: ${path}`);
}

/** Where a link leads that stands in the given folder; refused like any path when that is outside. */
export function partsOfLink(folder: readonly string[], target: string): string[] {
  return partsOf(posix.resolve("/", ...folder, target));
}
