import { constants } from "node:fs";
import { lstat, open, readlink } from "node:fs/promises";
import { join } from "node:path";
import { partsOfLink } from "./paths";

/** Opens a file itself or not at all: no link is followed, and a pipe that nobody writes to does not block. */
export const ITSELF = (constants.O_NOFOLLOW ?? 0) | (constants.O_NONBLOCK ?? 0);

const LINKS_MAX = 20;
const HAS_HANDLE_PATHS = process.platform === "linux";

/** A folder held open. What is done below `place` happens in this very folder, wherever its own path leads by then. */
export interface OpenFolder {
  readonly parts: readonly string[];
  readonly place: string;
  close(): Promise<void>;
}

/** Works on one entry: its path on this system, whose last name may be a link, and its place on the computer. */
type Use<Result> = (entry: string, parts: readonly string[]) => Promise<Result>;

/**
 * Does something with one entry of a computer's files. The way there is walked folder by folder, each held open while
 * the next is looked up in it, and links on the way are read as the computer sees them. So a program that swaps a
 * folder for a link meanwhile leads nowhere outside. `use` must not follow the entry itself.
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

/** Like `withEntry`, but when `use` fails because the entry is a link, it is called again with what that leads to. */
export function withTarget<Result>(
  root: string,
  parts: readonly string[],
  use: Use<Result>,
  linksLeft = LINKS_MAX,
): Promise<Result> {
  const follow: Use<Result> = async (entry, found) => {
    try {
      return await use(entry, found);
    } catch (problem) {
      const target = linksLeft > 0 && isStoppedByLink(problem) && (await readlink(entry).catch(() => undefined));
      if (!target) throw problem;
      return withTarget(root, partsOfLink(found.slice(0, -1), target), use, linksLeft - 1);
    }
  };
  return withEntry(root, parts, follow, linksLeft);
}

export function openFolder(root: string, parts: readonly string[], linksLeft = LINKS_MAX): Promise<OpenFolder> {
  return withTarget(root, parts, openFolderItself, linksLeft);
}

export async function openFolderItself(path: string, parts: readonly string[]): Promise<OpenFolder> {
  if (HAS_HANDLE_PATHS) {
    const handle = await open(path, constants.O_DIRECTORY | ITSELF);
    return { parts, place: `/proc/self/fd/${handle.fd}`, close: () => handle.close() };
  }
  if ((await lstat(path)).isDirectory()) return { parts, place: path, close: async () => {} };
  throw Object.assign(new Error("Not a folder"), { code: "ENOTDIR" });
}

function isStoppedByLink(problem: unknown): boolean {
  return problem instanceof Error && "code" in problem && (problem.code === "ELOOP" || problem.code === "ENOTDIR");
}
