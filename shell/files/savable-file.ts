import { type BigIntStats, constants } from "node:fs";
import { type FileHandle, open, realpath, rm, stat, writeFile } from "node:fs/promises";
import { basename, isAbsolute, join, sep } from "node:path";
import { fileURLToPath } from "node:url";
import { isNetworkPath } from "@shared/links/new-thread-link";

/** The folder in the user's home where bots store the files they create. */
const BOTS_FOLDER = ".opennibbbot";

const CHUNK_BYTES = 1024 * 1024;
const NOT_OURS = "Only files created by your bots can be saved";

export interface SavableFile {
  readonly name: string;
  /** Copies the validated file, even if its path has been replaced since. Fails with EEXIST rather than overwriting. */
  copyTo(path: string): Promise<void>;
}

/**
 * Opens a file named in a bot's message and keeps it open while `work` runs. The path comes from a model, so only files
 * whose real path is inside the bots' folder are accepted. Error messages are meant for the user.
 */
export async function withSavableFile<Result>(
  named: unknown,
  home: string,
  work: (file: SavableFile) => Promise<Result>,
): Promise<Result> {
  const { path, checked } = await resolveSavablePath(named, home);
  // O_NOFOLLOW: do not follow a symlink that replaced the file after the check.
  const handle = await open(path, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0));
  try {
    if (!isSameFile(await handle.stat({ bigint: true }), checked)) fail("That file changed while it was being opened");
    return await work({
      name: basename(path),
      copyTo: (target) => copyContent(target, handle),
    });
  } finally {
    await handle.close();
  }
}

async function resolveSavablePath(named: unknown, home: string): Promise<{ path: string; checked: BigIntStats }> {
  const requestedPath = readPath(named);
  if (isNetworkPath(requestedPath) && !requestedPath.startsWith(home)) fail(NOT_OURS);
  const root = await realpath(join(home, BOTS_FOLDER)).catch(() => fail(NOT_OURS));
  const path = await realpath(requestedPath).catch(() => fail("That file no longer exists"));
  if (!path.startsWith(root + sep)) fail(path === root ? "That path is not a file" : NOT_OURS);
  const checked = await stat(path, { bigint: true });
  if (!checked.isFile()) fail("That path is not a file");
  return { path, checked };
}

function readPath(named: unknown): string {
  if (typeof named !== "string" || named.trim() === "") fail("A file path is required");
  try {
    const path = /^file:\/\//i.test(named) ? fileURLToPath(named) : named;
    if (isAbsolute(path)) return path;
  } catch {
    // Not a valid local file URL.
  }
  return fail("That file path is invalid");
}

/**
 * Copies the whole file. Deletes an incomplete copy, for example when the disk is full, because it would look complete.
 */
async function copyContent(target: string, source: FileHandle): Promise<void> {
  const copy = await open(target, "wx");
  try {
    await writeFile(copy, readChunks(source));
  } catch (error) {
    await rm(target, { force: true });
    throw error;
  } finally {
    await copy.close();
  }
}

/** Yields the content in chunks. Reads by position, so every call starts at the first byte. */
async function* readChunks(handle: FileHandle): AsyncGenerator<Uint8Array> {
  for (let position = 0; ; ) {
    const { bytesRead, buffer } = await handle.read(Buffer.alloc(CHUNK_BYTES), 0, CHUNK_BYTES, position);
    if (bytesRead === 0) return;
    yield buffer.subarray(0, bytesRead);
    position += bytesRead;
  }
}

/** On Windows a stat by path reports no device, so a missing `dev` counts as a match. */
function isSameFile(opened: BigIntStats, checked: BigIntStats): boolean {
  return opened.ino === checked.ino && (!opened.dev || !checked.dev || opened.dev === checked.dev);
}

function fail(message: string): never {
  throw new Error(message);
}
