/** Trims the text and replaces each run of white space, including line breaks, with one space. */
export function oneLine(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

/** The text on one line, with at most `maxLength` characters, of which the last is an ellipsis if it was cut. */
export function clipLine(text: string, maxLength: number): string {
  const line = oneLine(text);
  return line.length > maxLength ? `${line.slice(0, maxLength - 1)}…` : line;
}
