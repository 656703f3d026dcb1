import type { TextMessage } from "@/lib/records/message";
import { emitTranscript } from "./publish";
import { changeRoomThread, findRoomThread } from "./room-list";
import { activeRoomThread, type RoomRecord } from "./room-records";
import { roomTranscript } from "./transcript";

/** A user's message that no bot has got yet. */
export interface WaitingMessage {
  readonly threadId: string;
  readonly message: TextMessage;
  /** Whether it waits at the platform's relay, and not in this page. */
  readonly isRelayed: boolean;
}

/** Oldest first. */
let waiting: readonly WaitingMessage[] = [];

export function addWaitingMessage(added: WaitingMessage): void {
  waiting = [...waiting, added];
}

/**
 * Call when a bot has got a message, or when its round has ended without one. The earlier messages of the thread do not
 * wait any longer either: the bot got them too. Without a message id, this applies to the whole thread.
 */
export function endWaiting(threadId: string, messageId?: string): void {
  const last = waiting.findLastIndex(
    (entry) => entry.threadId === threadId && (messageId === undefined || entry.message.id === messageId),
  );
  waiting = waiting.filter((entry, index) => entry.threadId !== threadId || index > last);
}

/** Removes and returns the messages that a Stop cancels: all that wait in this page, and the open thread's relayed ones. */
export function takeWaitingMessages(room: RoomRecord): readonly WaitingMessage[] {
  const { threadId: openId } = activeRoomThread(room);
  const taken = waiting.filter(
    ({ threadId, isRelayed }) =>
      room.threads.some((thread) => thread.threadId === threadId) && (!isRelayed || threadId === openId),
  );
  waiting = waiting.filter((entry) => !taken.includes(entry));
  return taken;
}

/** Removes messages from their thread, on all of the user's devices. The caller must keep their text. */
export function withdrawMessages(withdrawn: readonly WaitingMessage[]): void {
  for (const threadId of new Set(withdrawn.map((entry) => entry.threadId))) {
    const entries = withdrawn.filter((entry) => entry.threadId === threadId);
    const ids = entries.map(({ message }) => message.id);
    changeRoomThread(threadId, ({ userMessages, withdrawnIds = [] }) => ({
      userMessages: userMessages.filter(({ id }) => !ids.includes(id)),
      withdrawnIds: [...withdrawnIds, ...ids],
    }));
    if (entries.some(({ isRelayed }) => isRelayed)) replaceRelayedConversation(threadId);
    emitTranscript(threadId);
  }
}

/** Has the next message bring the conversation along, because the relay still has the withdrawn messages. */
function replaceRelayedConversation(threadId: string): void {
  const { room, thread } = findRoomThread(threadId) ?? {};
  if (!room || !thread) return;
  // A bot has seen all that is older than its last reply.
  const seen = roomTranscript(room, thread).flatMap(({ from, at }) => (from ? [[from.botId, at] as const] : []));
  changeRoomThread(threadId, ({ relayedUpTo }) => ({
    relay: undefined,
    relayedUpTo: { ...relayedUpTo, ...Object.fromEntries(seen) },
  }));
}
