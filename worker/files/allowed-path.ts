import { lstat, readlink, realpath } from "node:fs/promises";
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from "node:path";
import { isNetworkPath } from "@shared/links/new-thread-link";
import { ToolError } from "../tools/tool";
import { isFolder } from "./is-folder";

/** What the user has shared. */
export interface SharedFolders {
  /** The approved folders, without links. They are compared as they stand: a link put in their place leads nowhere. */
  readonly approved: readonly string[];
  /** The folders of the thread, with links resolved. */
  readonly ofThread: readonly string[];
  /** The app's data folder. Its settings say what is approved, so bots may not change them. */
  readonly dataFolder: string | undefined;
}

const MAX_LINKS = 40;

/** Returns the path with links resolved, if it is in a folder of the thread that the user has approved. */
export async function allowedPath(path: string, shared: SharedFolders): Promise<string> {
  if (!isAbsolute(path) || path.includes("\0")) {
    throw new ToolError("INVALID_ARGUMENTS", `not an absolute path: ${path}`);
  }
  if (!isNetworkPath(path) || shared.approved.some((folder) => isInside(path, folder))) {
    const target = await resolveLinks(path);
    if (isShared(target, shared)) return target;
  }
  throw new ToolError("NOT_SHARED", `${path} is outside the folders that the user has shared with this thread`);
}

/** Like `allowedPath`, for an action on a link itself, such as deleting it. A shared folder itself is no entry of one. */
export async function allowedEntry(path: string, shared: SharedFolders): Promise<string> {
  const name = basename(path);
  if (name === "." || name === "..") return allowedEntry(await allowedPath(path, shared), shared);
  return join(await allowedPath(dirname(path), shared), name);
}

/** Returns the folders with their links resolved, as far as they exist. */
export async function withoutLinks(folders: readonly string[]): Promise<string[]> {
  return Promise.all(folders.map((folder) => realpath(folder).catch(() => resolve(folder))));
}

/** Returns the folder itself or, if it does not exist, the nearest one above it that does. */
export async function nearestFolder(path: string): Promise<string> {
  return (await isFolder(path)) || dirname(path) === path ? path : nearestFolder(dirname(path));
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

/** Resolves the links of a path whose last parts need not exist, such as that of a new file. */
async function resolveLinks(path: string, links = 0): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    const { code = "" } = error as NodeJS.ErrnoException;
    if (code === "ENOTDIR") throw new ToolError("NOT_FOUND", `not found: ${path}`);
    if (code !== "ENOENT" || links > MAX_LINKS) throw new ToolError("FAILED", `${path} can't be opened: ${code}`);
  }
  // A link to something that does not exist would be created there by a write.
  const parent = await resolveLinks(dirname(path), links);
  const entry = join(parent, basename(path));
  const isLink = await lstat(entry).then(
    (stats) => stats.isSymbolicLink(),
    () => false,
  );
  return isLink ? resolveLinks(resolve(parent, await readlink(entry)), links + 1) : entry;
}
