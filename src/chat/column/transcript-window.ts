import type { ChatMessage } from "@/lib/records/message";

/** How many messages are drawn at first, and how many more each time. */
export const TRANSCRIPT_WINDOW = 120;

/** The part of a transcript that is drawn. It is told by its messages, so that it holds whatever comes before them. */
export interface TranscriptWindow {
  readonly first: ChatMessage;
  /** Without one the window is open: what comes is in it. */
  readonly last?: ChatMessage;
}

export interface TranscriptSlice {
  readonly visible: readonly ChatMessage[];
  readonly hiddenCount: number;
  readonly laterCount: number;
}

/** Opens on the newest messages; nothing while there are none. */
export function latestWindow(messages: readonly ChatMessage[]): TranscriptWindow | undefined {
  const first = messages[Math.max(0, messages.length - TRANSCRIPT_WINDOW)];
  return first && { first };
}

/** Opens on the messages around one of them. */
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

/** A window whose first message is gone shows the newest ones. */
function boundsOf(messages: readonly ChatMessage[], { first, last }: TranscriptWindow) {
  const found = placeOf(messages, first);
  const start = found < 0 ? Math.max(0, messages.length - TRANSCRIPT_WINDOW) : found;
  const lastPlace = last ? placeOf(messages, last) : -1;
  return { start, end: lastPlace < start ? messages.length : lastPlace + 1 };
}

/** Another version of a question has its place. */
function placeOf(messages: readonly ChatMessage[], { id, role, parentId = null }: ChatMessage): number {
  const place = messages.findLastIndex((message) => message.id === id);
  if (place >= 0 || role !== "user") return place;
  return messages.findIndex((message) => message.role === role && (message.parentId ?? null) === parentId);
}
