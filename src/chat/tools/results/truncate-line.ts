/** The maximum line length, which is more than any view can show. */
const LIMIT = 2000;

/** Truncates a long line. A single line can be megabytes long, and the browser would lay out all of it. */
export function truncateLine(line: string): string {
  return line.length > LIMIT ? `${line.slice(0, LIMIT)}…` : line;
}
