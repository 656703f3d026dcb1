import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";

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
 * another device must not run them too.
 */
const KEY = "orvanebot.roomRounds.v1";

export function readOpenRounds(): Readonly<Record<string, OpenRound>> {
  return readStored(KEY, z.record(z.string(), roundSchema), {});
}

export function noteOpenRound(threadId: string, round: Omit<OpenRound, "at">): void {
  writeStored(KEY, { ...readOpenRounds(), [threadId]: { ...round, at: Date.now() } });
}

export function forgetOpenRounds(threadIds: readonly string[]): void {
  const rounds = Object.entries(readOpenRounds());
  const others = rounds.filter(([threadId]) => !threadIds.includes(threadId));
  if (others.length < rounds.length) writeStored(KEY, Object.fromEntries(others));
}
