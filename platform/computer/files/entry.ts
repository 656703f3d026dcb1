import { constants } from "node:fs";
import { lstat, open, readlink } from "node:fs/promises";
import { join } from "node:path";
import { ignored } from "@shared/errors/ignored";
import { resolveLink } from "./paths";

/** Open flags: do not follow a symlink, and do not block on a pipe that has no writer. */
export const NO_FOLLOW = (constants.O_NOFOLLOW ?? 0) | (constants.O_NONBLOCK ?? 0);

const LINKS_MAX = 20;
const HAS_HANDLE_PATHS = process.platform === "linux";

/** An open folder. Paths below `place` stay inside this folder even if it is renamed or replaced meanwhile. */
export interface OpenFolder {
  readonly parts: readonly string[];
  readonly place: string;
  close(): Promise<void>;
}

/**
 * An operation on one entry. It gets the host path, whose last segment may be a symlink, and the segments of the path
 * on the computer.
 */
type Use<Result> = (entry: string, parts: readonly string[]) => Promise<Result>;

/**
 * Runs an operation on one entry of a computer's files. The path is resolved folder by folder, each held open while the
 * next is looked up, and symlinks are resolved relative to the computer's root. So a program cannot escape the sandbox
 * by swapping a folder for a symlink meanwhile. `use` must not follow the entry if it is a symlink.
 */
export async function withEntry<Result>(
  root: string,
  parts: readonly string[],
  use: Use<Result>,
  linksLeft = LINKS_MAX,
): Promise<Result> {
  const name = parts.at(-1);
  if (name === undefined) return use(root, parts);
  const folder = await openFolder(root, parts.slice(0, -1), linksLeft);
  try {
    return await use(join(folder.place, name), [...folder.parts, name]);
  } finally {
    await folder.close();
  }
}

/** Like `withEntry`, but if `use` fails because the entry is a symlink, it is retried on the link's target. */
export function withTarget<Result>(
  root: string,
  parts: readonly string[],
  use: Use<Result>,
  linksLeft = LINKS_MAX,
): Promise<Result> {
  const follow: Use<Result> = async (entry, found) => {
    try {
      return await use(entry, found);
    } catch (error) {
      const target =
        linksLeft > 0 &&
        isStoppedByLink(error) &&
        (await readlink(entry).catch(ignored("it is not a link, so the original error is thrown")));
      if (!target) throw error;
      return withTarget(root, resolveLink(found.slice(0, -1), target), use, linksLeft - 1);
    }
  };
  return withEntry(root, parts, follow, linksLeft);
}

export function openFolder(root: string, parts: readonly string[], linksLeft = LINKS_MAX): Promise<OpenFolder> {
  return withTarget(root, parts, openFolderWithoutLinks, linksLeft);
}

export async function openFolderWithoutLinks(path: string, parts: readonly string[]): Promise<OpenFolder> {
  if (HAS_HANDLE_PATHS) {
    const handle = await open(path, constants.O_DIRECTORY | NO_FOLLOW);
    return { parts, place: `/proc/self/fd/${handle.fd}`, close: () => handle.close() };
  }
  if ((await lstat(path)).isDirectory()) return { parts, place: path, close: async () => {} };
  throw Object.assign(new Error("Not a folder"), { code: "ENOTDIR" });
}

function isStoppedByLink(error: unknown): boolean {
  return error instanceof Error && "code" in error && (error.code === "ELOOP" || error.code === "ENOTDIR");
}
