import { canMentionAfter, withAsciiAt } from "@shared/rooms/mentions";

/** The partial name or command being typed after "@" or "/". */
export interface TypedQuery {
  /** Index of the "@" or "/" in the text. */
  readonly start: number;
  readonly query: string;
}

const MAX_QUERY_LENGTH = 64;

/** Finds the "@" query that ends at the caret. It may contain spaces, because names do. */
export function mentionQueryAt(text: string, caret: number): TypedQuery | null {
  const line = text.slice(Math.max(0, caret - MAX_QUERY_LENGTH - 2), caret);
  const at = withAsciiAt(line).lastIndexOf("@");
  if (at < 0) return null;
  const query = line.slice(at + 1);
  const start = caret - query.length - 1;
  const isMention = canMentionAfter(text.slice(Math.max(0, start - 2), start));
  return isMention && query.length <= MAX_QUERY_LENGTH && !query.includes("\n") ? { start, query } : null;
}
