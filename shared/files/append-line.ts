import { appendFileSync, mkdirSync } from "node:fs";
import { dirname } from "node:path";

/**
 * Appends a line to a log file that only its owner can read. The line break is written before the line: if a crash or a
 * full disk cuts a line off, the next one is still intact. Readers must skip empty lines and those that they cannot
 * parse.
 */
export function appendLine(file: string, line: string, { flush = false } = {}): void {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  appendFileSync(file, `\n${line}`, { mode: 0o600, flush });
}
