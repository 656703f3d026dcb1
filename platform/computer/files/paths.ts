import { posix } from "node:path";
import { ComputerError } from "../computer-error";

/** The top-level folders that are separate for each computer. */
export const TOP_LEVEL_FOLDERS = ["workspace", "tmp", "home", "opt"];

const PATH_LENGTH_MAX = 4000;

/**
 * Splits a path into segments from the computer's root, like `["workspace", "a.txt"]`. Relative paths start in
 * `/workspace`. Throws for a path outside the top-level folders.
 */
export function parsePath(path: string): string[] {
  if (path.length > PATH_LENGTH_MAX) throw new ComputerError(400, "That path is too long");
  const parts = path.split("/").filter((part) => part !== "" && part !== ".");
  if (parts.includes("..") || path.includes("\0")) throw new ComputerError(400, `Invalid path: ${path}`);
  if (!path.startsWith("/")) return ["workspace", ...parts];
  if (TOP_LEVEL_FOLDERS.includes(parts[0] ?? "")) return parts;
  throw new ComputerError(400, `Files can only be in /workspace, /tmp, /home and /opt: ${path}`);
}

/** Resolves the target of a symlink in `folder` to path segments. Throws if it points outside the top-level folders. */
export function resolveLink(folder: readonly string[], target: string): string[] {
  return parsePath(posix.resolve("/", ...folder, target));
}
