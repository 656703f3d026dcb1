import { z } from "zod";
import type { Bot } from "@/lib/records/bot";
import { readStored, writeStored } from "@/lib/storage/stored";

const LAST_CONVERSATION_KEY = "orvanebot.lastConversation.v1";

/** The bot or room that is open, with the bot's thread. */
export interface Conversation {
  readonly id: string;
  readonly threadId?: string;
}

const storedConversation = z
  .object({ id: z.string(), threadId: z.string().optional().catch(undefined) })
  .transform(({ id, threadId }): Conversation | null => {
    if (!id.trim()) return null;
    return threadId?.trim() ? { id, threadId } : { id };
  });

/** The conversation that was last open, persisted across restarts. */
export function readLastConversation(): Conversation | null {
  return readStored<Conversation | null>(LAST_CONVERSATION_KEY, storedConversation, null);
}

export function saveLastConversation(conversation: Conversation): void {
  writeStored(LAST_CONVERSATION_KEY, conversation);
}

export function currentConversation(state: {
  readonly selectedId: string;
  readonly bots: readonly Pick<Bot, "id" | "threadId">[];
}): Conversation | null {
  const { selectedId, bots } = state;
  if (!selectedId) return null;
  const threadId = bots.find(({ id }) => id === selectedId)?.threadId;
  return threadId ? { id: selectedId, threadId } : { id: selectedId };
}

/** Query parameters for the bots request that make it include this conversation's messages. */
export function resumeQuery(conversation: Conversation | null): string {
  if (!conversation) return "";
  const { id, threadId } = conversation;
  return `&open=${encodeURIComponent(id)}${threadId ? `&thread=${encodeURIComponent(threadId)}` : ""}`;
}
