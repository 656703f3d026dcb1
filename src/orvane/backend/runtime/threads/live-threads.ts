import type { ChatMessage, OptionsMessage } from "@/lib/records/message";
import { activeBranch } from "@/lib/threads/active-branch";
import { MAX_LISTED_MESSAGES } from "@/orvane/sdk/runtime/runtime-client";
import { type SessionHandle, sessionFacade } from "@/orvane/sdk/session/session-handle";
import { configurePlatformSdk } from "../../platform/platform-sdk";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { Conversation, type ListedMessage, type PendingMessage, type SavedLocalRow } from "./conversation";
import { readMessageInfo } from "./runtime-records";

/**
 * The state of a thread in use: the handle to its computer and the copy of its conversation. It is created when the
 * thread is first loaded, opened or written to, and lasts until `dropLiveRecord`.
 */
export interface LiveThread {
  readonly bot: BotRecord;
  readonly threadId: string;
  readonly handle: SessionHandle;
  readonly conversation: Conversation;
  /** The runtime's own session id, known once the runtime is ready. */
  opencodeSessionId?: string;
  /** Whether the thread's first message is known to be loaded. */
  isComplete?: boolean;
  /**
   * The id of the newest reply in the last fetched history. The messages before it are loaded and no longer change, so
   * the next fetch can begin with it.
   */
  syncedUpTo?: string;
  /** The connection to the runtime's event stream, while it is open. */
  stream?: { close(): void };
  /**
   * The new version of a message, while the agent removes the old one. The boot cache stores it like a sent message,
   * because the text would be lost if the page closed now.
   */
  edit?: Pick<PendingMessage, "row" | "seen">;
  /** The time of the agent's last activity before it went idle; 0 if it has not gone idle since the page loaded. */
  idleAt: number;
}

const records = new Map<string, LiveThread>();

/** Returns the thread's record, creating it if needed. Makes no network request. */
export function liveRecordFor(bot: BotRecord, threadId: string): LiveThread {
  const record = records.get(threadId) ?? createLiveThread(bot, threadId);
  records.set(threadId, record);
  return record;
}

/** Creates a record without registering it, for example to project a history in isolation. */
export function createLiveThread(bot: BotRecord, threadId: string): LiveThread {
  configurePlatformSdk();
  const handle = sessionFacade(botIdOf(bot), threadId);
  return { bot, threadId, handle, conversation: new Conversation(), idleAt: 0 };
}

/** Merges a fetched history into the record and restores the local rows saved by an earlier page load. */
export function mergeHistory(live: LiveThread, history: readonly ListedMessage[]): void {
  const { bot, threadId, conversation } = live;
  const isFirst = conversation.messages.length === 0;
  conversation.setReplacedAside(history, bot.messages.get(threadId) ?? []);
  conversation.mergeRuntimeMessages(withoutOlderMessages(live, history));
  // Messages that an edit has removed can still be listed, but are not in the conversation.
  const ids = history.map(({ info }) => readMessageInfo(info)?.id ?? "");
  live.syncedUpTo = ids.findLast((id) => conversation.find(id)?.info.role === "assistant") ?? live.syncedUpTo;
  bot.unreadable.delete(threadId);
  conversation.restoreLocalRows(bot.keptRows.get(threadId) ?? []);
  if (isFirst) {
    live.isComplete = history.length < MAX_LISTED_MESSAGES;
    conversation.placeFirstRows();
    for (const card of cardsStillOpen(live)) conversation.addLocalRow(card);
    if (conversation.sideRows.length === 0) conversation.restoreSideRows(replacedRows(live));
  }
  if (records.get(threadId) === live) bot.keptRows.delete(threadId);
}

/**
 * Leaves out the messages from before the oldest loaded one, which a list of the newest messages includes after an edit
 * has removed some. The UI would show them as new messages. They load when the user scrolls up.
 */
function withoutOlderMessages(
  { isComplete, conversation }: LiveThread,
  history: readonly ListedMessage[],
): readonly ListedMessage[] {
  const oldest = conversation.messages.find(({ isProvisional }) => !isProvisional);
  if (isComplete !== false || !oldest) return history;
  return history.filter(({ info }) => (readMessageInfo(info)?.time.created ?? 0) >= oldest.info.time.created);
}

/**
 * The request cards that were shown before a reload, while a tool call may still be waiting for them. They bridge the
 * time until the agent sends its open requests again.
 */
