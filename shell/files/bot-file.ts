import { type BigIntStats, constants } from "node:fs";
import { type FileHandle, open, realpath, stat, writeFile } from "node:fs/promises";
import { basename, isAbsolute, join, sep } from "node:path";
import { fileURLToPath } from "node:url";

/** Where bots keep what they make on this computer, in the person's home folder. */
const BOTS_FOLDER = ".opennibbbot";

const CHUNK_BYTES = 1024 * 1024;
const NOT_OURS = "Only files created by your bots can be saved";

export interface BotFile {
  readonly name: string;
  /** Copies the file that was checked, whatever lies at its path by now. Fails with EEXIST instead of replacing. */
  copyTo(path: string): Promise<void>;
}

/**
 * Opens a file that a bot's message names, for as long as the work takes. The path was written by a model, so only
 * files that really lie in the bots' folder are let through; a refusal is a sentence for the person.
 */
export async function withBotFile<Result>(
  named: unknown,
  home: string,
  work: (file: BotFile) => Promise<Result>,
): Promise<Result> {
  const { path, checked } = await findBotFile(named, home);
  // A link put in the file's place after the check is not followed.
  const handle = await open(path, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0));
  try {
    if (!isSameFile(await handle.stat({ bigint: true }), checked))
      refuse("That file changed while it was being opened");
    return await work({
      name: basename(path),
      copyTo: (target) => writeFile(target, readChunks(handle), { flag: "wx" }),
    });
  } finally {
    await handle.close();
  }
}

async function findBotFile(named: unknown, home: string): Promise<{ path: string; checked: BigIntStats }> {
  const asked = readPath(named);
  const root = await realpath(join(home, BOTS_FOLDER)).catch(() => refuse(NOT_OURS));
  const path = await realpath(asked).catch(() => refuse("That file no longer exists"));
  if (!path.startsWith(root + sep)) refuse(path === root ? "That path is not a file" : NOT_OURS);
  const checked = await stat(path, { bigint: true });
  if (!checked.isFile()) refuse("That path is not a file");
  return { path, checked };
}

function readPath(named: unknown): string {
  if (typeof named !== "string" || named.trim() === "") refuse("A file path is required");
  try {
    const path = /^file:\/\//i.test(named) ? fileURLToPath(named) : named;
    if (isAbsolute(path)) return path;
  } catch {
    // no address of a file on this computer
  }
  return refuse("That file path is invalid");
}

/** From the first byte, however often it is asked for. */
async function* readChunks(handle: FileHandle): AsyncGenerator<Uint8Array> {
  for (let position = 0; ; ) {
    const { bytesRead, buffer } = await handle.read(Buffer.alloc(CHUNK_BYTES), 0, CHUNK_BYTES, position);
    if (bytesRead === 0) return;
    yield buffer.subarray(0, bytesRead);
    position += bytesRead;
  }
}

/** Windows names no volume for a file that is asked about by its path. */
function isSameFile(opened: BigIntStats, checked: BigIntStats): boolean {
  return opened.ino === checked.ino && (!opened.dev || !checked.dev || opened.dev === checked.dev);
}

function refuse(sentence: string): never {
  throw new Error(sentence);
}
