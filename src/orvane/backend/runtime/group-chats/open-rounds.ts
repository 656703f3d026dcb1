import { z } from "zod";
import { readEntries, writeEntry } from "@/lib/drafts/stored-entries";
import type { StoredKey } from "@/lib/storage/stored-keys";

const roundSchema = z.object({
  /** The id of the user's message that the bots answer. */
  messageId: z.string(),
  /** Whether a bot has received the message, so that Stop must not return it to the composer. */
  isReceived: z.boolean().optional(),
  /** The id of the bot that was prompted last and may still be answering. */
  askedId: z.string().optional(),
  /** The ids of the bots that have not been prompted yet, in order. */
  nextIds: z.array(z.string()),
  /**
   * For each bot that a reply mentioned, the id of the bot that wrote the reply. The others answer the user's message.
   */
  mentionedBy: z.record(z.string(), z.string()).optional(),
  /** The number of hand-offs between bots that were made after the message. */
  handOffs: z.number().optional(),
  /** When the round was stored, in milliseconds since the epoch. */
  at: z.number(),
});

export type OpenRound = Readonly<z.infer<typeof roundSchema>>;

/**
 * The storage key for unfinished rounds of this device, by thread id. In a round, the bots answer one message in turn.
 * Rounds are not part of the synced group chats, because another device must not run them too. Like drafts, they
 * survive a crash.
 */
const KEY: StoredKey = "orvanebot.roomRounds.v1";

export function readOpenRounds(): Readonly<Record<string, OpenRound>> {
  const rounds = Object.entries(readEntries(KEY)).flatMap(([threadId, entry]) => {
    const round = roundSchema.safeParse(entry).data;
    return round ? [[threadId, round] as const] : [];
  });
  return Object.fromEntries(rounds);
}

export function storeOpenRound(threadId: string, round: Omit<OpenRound, "at">): void {
  writeEntry(KEY, threadId, { ...round, at: Date.now() });
}

export function forgetOpenRounds(threadIds: readonly string[]): void {
  const rounds = readEntries(KEY);
  for (const threadId of threadIds) if (Object.hasOwn(rounds, threadId)) writeEntry(KEY, threadId, undefined);
}
