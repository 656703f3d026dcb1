/** More of one line than any view shows. */
const LIMIT = 2000;

/** As much of a line as can be seen: a file may hold megabytes in one, and the browser would lay out all of it. */
export function beginningOf(line: string): string {
  return line.length > LIMIT ? `${line.slice(0, LIMIT)}…` : line;
}
