import { constants, renameSync, rmSync, type Stats, statSync, writeFileSync } from "node:fs";
import { access, open, rename, rm, stat } from "node:fs/promises";
import { setTimeout as sleep } from "node:timers/promises";
import { ignoreCode } from "@shared/errors/ignore-code";
import { ignored } from "@shared/errors/ignored";

/** The errors that Windows reports while another program, such as a virus scanner or a sync client, has a file open. */
const TRANSIENT = ["EPERM", "EACCES", "EBUSY"];
/** The delays between attempts to rename or delete a file, in milliseconds. */
const RENAME_RETRIES = [40, 80, 120, 200, 300, 400, 500];

/** The ending of temporary files. Functions that watch a folder ignore files with this ending. */
export const TEMPORARY_SUFFIX = ".tmp";

type Wait = (milliseconds: number) => Promise<unknown>;

/**
 * Replaces one of the app's own files atomically, so that after a crash it has either the old or the new content. Only
 * its owner can read it. Without `flush`, the content may be lost in a power failure, but the call does not wait for
 * the disk.
 */
export function writeFileAtomically(file: string, content: string | Uint8Array, { flush = true } = {}): void {
  const draft = `${file}.new`;
  try {
    rmSync(draft, { force: true });
    writeFileSync(draft, content, { flag: "wx", mode: 0o600, flush });
    renameWithRetrySync(draft, file);
  } catch (error) {
    rmSync(draft, { force: true });
    throw error;
  }
}

/**
 * Replaces one of the app's own JSON files, even if the disk is full. The file is then overwritten in place, which
 * needs no additional space unless the text has become much longer. Use this only for changes that must not wait,
 * because a crash during the write can damage the file.
 */
export function writeFileOnFullDisk(file: string, json: string): void {
  try {
    writeFileAtomically(file, json);
  } catch {
    const padding = statSync(file).size - Buffer.byteLength(json);
    writeFileSync(file, json + " ".repeat(Math.max(0, padding)), { flag: "r+", flush: true });
  }
}

interface ReplaceOptions {
  /**
   * The file's permissions. By default, an existing file keeps its permissions and a new one gets the system's default.
   */
  readonly mode?: number;
  /**
   * Called just before the file is replaced. If the result is false, the file stays unchanged. A synchronous check
   * leaves other programs no time to write the file between the check and the replacement.
   */
  readonly mayReplace?: () => boolean | Promise<boolean>;
}

/**
 * Replaces a user's file atomically: it has either the old or the new content, even after a crash, a power failure or
 * an error such as a full disk. If the path is a symlink, the link itself is replaced, so resolve the path first.
 * Resolves to whether the file was replaced.
 */
export async function replaceFile(
  file: string,
  content: string | Uint8Array,
  { mode, mayReplace }: ReplaceOptions = {},
): Promise<boolean> {
  const unique = Date.now().toString(36) + Math.random().toString(36).slice(2, 8);
  const temporary = `${file}.${process.pid}.${unique}${TEMPORARY_SUFFIX}`;
  try {
    const existing = await stat(file).catch(ignoreCode("ENOENT"));
    // Check the permission first, because a rename replaces write-protected files too.
    if (existing) await access(file, constants.W_OK);
    const permissions = mode ?? (existing && existing.mode & 0o777);
    await writeNewFile(temporary, content, permissions, existing);
    const isReplaced = await retryTransient(async () => {
      if (!mayReplace) await rename(temporary, file);
      else if (await mayReplace()) renameSync(temporary, file);
      else return false;
      return true;
    });
    if (!isReplaced) await rm(temporary, { force: true });
    return isReplaced;
  } catch (error) {
    await rm(temporary, { force: true }).catch(ignored("the failed write is the error to report"));
    throw error;
  }
}

/**
 * Creates a file with the permissions and the group of the file that it will replace. If this process runs as root, the
 * new file also gets the same owner. Other users get access only once it has the right group. After the file has been
 * created, its path is not used again: a program in a sandbox may have put a link to one of the host's files there.
 */
async function writeNewFile(
  path: string,
  content: string | Uint8Array,
  permissions: number | undefined,
  replaced: Stats | undefined,
): Promise<void> {
  const file = await open(path, "wx", permissions && permissions & 0o700);
  try {
    await file.writeFile(content);
    await file.sync();
    const own = await file.stat();
    let mode = permissions;
    if (replaced && (own.uid !== replaced.uid || own.gid !== replaced.gid)) {
      const owner = process.getuid?.() === 0 ? replaced.uid : own.uid;
      await file.chown(owner, replaced.gid).catch(() => {
        if (own.gid !== replaced.gid) mode = mode && mode & ~0o070; // These bits were meant for another group.
      });
    }
    // Set the permissions again, because the process's umask may have removed some.
    if (mode !== undefined) await file.chmod(mode);
  } finally {
    await file.close();
  }
}

export function renameWithRetry(
  source: string,
  target: string,
  options: { rename?: typeof rename; wait?: Wait } = {},
): Promise<void> {
  return retryTransient(() => (options.rename ?? rename)(source, target), options.wait);
}

/** Deletes a file, and tries again if another program has it open. A missing file is no error. */
export function removeWithRetry(file: string, options: { remove?: typeof rm; wait?: Wait } = {}): Promise<void> {
  return retryTransient(() => (options.remove ?? rm)(file, { force: true }), options.wait);
}

async function retryTransient<Result>(operation: () => Promise<Result>, wait: Wait = sleep): Promise<Result> {
  for (const delay of RENAME_RETRIES) {
    try {
      return await operation();
    } catch (error) {
      if (!isTransient(error)) throw error;
      await wait(delay);
    }
  }
  return operation();
}

function renameWithRetrySync(source: string, target: string): void {
  for (const delay of RENAME_RETRIES) {
    try {
      renameSync(source, target);
      return;
    } catch (error) {
      if (!isTransient(error)) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, delay);
    }
  }
  renameSync(source, target);
}

function isTransient(error: unknown): boolean {
  return error instanceof Error && "code" in error && TRANSIENT.includes(String(error.code));
}
