import type { ChatMessage } from "@/lib/records/message";
import type { TranscriptBlock } from "./transcript-blocks";

/** What is special about messages of a thread, by their ids. */
export interface MessageMarks {
  /** Nothing folds from this message on. */
  readonly anchorId?: string;
  /** Words of it are still coming. */
  readonly streamingId?: string;
  /** The last thing that the bot said. */
  readonly lastAnswerId?: string;
  readonly lastId?: string;
  /** It is being written anew. */
  readonly editedId?: string;
  /** It is about to be shown. */
  readonly focusedId?: string;
  /** The first that has not been seen before, and the one that was it until a moment ago. */
  readonly newId?: string;
  readonly formerlyNewId?: string;
}

/** The marks of one block. Most have none, and so are not drawn again when a mark moves. */
export interface BlockMarks extends MessageMarks {
  /** Nothing stands above it. */
  readonly isFirst?: boolean;
}

const NO_MARKS: BlockMarks = {};

/** Gives each block the marks of its own messages. */
export function markBlocks(
  blocks: readonly TranscriptBlock[],
  { anchorId, ...marks }: MessageMarks,
): readonly BlockMarks[] {
  const marked: BlockMarks[] = blocks.map((_, index) => (index === 0 ? { isFirst: true } : NO_MARKS));
  const place = (id: string) => blocks.findLastIndex(({ messages }) => messages.some((message) => message.id === id));
  for (const [name, id] of Object.entries(marks)) {
    const index = id === undefined ? -1 : place(id);
    if (index >= 0) marked[index] = { ...marked[index], [name]: id };
  }
  if (anchorId === undefined) return marked;
  const anchored = place(anchorId);
  return marked.map((own, index) => (index < anchored ? own : { ...own, anchorId }));
}

/** The anchor, unless it lies below all that is drawn: that folds as ever, wherever the reader has gone meanwhile. */
export function anchorAmong(
  drawn: readonly ChatMessage[],
  transcript: readonly ChatMessage[],
  anchorId: string | undefined,
): string | undefined {
  const lastId = drawn.at(-1)?.id;
  const lower = transcript.findLast(({ id }) => id === lastId || id === anchorId);
  return lower?.id === lastId ? anchorId : undefined;
}
