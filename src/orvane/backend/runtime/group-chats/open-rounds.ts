import { z } from "zod";
import { readEntries, writeEntry } from "@/lib/drafts/stored-entries";
import type { StoredKey } from "@/lib/storage/stored-keys";

const roundSchema = z.object({
  /** The user's message that the bots answer. */
  messageId: z.string(),
  /** The bot that has got the message and may still be answering. */
  askedId: z.string().optional(),
  /** The bots that are still to be asked, in order. */
  nextIds: z.array(z.string()),
  /** When this was noted, in milliseconds since the epoch. */
  at: z.number(),
});

export type OpenRound = Readonly<z.infer<typeof roundSchema>>;

/**
 * The unfinished rounds that pages of this device run, by room thread id. They are kept outside the rooms, which sync:
 * another device must not run them too. They survive a crash like drafts.
 */
const KEY: StoredKey = "orvanebot.roomRounds.v1";

export function readOpenRounds(): Readonly<Record<string, OpenRound>> {
  const rounds = Object.entries(readEntries(KEY)).flatMap(([threadId, entry]) => {
    const round = roundSchema.safeParse(entry).data;
    return round ? [[threadId, round] as const] : [];
  });
  return Object.fromEntries(rounds);
}

export function noteOpenRound(threadId: string, round: Omit<OpenRound, "at">): void {
  writeEntry(KEY, threadId, { ...round, at: Date.now() });
}

export function forgetOpenRounds(threadIds: readonly string[]): void {
  const rounds = readEntries(KEY);
  for (const threadId of threadIds) if (Object.hasOwn(rounds, threadId)) writeEntry(KEY, threadId, undefined);
}
