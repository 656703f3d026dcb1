import { withoutOverwrittenText } from "@shared/values/without-overwritten-text";

const INPUT_LIMIT = 4000;

export const SUMMARY_LIMIT = 120;

export function truncateText(text: string, limit: number): string {
  return text.length > limit ? `${text.slice(0, limit - 1)}…` : text;
}

/** A value as truncated JSON; undefined if it is missing or cannot be serialized. */
export function jsonInputText(value: unknown): string | undefined {
  const text = toTruncatedJson(value, INPUT_LIMIT);
  return text && text.length > INPUT_LIMIT ? `${text.slice(0, INPUT_LIMIT)}…` : text;
}

/**
 * Serializes a value to JSON. Only the first `limit` characters are exact: longer strings are cut first, because a
 * tool's input may hold whole files.
 */
export function toTruncatedJson(value: unknown, limit: number): string | undefined {
  try {
    return JSON.stringify(value, (_, inner) =>
      typeof inner === "string" && inner.length > limit ? inner.slice(0, limit + 1) : inner,
    );
  } catch {
    return undefined;
  }
}

/** A one-line summary of a text. Only its start is scanned, so long texts stay cheap. */
export function summaryOf(text: string): string {
  return truncateText(collapseWhitespace(text.slice(0, 20 * SUMMARY_LIMIT)), SUMMARY_LIMIT);
}

/** Matches the escape sequences that set colors, move the cursor, or set the terminal's title. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: escape sequences begin with one
const TERMINAL_CODES = /\x1b(?:\[[0-?]*[ -/]*[@-~]|\][^\x07\x1b]*(?:\x07|\x1b\\)|[ -/]*[0-~])/g;

/** Removes escape sequences, and text that a carriage return has overwritten, from a command's output. */
export function withoutTerminalCodes(text: string | undefined): string | undefined {
  return text && withoutOverwrittenText(text.replace(TERMINAL_CODES, ""));
}

export function collapseWhitespace(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

export function workspaceRelativePath(path: string): string {
  return path.replace(/^\/workspace\//, "").replace(/^\.\//, "");
}
