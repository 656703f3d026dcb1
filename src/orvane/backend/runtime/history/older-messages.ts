import type { ChatMessage } from "@/lib/records/message";
import { MAX_LISTED_MESSAGES } from "@/orvane/sdk/runtime/runtime-client";
import { emitFrame } from "../../events/page-events";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { setThreadRows } from "../bots/thread-rows";
import { findRoomThread } from "../group-chats/group-chat-list";
import { markRowsEmitted } from "../group-chats/publish";
import { roomTranscript, shownSeats } from "../group-chats/transcript";
import { projectLiveMessages } from "../projection/project-thread";
import { getLiveRecord, mayHaveOlderMessages } from "../threads/live-threads";
import { readOlderRuntimeHistory } from "./saved-history";

/** Loads the page of messages before the oldest loaded one, and returns its rows. */
export async function loadOlderMessages(bot: BotRecord, threadId: string): Promise<readonly ChatMessage[]> {
  const live = getLiveRecord(threadId);
  const firstId = live?.conversation.messages[0]?.info.id;
  if (!live || !firstId || !mayHaveOlderMessages(threadId)) return [];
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

/** Loads a page of older replies of each seat in a group chat's thread, and returns the messages that it adds above. */
export async function loadOlderGroupMessages(threadId: string): Promise<readonly ChatMessage[]> {
  const place = findRoomThread(threadId);
  if (!place) return [];
  const known = new Set(roomTranscript(place.room, place.thread).map(({ id }) => id));
  const seats = shownSeats(place.room, place.thread);
  const older = await Promise.all(seats.map(({ bot, sessionId }) => loadOlderMessages(bot, sessionId)));
  markRowsEmitted(threadId, older.flat());
  const { room, thread } = findRoomThread(threadId) ?? place;
  const messages = roomTranscript(room, thread);
  const firstKnown = messages.findIndex(({ id }) => known.has(id));
  return messages.slice(0, Math.max(0, firstKnown));
}
