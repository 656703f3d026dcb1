import type { ChatMessage } from "./message";

/** A search result: a message, or a thread whose title matched. */
export interface SearchHit {
  /** The bot that owns the thread; missing if a group does. */
  readonly botId?: string;
  readonly groupId?: string;
  readonly name: string;
  readonly threadId: string;
  /** The thread's title, if the thread is listed. */
  readonly task?: string;
  /** Empty for a thread whose title matched and whose first message is not loaded. */
  readonly messageId: string;
  readonly role: ChatMessage["role"];
  readonly kind: ChatMessage["kind"] | "thread";
  readonly at: number;
  readonly snippet: string;
  /** The position of the match within the snippet, in characters. */
  readonly matchStart: number;
  readonly matchLength: number;
  readonly onActivePath: boolean;
}

export interface SearchResponse {
  readonly hits?: readonly SearchHit[];
  /** Whether the searched threads may have messages that are not loaded, and so not searched. */
  readonly isPartial?: boolean;
}

/** The matched text within the message; undefined if the thread's title matched. */
export function matchedText({ kind, snippet, matchStart, matchLength }: SearchHit): string | undefined {
  return kind === "thread" ? undefined : snippet.slice(matchStart, matchStart + matchLength);
}
