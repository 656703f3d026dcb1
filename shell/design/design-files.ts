import { readFileSync, statSync } from "node:fs";
import { readFile, stat } from "node:fs/promises";
import { basename } from "node:path";
import { ignoreCode } from "@shared/errors/ignore-code";

/** Reads a UTF-8 file; undefined if it is missing or not a plain file. Throws if it exceeds `maxBytes`. */
export async function readText(file: string, maxBytes: number): Promise<string | undefined> {
  const bytes = await readBytes(file, maxBytes, `${basename(file)} is too large to open`);
  return bytes && new TextDecoder().decode(bytes);
}

/**
 * Whether a file still has the text that an earlier `readText` returned. If that was undefined, the file must still be
 * missing or unreadable.
 */
export function hasText(file: string, maxBytes: number, text: string | undefined): boolean {
  try {
    const entry = statSync(file, { throwIfNoEntry: false });
    const isReadable = entry?.isFile() && entry.size <= maxBytes;
    return text === (isReadable ? new TextDecoder().decode(readFileSync(file)) : undefined);
  } catch {
    return text === undefined;
  }
}

/**
 * Reads a file; undefined if it is missing or not a plain file. If it exceeds `maxBytes`, throws an error with the
 * message `tooLarge`.
 */
export async function readBytes(file: string, maxBytes: number, tooLarge: string): Promise<Buffer | undefined> {
  const entry = await stat(file).catch(ignoreCode("ENOENT"));
  if (!entry?.isFile()) return undefined;
  if (entry.size > maxBytes) throw new Error(tooLarge);
  return readFile(file).catch(ignoreCode("ENOENT"));
}
