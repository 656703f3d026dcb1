import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import type { ChatMessage } from "@/lib/records/message";
import { MAX_LISTED_MESSAGES } from "@/orvane/sdk/runtime/runtime-client";
import { HttpError } from "../../router/responses";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { setThreadRows } from "../bots/thread-rows";
import { projectLiveMessages } from "../projection/project-thread";
import type { ListedMessage } from "../threads/conversation";
import { createLiveThread, getLiveRecord, type LiveThread, liveRecordFor, mergeHistory } from "../threads/live-threads";
import { SharedRun } from "../threads/shared-run";
import { readCompactHistory } from "./compact-transcript";
import { readSavedRuntimeHistory } from "./saved-history";

/**
 * The running load of each thread. Loads of a thread do not overlap, so that an older response never overwrites a newer
 * one.
 */
const loadsByBot = new WeakMap<BotRecord, Map<string, SharedRun>>();

/**
 * Loads a thread's newest messages from the platform, without waking its computer, and updates its rows. On failure it
 * throws and keeps the known rows. Live threads are skipped.
 */
export async function loadThreadHistory(bot: BotRecord, threadId: string): Promise<readonly ChatMessage[]> {
  const loads = loadsByBot.get(bot) ?? new Map<string, SharedRun>();
  const load = loads.get(threadId) ?? new SharedRun(() => loadHistory(bot, threadId));
  loadsByBot.set(bot, loads.set(threadId, load));
  await load.run();
  return rowsOf(bot, threadId);
}

/**
 * The running load of the thread's history, if any. Wait for it instead of fetching the same messages again: with many
 * attached photos, each download takes long.
 */
export function runningHistoryLoad(bot: BotRecord, threadId: string): Promise<void> | undefined {
  return loadsByBot.get(bot)?.get(threadId)?.running;
}

/** Loads the thread's history if it is missing or may be stale, and returns whether it was. */
export async function refreshThreadHistory(bot: BotRecord, threadId: string): Promise<boolean> {
  if (!isHistoryStale(bot, threadId)) return false;
  await (runningHistoryLoad(bot, threadId) ?? loadThreadHistory(bot, threadId));
  return true;
}

/** Whether the thread's rows are missing or may be stale. */
export function isHistoryStale(bot: BotRecord, threadId: string): boolean {
  if (bot.live.has(threadId)) return false;
  const rows = bot.messages.get(threadId);
  const last = rows?.at(-1);
  const wasWorking = last !== undefined && !last.turnTerminal;
  return !rows || wasWorking || bot.readAt.get(threadId) !== lastChangeOf(bot, threadId);
}

/**
 * Adds to `newest`, a list of the thread's newest messages, those between it and the messages that the thread already
 * has. Without them, the conversation would have a gap that nothing shows.
 */
export async function withMissedMessages(
  live: LiveThread | undefined,
  newest: readonly ListedMessage[],
): Promise<readonly ListedMessage[]> {
  if (newest.length < MAX_LISTED_MESSAGES || !live?.conversation.messages.length) return newest;
  const missed = await import("./missed-messages")
    .then(({ readMissedMessages }) => readMissedMessages(live, newest))
    .catch(ignored("a reload shows them", []));
  return [...missed, ...newest];
}

/** Merges a saved history into the thread's live record and returns the thread's rows. */
function restoreLiveHistory(
  bot: BotRecord,
  threadId: string,
  messages: readonly ListedMessage[],
): readonly ChatMessage[] {
  const live = liveRecordFor(bot, threadId);
  mergeHistory(live, messages);
  return projectLiveMessages(live);
}

async function loadHistory(bot: BotRecord, threadId: string): Promise<void> {
  if (bot.live.has(threadId)) return;
  const changedAt = lastChangeOf(bot, threadId);
  // If rows are known, keep them until all photos have arrived. The compact transcript would replace them by plain text.
  const isLong = (bot.messages.get(threadId)?.length ?? 0) > 0;
  const newest = await readSavedRuntimeHistory(botIdOf(bot), threadId, MAX_LISTED_MESSAGES, { isLong });
  const saved = newest && (await withMissedMessages(getLiveRecord(threadId), newest));
  const messages = saved ?? (await loadTranscriptMessages(bot, threadId));
  if (bot.live.has(threadId)) return;
  // Row frames are only needed if the UI has seen the thread; otherwise its rows arrive with the bot.
  const isShown = bot.messages.has(threadId) || bot.unreadable.has(threadId);
  const rows = saved ? restoreLiveHistory(bot, threadId, saved) : projectTranscript(bot, threadId, messages);
  console.info(`[orvane bots] history ${threadId}: ${saved ? "saved" : "compact"}, ${rows.length} rows`);
  // The compact transcript is only a fallback: leave the thread stale so that the next open retries the full history.
  if (saved || messages.length === 0) bot.readAt.set(threadId, changedAt);
  else bot.readAt.delete(threadId);
  if (isShown) setThreadRows(bot, threadId, rows);
  else bot.messages.set(threadId, rows);
}

/**
 * Projects the compact transcript in a throwaway record: its message ids differ from the runtime's and must not be
 * mixed with them.
 */
function projectTranscript(
  bot: BotRecord,
  threadId: string,
  messages: readonly ListedMessage[],
): readonly ChatMessage[] {
  const scratch = createLiveThread(bot, threadId);
  const { sent = [], localRows = [] } = getLiveRecord(threadId)?.conversation ?? {};
  for (const { row, seen } of sent) scratch.conversation.restorePendingUserMessage(row, [...seen]);
  for (const { row } of localRows) scratch.conversation.addLocalRow(row);
  mergeHistory(scratch, messages);
  return projectLiveMessages(scratch);
}

async function loadTranscriptMessages(bot: BotRecord, threadId: string): Promise<readonly ListedMessage[]> {
  try {
    const messages = await readCompactHistory(botIdOf(bot), threadId);
    const { name, custom_name } = findSession(bot, threadId) ?? {};
    // An untitled thread has no messages yet, so a missing transcript is only an error for a titled one.
    if (!messages && (name || custom_name)) throw new HttpError("its computer sleeps", 503);
    return messages ?? [];
  } catch (error) {
    bot.unreadable.set(threadId, reasonOf(error));
    throw error;
  }
}

function rowsOf(bot: BotRecord, threadId: string): readonly ChatMessage[] {
  return bot.messages.get(threadId) ?? [];
}

/** The thread's `updated_at` in the last list of sessions. */
export function lastChangeOf(bot: BotRecord, threadId: string): string {
  return findSession(bot, threadId)?.updated_at ?? "";
}
