/** More characters than any view can show of one line. */
const LIMIT = 2000;

/** A single line can be megabytes long, and the browser would lay out all of it. */
export function truncateLine(line: string): string {
  return line.length > LIMIT ? `${line.slice(0, LIMIT)}…` : line;
}
