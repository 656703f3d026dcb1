import type { SessionHandle } from "@/orvane/sdk/session/session-handle";
import { sdkClient } from "../../platform/platform-sdk";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { Conversation, type KeptRow, type ListedMessage } from "./conversation";

/**
 * What the page holds of a thread that it works with: its computer, and the copy of its conversation. It begins with
 * the first history, opening or message of the thread and lasts until it is dropped.
 */
export interface LiveThread {
  readonly bot: BotRecord;
  readonly threadId: string;
  readonly handle: SessionHandle;
  readonly conversation: Conversation;
  /** The runtime's own id of the conversation, known once the runtime has answered. */
  opencodeSessionId?: string;
  /** The open event stream of the runtime. */
  stream?: { close(): void };
  /** When the agent was last active before it became idle; 0 while it never has in this page. */
  idleAt: number;
}

const records = new Map<string, LiveThread>();

/** The thread's record, made when there is none. That alone asks nobody for anything. */
export function liveRecordFor(bot: BotRecord, threadId: string): LiveThread {
  const record = records.get(threadId) ?? createLiveThread(bot, threadId);
  records.set(threadId, record);
  return record;
}

/** A record that nobody else finds, for a look at a history. */
export function createLiveThread(bot: BotRecord, threadId: string): LiveThread {
  const handle = sdkClient().session(botIdOf(bot), threadId);
  return { bot, threadId, handle, conversation: new Conversation(), idleAt: 0 };
}

/** Takes in a history that was read. The first one brings back what the backend had added in an earlier page. */
export function takeInHistory(live: LiveThread, history: readonly ListedMessage[]): void {
  const { bot, threadId, conversation } = live;
  const isFirst = conversation.messages.length === 0;
  conversation.merge(history);
  bot.unreadable.delete(threadId);
  conversation.restoreOwnRows(bot.keptRows.get(threadId) ?? []);
  if (isFirst) conversation.placeFirstRows();
  if (records.get(threadId) === live) bot.keptRows.delete(threadId);
}

export function getLiveRecord(threadId: string): LiveThread | undefined {
  return records.get(threadId);
}

/** The id by which every device knows a row that this page may show under another. */
export function storedRowId(threadId: string, shownId: string): string {
  return records.get(threadId)?.conversation.storedId(shownId) ?? shownId;
}

/** Forgets the record, but not what the backend had added. Whoever opened its stream closes that first. */
export function dropLiveRecord(threadId: string): void {
  const live = records.get(threadId);
  live?.bot.keptRows.set(threadId, rowsToKeep(live.bot, threadId));
  records.delete(threadId);
}

/** What the backend had added to a thread, for its next record. A request that is open is told again by the agent. */
export function rowsToKeep({ keptRows }: BotRecord, threadId: string): readonly KeptRow[] {
  const own = records.get(threadId)?.conversation.ownRows ?? [];
  const isSettled = ({ row }: KeptRow) => row.kind !== "options" || row.card.answered || row.card.dismissed;
  return [...(keptRows.get(threadId) ?? []), ...own.filter(isSettled)];
}

/** "provider/model" of the newest answer that names both, as the runtime reports it. A failure is no answer. */
export function lastRuntimeModelId(threadId: string): string | undefined {
  const answer = records
    .get(threadId)
    ?.conversation.messages.findLast(
      ({ info }) => info.role === "assistant" && !info.error && info.providerID && info.modelID,
    );
  return answer && `${answer.info.providerID}/${answer.info.modelID}`;
}
