/** Trims the text and replaces each run of white space, including line breaks, with one space. */
export function oneLine(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

/** Replaces line breaks with spaces, and leaves other white space as it is. */
export function joinLines(text: string): string {
  return text.replace(/[\r\n]+/g, " ");
}

/** Puts a text on one line and shortens it to `maxLength` characters, including the ellipsis. */
export function clipLine(text: string, maxLength: number): string {
  const line = oneLine(text);
  return line.length > maxLength ? `${line.slice(0, maxLength - 1)}…` : line;
}
