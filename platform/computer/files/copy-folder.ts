import { constants, createWriteStream } from "node:fs";
import { mkdir, open, readdir, readlink, symlink } from "node:fs/promises";
import { join, relative } from "node:path";
import { pipeline } from "node:stream/promises";
import { ComputerError } from "../computer-error";
import { NO_FOLLOW, type OpenFolder, openFolder, openFolderWithoutLinks } from "./entry";
import { resolveLink } from "./paths";

/** The maximum total size. A command can create a file of any size instantly. */
const MEGABYTES_MAX = 1024;
const ENTRIES_MAX = 100_000;

/**
 * Copies a folder of a computer to `target` on the host, and returns the number of files. Links are copied as links,
 * except those that lead out of the folder. `skipped` are the names of entries to leave out.
 */
export async function copyFolder(
  root: string,
  parts: readonly string[],
  target: string,
  skipped: readonly string[],
): Promise<number> {
  let entriesLeft = ENTRIES_MAX;
  let bytesLeft = MEGABYTES_MAX * 1024 * 1024;
  let files = 0;
  const folder = await openFolder(root, parts);
  const base = folder.parts;
  await copyOpenFolder(folder, target);
  return files;

  async function copyOpenFolder(source: OpenFolder, to: string): Promise<void> {
    try {
      await mkdir(to, { recursive: true });
      for (const entry of await readdir(source.place, { withFileTypes: true })) {
        const { name } = entry;
        if (skipped.includes(name)) continue;
        entriesLeft -= 1;
        if (entriesLeft < 0) throw new ComputerError(413, `The folder holds more than ${ENTRIES_MAX} files`);
        const [from, own] = [join(source.place, name), [...source.parts, name]];
        if (entry.isDirectory()) await copyOpenFolder(await openFolderWithoutLinks(from, own), join(to, name));
        else if (entry.isSymbolicLink()) await copyLink(from, own, join(to, name));
        else if (entry.isFile()) await copyFile(from, join(to, name));
      }
    } finally {
      await source.close();
    }
  }

  async function copyFile(from: string, to: string): Promise<void> {
    const file = await open(from, constants.O_RDONLY | NO_FOLLOW);
    try {
      const status = await file.stat();
      if (!status.isFile()) return;
      bytesLeft -= status.size;
      if (bytesLeft < 0) throw new ComputerError(413, `The folder is larger than ${MEGABYTES_MAX} MB`);
      const mode = status.mode & 0o100 ? 0o755 : 0o644;
      // Without `end`, a file that is still growing would be copied beyond the size that was checked.
      const bytes = status.size > 0 ? file.createReadStream({ autoClose: false, end: status.size - 1 }) : [];
      await pipeline(bytes, createWriteStream(to, { mode }));
      files += 1;
    } finally {
      await file.close();
    }
  }

  async function copyLink(from: string, own: readonly string[], to: string): Promise<void> {
    const folderParts = own.slice(0, -1);
    const linked = resolveLinkInside(folderParts, await readlink(from));
    if (!linked || base.some((part, index) => linked[index] !== part)) return;
    await symlink(relative(`/${folderParts.join("/")}`, `/${linked.join("/")}`) || ".", to);
  }
}

/** Returns the path segments of a link's target, or undefined if the link leads out of the computer's own folders. */
function resolveLinkInside(folder: readonly string[], target: string): readonly string[] | undefined {
  try {
    return resolveLink(folder, target);
  } catch {
    return undefined;
  }
}
