import { lstat, readlink, realpath } from "node:fs/promises";
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from "node:path";
import { isNetworkPath } from "@shared/links/new-thread-link";
import { ToolError } from "../tools/tool";
import { isFolder } from "./is-folder";

/** The folders that the user has shared with bots. */
export interface SharedFolders {
  /**
   * The approved folders, as real paths. They are compared as strings: a symbolic link that replaces one of them gives
   * no access to its target.
   */
  readonly approved: readonly string[];
  /** The thread's folders, with symbolic links resolved. */
  readonly ofThread: readonly string[];
  /** The app's data folder. Bots must not access it, because its settings contain the approved folders. */
  readonly dataFolder: string | undefined;
}

const MAX_LINKS = 40;

/**
 * Returns the path with symbolic links resolved. Throws unless it is in a folder of the thread that the user has
 * approved.
 */
export async function resolveAllowedPath(path: string, shared: SharedFolders): Promise<string> {
  if (!isAbsolute(path) || path.includes("\0")) {
    throw new ToolError("INVALID_ARGUMENTS", `not an absolute path: ${path}`);
  }
  if (canLookUp(path, shared.approved)) {
    const target = await resolveLinks(path);
    if (isShared(target, shared)) {
      await requireFolderOf(target, shared);
      return target;
    }
    // Do not report "NOT_SHARED": the platform would ask the user to share the link's folder, which is already shared.
    if (isShared(await resolveLinks(dirname(path)), shared) && !(await isFolder(target))) {
      const problem = `${path} is a link to ${target}, which is not shared`;
      throw new ToolError("INVALID_ARGUMENTS", `${problem}: use that path instead, and the user is asked`);
    }
  }
  throw new ToolError("NOT_SHARED", `${path} is outside the folders that the user has shared with this thread`);
}

/**
 * Like `resolveAllowedPath`, but does not resolve the last segment, for actions on a link itself, such as deleting it.
 * Rejects the shared folders themselves.
 */
export async function resolveAllowedEntry(path: string, shared: SharedFolders): Promise<string> {
  const name = basename(path);
  if (name === "." || name === "..") return resolveAllowedEntry(await resolveAllowedPath(path, shared), shared);
  return join(await resolveAllowedPath(dirname(path), shared), name);
}

/** Returns the folders with symbolic links resolved, as far as they exist. */
export async function withoutLinks(folders: readonly string[]): Promise<string[]> {
  return Promise.all(folders.map((folder) => realpath(folder).catch(() => resolve(folder))));
}

/**
 * Returns the folder, or its nearest existing ancestor. Returns a network path outside the approved folders unchanged:
 * the user has not been asked yet.
 */
export async function nearestFolder(path: string, approved: SharedFolders["approved"]): Promise<string> {
  const isNearest = !canLookUp(path, approved) || (await isFolder(path)) || dirname(path) === path;
  return isNearest ? path : nearestFolder(dirname(path), approved);
}

/** Whether the file system may be asked about a path before the user has allowed it. See `isNetworkPath`. */
function canLookUp(path: string, approved: SharedFolders["approved"]): boolean {
  return !isNetworkPath(path) || approved.some((folder) => isInside(path, folder));
}

function isInside(path: string, folder: string): boolean {
  const way = relative(folder, path);
  return way !== ".." && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

function isShared(path: string, { approved, ofThread, dataFolder }: SharedFolders): boolean {
  const isIn = (folder: string) => isInside(path, folder);
  if (!ofThread.some(isIn)) return false;
  const covering = approved.filter(isIn);
  if (!dataFolder || !isIn(dataFolder)) return covering.length > 0;
  return covering.some((folder) => folder !== dataFolder && isInside(folder, dataFolder));
}

/**
 * Rejects if the thread's folder is gone, for example because the user has renamed it. Without this check, a new file
 * would create the folder again.
 */
async function requireFolderOf(path: string, { ofThread }: SharedFolders): Promise<void> {
  const folders = ofThread.filter((folder) => isInside(path, folder));
  if ((await Promise.all(folders.map(isFolder))).includes(true)) return;
  const hint = "If it has moved, the user has to choose it again for this thread.";
  throw new ToolError("NOT_FOUND", `there is no folder ${folders[0]}. ${hint}`);
}

/** Resolves the symbolic links of a path whose last segments may not exist, such as that of a new file. */
async function resolveLinks(path: string, links = 0): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    const { code = "" } = error as NodeJS.ErrnoException;
    if (code === "ENOTDIR") throw new ToolError("NOT_FOUND", `not found: ${path}`);
    if (code !== "ENOENT" || links > MAX_LINKS) throw new ToolError("FAILED", `${path} can't be opened: ${code}`);
  }
  // Resolve dangling links too, because writing to one would create its target.
  const parent = await resolveLinks(dirname(path), links);
  const entry = join(parent, basename(path));
  const isLink = await lstat(entry).then(
    (stats) => stats.isSymbolicLink(),
    () => false,
  );
  return isLink ? resolveLinks(resolve(parent, await readlink(entry)), links + 1) : entry;
}
