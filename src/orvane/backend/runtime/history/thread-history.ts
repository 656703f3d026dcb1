import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { HttpError } from "../../router/responses";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { showThreadRows } from "../bots/thread-rows";
import { projectLiveMessages } from "../projection/project-thread";
import type { ListedMessage } from "../threads/conversation";
import { createLiveThread, type LiveThread, liveRecordFor, takeInHistory } from "../threads/live-threads";
import { keepUnsent } from "../threads/sent-messages";
import { readCompactHistory } from "./compact-transcript";
import { readSavedRuntimeHistory } from "./saved-history";

/**
 * Reads the newest messages of a thread from the platform, also while its computer sleeps, and shows them. Fails when
 * they cannot be read; what was known of the thread stays then. A thread that is open live is left alone.
 */
export async function loadThreadHistory(bot: BotRecord, threadId: string): Promise<readonly ChatMessage[]> {
  const changedAt = lastChangeOf(bot, threadId);
  const rows = bot.live.has(threadId) ? undefined : await readRows(bot, threadId);
  if (!rows || bot.live.has(threadId)) return rowsOf(bot, threadId);
  bot.readAt.set(threadId, changedAt);
  // Of a thread that it has never seen, the interface hears with the bot.
  if (bot.messages.has(threadId) || bot.unreadable.has(threadId)) showThreadRows(bot, threadId, rows);
  else bot.messages.set(threadId, rows);
  return rows;
}

/** Whether the thread's rows are missing, or the platform may have more. */
export function needsReading(bot: BotRecord, threadId: string): boolean {
  if (bot.live.has(threadId)) return false;
  const rows = bot.messages.get(threadId);
  const last = rows?.at(-1);
  const wasWorking = last !== undefined && !last.turnTerminal;
  return !rows || wasWorking || bot.readAt.get(threadId) !== lastChangeOf(bot, threadId);
}

/** Puts a saved history into the thread's live record and answers the thread's rows. */
export function restoreLiveHistory(
  bot: BotRecord,
  threadId: string,
  messages: readonly ListedMessage[],
): readonly ChatMessage[] {
  return projectWithUnsent(liveRecordFor(bot, threadId), messages);
}

async function readRows(bot: BotRecord, threadId: string): Promise<readonly ChatMessage[]> {
  const saved = await readSavedRuntimeHistory(botIdOf(bot), threadId);
  const messages = saved ?? (await readTranscript(bot, threadId));
  // The short transcript names its messages otherwise than the runtime, so they must not meet in one record.
  const rows = saved
    ? restoreLiveHistory(bot, threadId, saved)
    : projectWithUnsent(createLiveThread(bot, threadId), messages);
  console.info(`[orvane bots] history ${threadId}: ${saved ? "saved" : "compact"}, ${rows.length} rows`);
  return rows;
}

async function readTranscript(bot: BotRecord, threadId: string): Promise<readonly ListedMessage[]> {
  try {
    const messages = await readCompactHistory(botIdOf(bot), threadId);
    const { name, custom_name } = findSession(bot, threadId) ?? {};
    // A thread without a title has had no message yet, and so has no transcript.
    if (!messages && (name || custom_name)) throw new HttpError("its computer sleeps", 503);
    return messages ?? [];
  } catch (problem) {
    bot.unreadable.set(threadId, problem instanceof Error ? problem.message : String(problem));
    throw problem;
  }
}

/** Messages that were sent from this device and that the platform does not know yet stay at the end. */
function projectWithUnsent(live: LiveThread, messages: readonly ListedMessage[]): readonly ChatMessage[] {
  takeInHistory(live, messages);
  const kept = live.bot.keptRows.get(live.threadId) ?? [];
  const known = new Set([...projectLiveMessages(live), ...kept.map(({ row }) => row)].map(({ id }) => id));
  const isUnsent = (row: ChatMessage): row is TextMessage =>
    row.kind === "text" && row.role === "user" && row.sendId !== undefined && !known.has(row.id);
  keepUnsent(live, rowsOf(live.bot, live.threadId).filter(isUnsent));
  return projectLiveMessages(live);
}

function rowsOf(bot: BotRecord, threadId: string): readonly ChatMessage[] {
  return bot.messages.get(threadId) ?? [];
}

function lastChangeOf(bot: BotRecord, threadId: string): string {
  return findSession(bot, threadId)?.updated_at ?? "";
}
