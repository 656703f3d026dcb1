import { appendFileSync, mkdirSync } from "node:fs";
import { dirname } from "node:path";

/**
 * Appends a line to a log that only its owner can read. The line break comes first, so that a line that a crash or a full
 * disk has cut off cannot spoil the next one. Readers skip empty lines and those that they cannot parse.
 */
export function appendLine(file: string, line: string, { flush = false } = {}): void {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  appendFileSync(file, `\n${line}`, { mode: 0o600, flush });
}
