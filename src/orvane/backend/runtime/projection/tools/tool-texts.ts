const INPUT_LIMIT = 4000;

export const SUMMARY_LIMIT = 120;

export function truncateText(text: string, limit: number): string {
  return text.length > limit ? `${text.slice(0, limit - 1)}…` : text;
}

/** The beginning of a value as JSON; nothing for a missing one, and for one that JSON cannot hold. */
export function jsonInputText(value: unknown): string | undefined {
  const text = jsonOf(value, INPUT_LIMIT);
  return text && text.length > INPUT_LIMIT ? `${text.slice(0, INPUT_LIMIT)}…` : text;
}

/** JSON that is right in its first `limit` characters: long texts inside are cut, since a tool may write whole files. */
export function jsonOf(value: unknown, limit: number): string | undefined {
  try {
    return JSON.stringify(value, (_, inner) =>
      typeof inner === "string" && inner.length > limit ? inner.slice(0, limit + 1) : inner,
    );
  } catch {
    return undefined;
  }
}

/** The beginning of a text on one line. Only as much is looked at as can show. */
export function summaryOf(text: string): string {
  return truncateText(collapsed(text.slice(0, 20 * SUMMARY_LIMIT)), SUMMARY_LIMIT);
}

export function collapsed(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

export function workspaceRelativePath(path: string): string {
  return path.replace(/^\/workspace\//, "").replace(/^\.\//, "");
}
