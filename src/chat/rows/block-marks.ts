import type { ChatMessage } from "@/lib/records/message";
import type { TranscriptBlock } from "./transcript-blocks";

/** The ids of the messages that need special rendering. */
export interface MessageMarks {
  /** Rows from this message on are not collapsed. */
  readonly anchorId?: string;
  readonly streamingId?: string;
  /** The bot's last text message. */
  readonly lastAnswerId?: string;
  readonly lastId?: string;
  readonly editedId?: string;
  /** The message about to be scrolled to. */
  readonly focusedId?: string;
  /** The first unread message. The id moves to `formerlyNewId` while the divider fades. */
  readonly newId?: string;
  readonly formerlyNewId?: string;
}

/** The marks within one block. Most blocks have none, so they do not re-render when a mark moves. */
export interface BlockMarks extends MessageMarks {
  /** Whether this is the first rendered block. */
  readonly isFirst?: boolean;
}

const NO_MARKS: BlockMarks = {};

/** Assigns each mark to the block that contains its message. The anchor also goes to all later blocks. */
export function assignMarksToBlocks(
  blocks: readonly TranscriptBlock[],
  { anchorId, ...marks }: MessageMarks,
): readonly BlockMarks[] {
  const marked: BlockMarks[] = blocks.map((_, index) => (index === 0 ? { isFirst: true } : NO_MARKS));
  const blockIndexOf = (id: string) =>
    blocks.findLastIndex(({ messages }) => messages.some((message) => message.id === id));
  for (const [name, id] of Object.entries(marks)) {
    const index = id === undefined ? -1 : blockIndexOf(id);
    if (index >= 0) marked[index] = { ...marked[index], [name]: id };
  }
  if (anchorId === undefined) return marked;
  const anchored = blockIndexOf(anchorId);
  return marked.map((own, index) => (index < anchored ? own : { ...own, anchorId }));
}

/** Returns the anchor, or undefined if it lies after the rendered messages, which then collapse as usual. */
export function anchorWithin(
  rendered: readonly ChatMessage[],
  transcript: readonly ChatMessage[],
  anchorId: string | undefined,
): string | undefined {
  const lastId = rendered.at(-1)?.id;
  const lower = transcript.findLast(({ id }) => id === lastId || id === anchorId);
  return lower?.id === lastId ? anchorId : undefined;
}
