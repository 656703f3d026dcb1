import { oneLine } from "@shared/values/one-line";

/** Returns the text on one line, with at most `maxLength` characters and an ellipsis where it was cut. */
export function clipText(text: string, maxLength: number): string {
  const line = oneLine(text);
  return line.length > maxLength ? `${line.slice(0, maxLength).trimEnd()}…` : line;
}
