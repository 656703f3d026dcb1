import { lstat, mkdir, realpath } from "node:fs/promises";
import path, { type PlatformPath } from "node:path";
import { ignoreCode } from "@shared/errors/ignore-code";
import { ignored } from "@shared/errors/ignored";

const OUTSIDE = "Orvane only saves inside the design's folder";

/** The operating system's path rules and file operations; tests pass those of another system. */
export interface FileSystem {
  readonly path: PlatformPath;
  /** Like `fs.lstat`, which also reports a Windows junction as a symbolic link. */
  lstat(entry: string): Promise<{ isSymbolicLink(): boolean; isDirectory(): boolean }>;
  mkdir(folder: string): Promise<unknown>;
  realpath(entry: string): Promise<string>;
}

/**
 * Checks that a file is inside `root` and that no symbolic link on its path leads elsewhere. Returns the resolved path.
 * `create` makes missing parent folders.
 */
export async function insideFolder(
  root: string,
  file: string,
  { create = false, system = { path, lstat, mkdir, realpath } }: { create?: boolean; system?: FileSystem } = {},
): Promise<string> {
  const target = system.path.resolve(file);
  if (!containsPath(root, target, system.path)) throw new Error(OUTSIDE);
  const segments = system.path.relative(root, target).split(system.path.sep);
  const inspect = (entry: string) => system.lstat(entry).catch(ignoreCode("ENOENT"));

  for (let depth = 1; depth < segments.length; depth++) {
    const name = segments.slice(0, depth).join("/");
    const folder = system.path.resolve(root, name);
    let entry = await inspect(folder);
    if (!entry && create) {
      await system.mkdir(folder).catch(ignoreCode("EEXIST"));
      entry = await inspect(folder);
    }
    if (!entry) return target;
    if (entry.isSymbolicLink()) throw new Error(`${name} is a link to another folder; Orvane won't save through it`);
    if (!entry.isDirectory()) throw new Error(`${name} is not a folder`);
  }
  if ((await inspect(target))?.isSymbolicLink()) {
    throw new Error(`${segments.join("/")} is a link to another file; Orvane won't save through it`);
  }

  const realRoot = await system.realpath(root);
  const realFolder = await system
    .realpath(system.path.dirname(target))
    .catch(ignored("a missing folder leads nowhere else", realRoot));
  if (realFolder !== realRoot && !containsPath(realRoot, realFolder, system.path)) throw new Error(OUTSIDE);
  return target;
}

/** Compares path strings without accessing the disk. A folder is not inside itself. */
export function containsPath(folder: string, entry: string, rules: PlatformPath = path): boolean {
  const relative = rules.relative(folder, entry);
  return relative !== "" && !relative.startsWith("..") && !rules.isAbsolute(relative);
}
