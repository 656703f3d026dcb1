/** Collapses white space as a page does, and keeps line breaks and single blank lines. */
export function cleanText(text: string): string {
  const lines = text
    .replace(/[ \t\f\r\u00a0]+/g, " ")
    .split("\n")
    .map((line) => line.trim());
  return lines
    .filter((line, index) => line !== "" || lines[index - 1])
    .join("\n")
    .trim();
}
