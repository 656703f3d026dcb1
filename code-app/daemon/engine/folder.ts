import { isUtf8 } from "node:buffer";
import type { Stats } from "node:fs";
import { lstat, open, readdir, readFile, realpath, stat } from "node:fs/promises";
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from "node:path";
import { ignored } from "@shared/errors/ignored";
import { isNetworkPath } from "@shared/links/new-thread-link";
import { decodeText } from "@shared/values/decode-text";
import { isText } from "@shared/values/is-text";

const MAX_MATCHES = 100;
const MAX_SEARCHED_BYTES = 50_000_000;
/** A search checks the first bytes of files above this size, so that it does not read large pictures completely. */
const SAMPLED_BYTES = 1_000_000;
const SAMPLE_BYTES = 4096;
const SKIPPED = new Set([".git", "node_modules"]);
/** Matches all spellings of `.git` that file systems accept. */
const GIT_FOLDER = /^(?:\.git|\.?git~\d)[. ]*(?::|$)/i;

/**
 * Rejects if the project's folder is gone. Without this check, a command would fail as if the shell were missing, and a
 * new file would create the folder again. Resolves to the folder's `folderIdOf`.
 */
export async function requireFolder(folder: string): Promise<string | undefined> {
  const found = await stat(folder).catch(ignored("reported below"));
  if (!found?.isDirectory()) throw new Error(`There is no folder ${folder}. If it has moved, open it where it is now.`);
  return folderIdOf(found);
}

/**
 * Returns an id that a folder keeps when it is moved within its file system. It includes the time of creation, because
 * a new folder can get the inode number of a deleted one. Undefined if the file system does not store that time.
 */
export function folderIdOf({ ino, birthtimeMs }: Stats): string | undefined {
  return birthtimeMs > 0 ? `${ino} ${birthtimeMs}` : undefined;
}

/** Resolves a path and its symbolic links. Rejects if the result is outside `folder`, which must be a real path. */
export async function resolveInFolder(folder: string, path: string): Promise<string> {
  const target = resolve(folder, path);
  const canLookUp = !isNetworkPath(path) || isInside(folder, target);
  const real = canLookUp ? await realPathOf(target) : undefined;
  if (real === undefined || !isInside(folder, real)) throw new Error("it is outside the project's folder");
  return real;
}

function isInside(folder: string, path: string): boolean {
  const way = relative(folder, path);
  return way.split(sep)[0] !== ".." && !isAbsolute(way);
}

/** Reads a file. Rejects other file types, because opening a named pipe would block, also after a stop. */
export async function readRegularFile(path: string): Promise<Buffer> {
  const stats = await stat(path);
  if (!stats.isFile()) throw new Error(stats.isDirectory() ? "it is a folder" : "it is not a regular file");
  return readFile(path);
}

/** Returns a version string that changes whenever the file does; undefined if there is no such file. */
export async function fileVersion(folder: string, path: string): Promise<string | undefined> {
  const stats = await resolveInFolder(folder, path)
    .then((file) => stat(file))
    .catch(ignored("a new file has no version, and the tool reports other errors"));
  return stats && `${stats.ino} ${stats.size} ${stats.mtimeMs}`;
}

/**
 * Returns the real path, relative to the folder, if it belongs to a Git repository's own files; otherwise undefined.
 * Git runs commands that these files name, so changing them is like running a command.
 */
export async function findGitFile(folder: string, path: string): Promise<string | undefined> {
  const real = await resolveInFolder(folder, path).catch(ignored("the tool reports the error"));
  const file = real && relative(folder, real);
  return file?.split(sep).some((name) => GIT_FOLDER.test(name)) ? file : undefined;
}

/** Like `resolveInFolder`, but keeps the last segment if it is a symbolic link. Rejects the folder itself. */
export async function resolveEntryInFolder(folder: string, path: string): Promise<string> {
  const entry = resolve(folder, path);
  if (entry === folder) throw new Error("it is the project's folder itself");
  return join(await resolveInFolder(folder, dirname(entry)), basename(entry));
}

/** Returns the lines that contain the text, as "path:line: text". Does not follow symbolic links. */
export async function searchFolder(folder: string, text: string, signal: AbortSignal): Promise<string[]> {
  const matches: string[] = [];
  const visit = async (path: string): Promise<void> => {
    signal.throwIfAborted();
    if (matches.length > MAX_MATCHES) return;
    const stats = await lstat(path).catch(ignored("a file that was deleted since its folder was listed is skipped"));
    if (stats?.isDirectory()) {
      const names = await readdir(path).catch(ignored("a folder that cannot be read is skipped", []));
      for (const name of names.sort()) if (!SKIPPED.has(name)) await visit(join(path, name));
    } else if (stats?.isFile() && stats.size <= MAX_SEARCHED_BYTES) {
      const content = await readText(path, stats.size).catch(ignored("a file that cannot be read is skipped"));
      if (!content?.includes(text)) return;
      for (const [index, line] of content.split("\n").entries()) {
        if (matches.length > MAX_MATCHES) return;
        if (line.includes(text)) matches.push(`${relative(folder, path)}:${index + 1}: ${line.trim().slice(0, 200)}`);
      }
    }
  };
  await requireFolder(folder);
  await visit(folder);
  if (matches.length > MAX_MATCHES) matches.splice(MAX_MATCHES, matches.length, "… and more");
  return matches;
}

/** Reads a text file. Returns undefined for other files. */
async function readText(path: string, size: number): Promise<string | undefined> {
  const canBeText = size <= SAMPLED_BYTES || (await beginsWithText(path));
  return canBeText ? fileText(await readFile(path)) : undefined;
}

/** Returns the text of a file's bytes, which may be in an older encoding; undefined if they are not text. */
export function fileText(bytes: Buffer): string | undefined {
  if (!isUtf8(bytes)) return decodeText(bytes);
  return bytes.includes(0) ? undefined : bytes.toString("utf8"); // Logs may contain other control characters.
}

async function beginsWithText(path: string): Promise<boolean> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(SAMPLE_BYTES));
    return isText(buffer.subarray(0, bytesRead));
  } finally {
    await file.close();
  }
}

/**
 * Returns the real path of a file that may not exist yet. Rejects dangling links, because writing would follow them.
 */
async function realPathOf(path: string): Promise<string> {
  const isMissing = !(await lstat(path).catch(ignored("the path does not exist"))) && dirname(path) !== path;
  return isMissing ? join(await realPathOf(dirname(path)), basename(path)) : realpath(path);
}
