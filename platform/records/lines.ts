import { existsSync, readFileSync } from "node:fs";

/** Yields the lines of a file; none if it does not exist. Reads line by line, because a string cannot exceed 512 MB. */
export function* linesOf(file: string): Generator<string> {
  const bytes = existsSync(file) ? readFileSync(file) : Buffer.alloc(0);
  for (let start = 0; start < bytes.length; ) {
    const lineBreak = bytes.indexOf("\n", start);
    const end = lineBreak < 0 ? bytes.length : lineBreak;
    yield bytes.toString("utf8", start, end);
    start = end + 1;
  }
}
