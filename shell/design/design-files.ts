import { readFile, stat } from "node:fs/promises";
import { basename } from "node:path";
import { ignoreCode } from "@shared/errors/ignore-code";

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
