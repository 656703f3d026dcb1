import type { ChatMessage } from "@/lib/records/message";

/** The number of messages rendered at first, and added by each extension. */
export const TRANSCRIPT_WINDOW = 120;

/**
 * The rendered range of a transcript. Its bounds are messages, not indexes, so that prepending history does not shift
 * it.
 */
export interface TranscriptWindow {
  readonly first: ChatMessage;
  /** If omitted, the window is open-ended and includes new messages. */
  readonly last?: ChatMessage;
}

export interface TranscriptSlice {
  readonly visible: readonly ChatMessage[];
  readonly hiddenCount: number;
  readonly laterCount: number;
}

/** A window on the newest messages, or undefined for an empty transcript. */
export function latestWindow(messages: readonly ChatMessage[]): TranscriptWindow | undefined {
  const first = messages[Math.max(0, messages.length - TRANSCRIPT_WINDOW)];
  return first && { first };
}

export function windowAround(messages: readonly ChatMessage[], index: number): TranscriptWindow | undefined {
  const start = Math.max(0, Math.min(index - TRANSCRIPT_WINDOW / 2, messages.length - TRANSCRIPT_WINDOW));
  return closedWindow(messages, start, start + TRANSCRIPT_WINDOW);
}

export function withEarlierMessages(messages: readonly ChatMessage[], window: TranscriptWindow): TranscriptWindow {
  const { start } = boundsOf(messages, window);
  return { ...window, first: messages[Math.max(0, start - TRANSCRIPT_WINDOW)] ?? window.first };
}

export function withLaterMessages(messages: readonly ChatMessage[], window: TranscriptWindow): TranscriptWindow {
  const { start, end } = boundsOf(messages, window);
  return closedWindow(messages, start, end + TRANSCRIPT_WINDOW) ?? window;
}

export function sliceTranscriptWindow(messages: readonly ChatMessage[], window?: TranscriptWindow): TranscriptSlice {
  if (!window) return { visible: [], hiddenCount: 0, laterCount: 0 };
  const { start, end } = boundsOf(messages, window);
  return { visible: messages.slice(start, end), hiddenCount: start, laterCount: messages.length - end };
}

function closedWindow(messages: readonly ChatMessage[], start: number, end: number): TranscriptWindow | undefined {
  const first = messages[start];
  return first && { first, last: end < messages.length ? messages[end - 1] : undefined };
}

/** The window's index range. It falls back to the newest messages if the first one no longer exists. */
function boundsOf(messages: readonly ChatMessage[], { first, last }: TranscriptWindow) {
  const found = indexOfMessage(messages, first);
  const start = found < 0 ? Math.max(0, messages.length - TRANSCRIPT_WINDOW) : found;
  const lastIndex = last ? indexOfMessage(messages, last) : -1;
  return { start, end: lastIndex < start ? messages.length : lastIndex + 1 };
}

/** The message's index. For a user message, another version of it also matches. */
function indexOfMessage(messages: readonly ChatMessage[], { id, role, parentId = null }: ChatMessage): number {
  const index = messages.findLastIndex((message) => message.id === id);
  if (index >= 0 || role !== "user") return index;
  return messages.findIndex((message) => message.role === role && (message.parentId ?? null) === parentId);
}
