import { emitTranscript } from "./publish";
import { changeRoomThread, findRoomThread } from "./room-list";
import { roomTranscript } from "./transcript";

/**
 * A conversation is sorted by time, but the user's messages have this device's time and the bots' replies that of the
 * platform. These functions keep each message on the right side of the replies if the two clocks differ.
 */

/** The time for a message that is sent now. It is later than all that the conversation holds. */
export function timeOfNewMessage(threadId: string): number {
  const { room, thread } = findRoomThread(threadId) ?? {};
  const newest = room && thread && roomTranscript(room, thread).at(-1);
  return Math.max(Date.now(), (newest?.at ?? 0) + 1);
}

/**
 * Call when a bot has begun to answer a message. `startedAt` is the platform's time, so neither that message nor an
 * earlier one can be newer.
 */
export function noteTurnStart(threadId: string, messageId: string | undefined, startedAt: number): void {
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
