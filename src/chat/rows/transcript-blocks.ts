import type { ChatMessage } from "@/lib/records/message";

/** A range of messages that is rendered, memoised and virtualised as a unit. */
export interface TranscriptBlock {
  readonly key: string;
  /** The message just before the block, whether or not it is rendered. */
  readonly before?: ChatMessage;
  readonly messages: readonly ChatMessage[];
}

/** A block ends at the first user message after this many messages, or where a known block starts. */
const BLOCK_SIZE = 20;

/** Splits a transcript into blocks, reusing those from its previous call. */
export type BlockCutter = (
  messages: readonly ChatMessage[],
  before: ChatMessage | undefined,
) => readonly TranscriptBlock[];

export function createBlockCutter(): BlockCutter {
  let known: readonly TranscriptBlock[] = [];
  /**
   * React keys by message id, for the messages that were the thread's first one when they were rendered. The key of a
   * user message depends on the message before it, which changes here when older messages load. These messages keep
   * their key, so that they do not remount.
   */
  let firstKeys = new Map<string, string>();
  return (messages, before) => {
    firstKeys = new Map([...firstKeys].filter(([id]) => messages.some((message) => message.id === id)));
    const [first] = messages;
    if (first && !before && !firstKeys.has(first.id)) {
      firstKeys.set(first.id, firstKeys.size > 0 ? first.id : rowKey(first, undefined));
    }
    known = cutBlocks(messages, before, known, firstKeys);
    return known;
  };
}

/**
 * Splits a transcript into blocks at user messages. Known boundaries are kept, and an unchanged block keeps its
 * identity. A streaming reply therefore re-renders only its own block, and loading history re-renders no existing
 * block.
 */
function cutBlocks(
  messages: readonly ChatMessage[],
  before: ChatMessage | undefined,
  known: readonly TranscriptBlock[],
  firstKeys: ReadonlyMap<string, string>,
): readonly TranscriptBlock[] {
  const knownByKey = new Map(known.map((block) => [block.key, block]));
  const previousOf = (index: number) => messages[index - 1] ?? before;
  const keyOf = (message: ChatMessage, index: number) =>
    firstKeys.get(message.id) ?? rowKey(message, previousOf(index));
  const beginsBlock = (message: ChatMessage, index: number, size: number) =>
    (size >= BLOCK_SIZE && message.role === "user") || knownByKey.has(keyOf(message, index));

  const blocks: TranscriptBlock[] = [];
  let start = 0;
  for (let first = messages[start]; first; first = messages[start]) {
    const key = keyOf(first, start);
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

/** The number of messages at the start of `one` that `other` also has from index `start` on. */
function sharedLength(one: readonly ChatMessage[], other: readonly ChatMessage[], start: number): number {
  let length = 0;
  while (length < one.length && one[length] === other[start + length]) length += 1;
  return length;
}

/**
 * A row's React key. User messages are keyed by position, so that another version, or the confirmed copy of an
 * optimistic message, reuses the same element.
 */
export function rowKey({ id, role, kind }: ChatMessage, previous: ChatMessage | undefined): string {
  return role === "user" && kind === "text" ? `after ${previous?.id ?? "nothing"}` : id;
}
