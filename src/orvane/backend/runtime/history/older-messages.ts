import type { ChatMessage } from "@/lib/records/message";
import { MAX_LISTED_MESSAGES } from "@/orvane/sdk/runtime/runtime-client";
import { emitFrame } from "../../events/page-events";
import { emitBotFrame } from "../bots/bot-events";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { setThreadRows } from "../bots/thread-rows";
import { findRoomThread } from "../group-chats/group-chat-list";
import { emitTranscript, markRowsEmitted } from "../group-chats/publish";
import { partialSeats } from "../group-chats/transcript";
import { projectLiveMessages } from "../projection/project-thread";
import { getLiveRecord, mayHaveOlderMessages } from "../threads/live-threads";
import { readOlderRuntimeHistory } from "./saved-history";
import { loadThreadHistory } from "./thread-history";

/** Loads the page of messages before the oldest loaded one, and returns its rows. */
export async function loadOlderMessages(bot: BotRecord, threadId: string): Promise<readonly ChatMessage[]> {
  if (!getLiveRecord(threadId)?.conversation.messages.length) {
    await loadThreadHistory(bot, threadId); // only cached rows are known so far
    emitBotFrame(bot);
  }
  const live = getLiveRecord(threadId);
  const firstId = live?.conversation.messages[0]?.info.id;
  if (!live || !firstId || !mayHaveOlderMessages(bot, threadId)) return [];
  const older = await readOlderRuntimeHistory(botIdOf(bot), threadId, firstId);

  // Publish pending changes first, so that afterwards only the older messages differ.
  setThreadRows(bot, threadId, projectLiveMessages(live));
  const known = new Map(bot.messages.get(threadId)?.map((row) => [row.id, row]));
  live.conversation.mergeRuntimeMessages(older);
  live.isComplete = older.length < MAX_LISTED_MESSAGES || live.conversation.messages[0]?.info.id === firstId;
  const rows = projectLiveMessages(live);
  bot.messages.set(threadId, rows);
  // The row that was the first one has a parent now.
  for (const message of rows) {
    if (known.has(message.id) && known.get(message.id) !== message) {
      emitFrame({ kind: "message.patch", threadId, message });
    }
  }
  return rows.filter(({ id }) => !known.has(id));
}

/**
 * Loads a page of older replies from each seat in a group chat's thread. They belong between the user's messages, so
 * the UI gets the whole transcript again, and the returned list of messages to add above is empty.
 */
export async function loadOlderReplies(threadId: string): Promise<readonly ChatMessage[]> {
  const { room, thread } = findRoomThread(threadId) ?? {};
  if (!room || !thread) return [];
  const seats = partialSeats(room, thread);
  const older = await Promise.all(seats.map(({ bot, sessionId }) => loadOlderMessages(bot, sessionId)));
  markRowsEmitted(threadId, older.flat());
  emitTranscript(threadId);
  return [];
}
