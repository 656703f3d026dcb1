import { reasonOf } from "@shared/problems/reason";
import type { ChatMessage } from "@/lib/records/message";
import { HttpError } from "../../router/responses";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { showThreadRows } from "../bots/thread-rows";
import { projectLiveMessages } from "../projection/project-thread";
import type { ListedMessage } from "../threads/conversation";
import { createLiveThread, getLiveRecord, liveRecordFor, takeInHistory } from "../threads/live-threads";
import { SharedRun } from "../threads/shared-run";
import { readCompactHistory } from "./compact-transcript";
import { readSavedRuntimeHistory } from "./saved-history";

/** A thread is read once at a time, so that an older answer never replaces a newer one. */
const readingsOf = new WeakMap<BotRecord, Map<string, SharedRun>>();

/**
 * Reads the newest messages of a thread from the platform, also while its computer sleeps, and shows them. Fails when
 * they cannot be read; what was known of the thread stays then. A thread that is open live is left alone.
 */
export async function loadThreadHistory(bot: BotRecord, threadId: string): Promise<readonly ChatMessage[]> {
  const readings = readingsOf.get(bot) ?? new Map<string, SharedRun>();
  const reading = readings.get(threadId) ?? new SharedRun(() => readHistory(bot, threadId));
  readingsOf.set(bot, readings.set(threadId, reading));
  await reading.run();
  return rowsOf(bot, threadId);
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
  const live = liveRecordFor(bot, threadId);
  takeInHistory(live, messages);
  return projectLiveMessages(live);
}

async function readHistory(bot: BotRecord, threadId: string): Promise<void> {
  if (bot.live.has(threadId)) return;
  const changedAt = lastChangeOf(bot, threadId);
  const saved = await readSavedRuntimeHistory(botIdOf(bot), threadId);
  const messages = saved ?? (await readTranscript(bot, threadId));
  if (bot.live.has(threadId)) return;
  // Of a thread that it has never seen, the interface hears with the bot.
  const isShown = bot.messages.has(threadId) || bot.unreadable.has(threadId);
  const rows = saved ? restoreLiveHistory(bot, threadId, saved) : projectTranscript(bot, threadId, messages);
  console.info(`[orvane bots] history ${threadId}: ${saved ? "saved" : "compact"}, ${rows.length} rows`);
  // The short transcript only stands in: the next opening asks for the whole again.
  if (saved || messages.length === 0) bot.readAt.set(threadId, changedAt);
  else bot.readAt.delete(threadId);
  if (isShown) showThreadRows(bot, threadId, rows);
  else bot.messages.set(threadId, rows);
}

/** The short transcript names its messages otherwise than the runtime, so they must not meet in one record. */
function projectTranscript(
  bot: BotRecord,
  threadId: string,
  messages: readonly ListedMessage[],
): readonly ChatMessage[] {
  const look = createLiveThread(bot, threadId);
  for (const { row } of getLiveRecord(threadId)?.conversation.sent ?? []) {
    look.conversation.noteSent(row, rowsOf(bot, threadId));
  }
  takeInHistory(look, messages);
  return projectLiveMessages(look);
}

async function readTranscript(bot: BotRecord, threadId: string): Promise<readonly ListedMessage[]> {
  try {
    const messages = await readCompactHistory(botIdOf(bot), threadId);
    const { name, custom_name } = findSession(bot, threadId) ?? {};
    // A thread without a title has had no message yet, and so has no transcript.
    if (!messages && (name || custom_name)) throw new HttpError("its computer sleeps", 503);
    return messages ?? [];
  } catch (problem) {
    bot.unreadable.set(threadId, reasonOf(problem));
    throw problem;
  }
}

function rowsOf(bot: BotRecord, threadId: string): readonly ChatMessage[] {
  return bot.messages.get(threadId) ?? [];
}

function lastChangeOf(bot: BotRecord, threadId: string): string {
  return findSession(bot, threadId)?.updated_at ?? "";
}
