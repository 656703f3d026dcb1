import type { ChatMessage } from "@/lib/records/message";

/** A stretch of a transcript that is drawn, and passed over, as one. */
export interface TranscriptBlock {
  readonly key: string;
  /** The message before it, shown or not. */
  readonly before?: ChatMessage;
  readonly messages: readonly ChatMessage[];
}

/** How many messages a block has at least, unless another one begins after it. */
const BLOCK_SIZE = 40;

/** Cuts a transcript anew each time it has changed, along the known blocks. */
export type BlockCutter = (
  messages: readonly ChatMessage[],
  before: ChatMessage | undefined,
) => readonly TranscriptBlock[];

export function createBlockCutter(): BlockCutter {
  let known: readonly TranscriptBlock[] = [];
  return (messages, before) => {
    known = cutBlocks(messages, before, known);
    return known;
  };
}

/**
 * Cuts a transcript into blocks, each beginning with a question. Where a block has begun, one goes on beginning, and a
 * block of the same messages stays the same object: so a growing reply costs the same at the end of a long thread as in
 * a new one, and earlier messages leave everything below them as it is.
 */
export function cutBlocks(
  messages: readonly ChatMessage[],
  before: ChatMessage | undefined,
  known: readonly TranscriptBlock[],
): readonly TranscriptBlock[] {
  const knownByKey = new Map(known.map((block) => [block.key, block]));
  const previousOf = (index: number) => messages[index - 1] ?? before;
  const beginsBlock = (message: ChatMessage, index: number, size: number) =>
    (size >= BLOCK_SIZE && message.role === "user") || knownByKey.has(rowKey(message, previousOf(index)));

  const blocks: TranscriptBlock[] = [];
  let start = 0;
  for (let first = messages[start]; first; first = messages[start]) {
    const key = rowKey(first, previousOf(start));
    const same = knownByKey.get(key);
    const shared = same ? sharedLength(same.messages, messages, start) : 0;
    let end = start + Math.max(1, shared);
    for (let next = messages[end]; next && !beginsBlock(next, end, end - start); next = messages[end]) end += 1;
    const isSame = same?.before === previousOf(start) && shared === end - start && shared === same?.messages.length;
    blocks.push(isSame && same ? same : { key, before: previousOf(start), messages: messages.slice(start, end) });
    start = end;
  }
  return blocks;
}

/** How many messages of a block stand unchanged at a place of a transcript. */
function sharedLength(one: readonly ChatMessage[], other: readonly ChatMessage[], start: number): number {
  let length = 0;
  while (length < one.length && one[length] === other[start + length]) length += 1;
  return length;
}

/** What a row is known by as it is drawn again. Versions of a question take each other's place, and so do sent copies. */
export function rowKey({ id, role, kind }: ChatMessage, previous: ChatMessage | undefined): string {
  return role === "user" && kind === "text" ? `after ${previous?.id ?? "nothing"}` : id;
}
