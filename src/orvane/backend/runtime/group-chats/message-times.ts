import { changeRoomThread, findRoomThread } from "./group-chat-list";
import { emitTranscript } from "./publish";
import { roomTranscript } from "./transcript";

/**
 * A conversation is sorted by time, but the user's messages have this device's timestamps and the bots' replies the
 * platform's. These functions keep messages and replies in order if the two clocks differ.
 */

/** Returns the timestamp for a new message. It is later than every message in the thread. */
export function timeOfNewMessage(threadId: string): number {
  const { room, thread } = findRoomThread(threadId) ?? {};
  const newest = room && thread && roomTranscript(room, thread).at(-1);
  return Math.max(Date.now(), (newest?.at ?? 0) + 1);
}

/**
 * Corrects the times of the user's messages when a bot starts to answer one. `startedAt` is the start of the answer, by
 * the platform's clock. The answered message and all earlier ones get at most this time.
 */
export function correctTimesAtTurnStart(threadId: string, messageId: string | undefined, startedAt: number): void {
  const messages = findRoomThread(threadId)?.thread.userMessages ?? [];
  const asked = messages.slice(0, messages.findIndex(({ id }) => id === messageId) + 1);
  if (asked.every(({ at }) => at <= startedAt)) return;
  const isAsked = new Set(asked.map(({ id }) => id));
  changeRoomThread(threadId, ({ userMessages, relayedUpTo }) => ({
    userMessages: userMessages.map((row) => (isAsked.has(row.id) ? { ...row, at: Math.min(row.at, startedAt) } : row)),
    relayedUpTo: Object.fromEntries(
      Object.entries(relayedUpTo).map(([botId, time]) => [botId, Math.min(time, startedAt)]),
    ),
  }));
  emitTranscript(threadId);
}