function cardsStillOpen({ bot, threadId, conversation }: LiveThread): readonly OptionsMessage[] {
  const isCalling = conversation.messages.at(-1)?.info.time.completed === undefined;
  if (!isCalling || findSession(bot, threadId)?.status !== "running") return [];
  return (bot.messages.get(threadId) ?? []).flatMap((row) => {
    if (row.kind !== "options" || row.card.answered || row.card.dismissed) return [];
    const { id, role, kind, at, card } = row;
    return id === `ask:${card.requestId}` && !id.startsWith("ask:tool:") ? [{ id, role, kind, at, card }] : [];
  });
}

/** The rows of versions that edits have replaced, as cached on this device: the runtime's history lacks them. */
function replacedRows({ bot, threadId, conversation }: LiveThread): readonly ChatMessage[] {
  const rows = bot.messages.get(threadId) ?? [];
  const current = new Set(activeBranch({ messages: rows, activeLeafId: rows.at(-1)?.id }));
  // Keep the cached rows of a message whose edit was interrupted by a reload, and those after it: if the runtime has
  // already removed them, they are the only copy.
  const edits = conversation.sent.flatMap(({ row }) => row.replaces ?? []);
  const removed = edits.filter((id) => conversation.find(id) === undefined);
  const firstRemoved = rows.findIndex(({ turnId = "" }) => removed.includes(turnId));
  const sent = new Set(conversation.sent.map(({ row }) => row.id));
  const isRemoved = (index: number) => firstRemoved >= 0 && index >= firstRemoved;
  const shown = rows.filter((row, index) => !current.has(row) || (isRemoved(index) && !sent.has(row.id)));
  // The cached rows can be older than the edit: a tab that had not received the edit may have saved them last.
  const replaced = withMissingRows(shown, bot.replacedRows.get(threadId) ?? []);
  return replaced.filter((row) => conversation.find(row.turnId ?? "") === undefined);
}

/** Adds the rows of `others` whose ids are missing in `rows`, before the rest. */
export function withMissingRows(rows: readonly ChatMessage[], others: readonly ChatMessage[]): readonly ChatMessage[] {
  const ids = new Set(rows.map(({ id }) => id));
  return [...others.filter(({ id }) => !ids.has(id)), ...rows];
}

export function getLiveRecord(threadId: string): LiveThread | undefined {
  return records.get(threadId);
}

/** Whether the thread may have older messages than those that are loaded. */
export function mayHaveOlderMessages(bot: BotRecord | undefined, threadId: string): boolean {
  const live = records.get(threadId);
  if (live?.isComplete !== undefined) return !live.isComplete;
  // Until the history is loaded, the thread shows rows from the boot cache, which keeps only the newest ones.
  const loaded = live?.conversation.messages.length || bot?.messages.get(threadId)?.length || 0;
  return loaded >= MAX_LISTED_MESSAGES;
}

/** Converts a page-local row id to the id that is the same on every device. */
export function storedRowId(threadId: string, shownId: string): string {
  return records.get(threadId)?.conversation.storedId(shownId) ?? shownId;
}

/** Drops the record but saves its local rows on the bot. The caller must close the event stream first. */
export function dropLiveRecord(threadId: string): void {
  const live = records.get(threadId);
  live?.bot.keptRows.set(threadId, localRowsToSave(live.bot, threadId));
  records.delete(threadId);
}

/**
 * The local rows to carry over to the thread's next record. Open requests are left out because the agent re-sends them.
 */
export function localRowsToSave({ keptRows }: BotRecord, threadId: string): readonly SavedLocalRow[] {
  const own = records.get(threadId)?.conversation.localRows ?? [];
  const isSettled = ({ row }: SavedLocalRow) => row.kind !== "options" || row.card.answered || row.card.dismissed;
  return [...(keptRows.get(threadId) ?? []), ...own.filter(isSettled)];
}

/** The model that each thread has last used, as restored from the boot cache, by thread id. */
const cachedModels = new Map<string, string>();

/** Sets what `lastRuntimeModelId` returns until the thread's history has loaded. */
export function setCachedModel(threadId: string, model: string): void {
  cachedModels.set(threadId, model);
}

/**
 * The "provider/model" of the newest assistant message that reports both and did not fail. Until the thread's messages
 * have loaded, returns the one from the boot cache.
 */
export function lastRuntimeModelId(threadId: string): string | undefined {
  const messages = records.get(threadId)?.conversation.messages ?? [];
  if (messages.length === 0) return cachedModels.get(threadId);
  const reply = messages.findLast(
    ({ info }) => info.role === "assistant" && !info.error && info.providerID && info.modelID,
  );
  return reply && `${reply.info.providerID}/${reply.info.modelID}`;
}
