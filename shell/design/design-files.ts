/* File operations for folders that other programs read and write at the same time. */
import { readFile, rename, rm, stat, writeFile } from "node:fs/promises";
import { basename } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

/** What Windows reports while another program, such as a virus scanner or a sync client, briefly holds a file. */
const TRANSIENT = ["EPERM", "EACCES", "EBUSY"];
/** The waits between attempts, in milliseconds. */
const RENAME_RETRIES = [40, 80, 120, 200, 300, 400, 500];

export const TEMPORARY_SUFFIX = ".tmp";

type Wait = (milliseconds: number) => Promise<unknown>;

/** Reads a UTF-8 file; undefined if it is missing or not a plain file. */
export async function readText(file: string, maxBytes: number): Promise<string | undefined> {
  const bytes = await readBytes(file, maxBytes, `${basename(file)} is too large to open`);
  return bytes && new TextDecoder().decode(bytes);
}

/** Reads a file; undefined if it is missing or not a plain file. */
export async function readBytes(file: string, maxBytes: number, tooLarge: string): Promise<Buffer | undefined> {
  const entry = await stat(file).catch(ignoreCode("ENOENT"));
  if (!entry?.isFile()) return undefined;
  if (entry.size > maxBytes) throw new Error(tooLarge);
  return readFile(file).catch(ignoreCode("ENOENT"));
}

/**
 * Replaces a file so that readers see the old or the new content, never a part. It gets ordinary permissions. `mayReplace`
 * is asked at the last moment; if it says no, the file stays as it is. Resolves to whether the file was replaced.
 */
export async function writeAtomic(
  file: string,
  content: string | Uint8Array,
  mayReplace?: () => Promise<boolean>,
): Promise<boolean> {
  const unique = Date.now().toString(36) + Math.random().toString(36).slice(2, 8);
  const temporary = `${file}.${process.pid}.${unique}${TEMPORARY_SUFFIX}`;
  try {
    await writeFile(temporary, content, { flag: "wx" });
    if (mayReplace && !(await mayReplace())) {
      await rm(temporary, { force: true });
      return false;
    }
    await renameWithRetry(temporary, file);
    return true;
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {}); // The failed write is the error to report.
    throw error;
  }
}

export function renameWithRetry(
  source: string,
  target: string,
  options: { rename?: typeof rename; wait?: Wait } = {},
): Promise<void> {
  return retryTransient(() => (options.rename ?? rename)(source, target), options.wait);
}

/** A missing file is no error. */
export function removeWithRetry(file: string, options: { remove?: typeof rm; wait?: Wait } = {}): Promise<void> {
  return retryTransient(() => (options.remove ?? rm)(file, { force: true }), options.wait);
}

/** Returns a rejection handler that turns one system error code into undefined. */
export function ignoreCode(code: string): (error: unknown) => undefined {
  return (error) => {
    if (codeOf(error) !== code) throw error;
  };
}

async function retryTransient(operation: () => Promise<void>, wait: Wait = sleep): Promise<void> {
  for (const delay of RENAME_RETRIES) {
    try {
      return await operation();
    } catch (error) {
      if (!TRANSIENT.includes(codeOf(error))) throw error;
      await wait(delay);
    }
  }
  return operation();
}

function codeOf(error: unknown): string {
  return error instanceof Error && "code" in error ? String(error.code) : "";
}
