import type { TextMessage } from "@/lib/records/message";
import { changeRoomThread } from "./group-chat-list";
import { activeRoomThread, type RoomRecord } from "./group-chat-records";
import { emitTranscript } from "./publish";
import { forgetRelayedConversation } from "./relayed-conversation";

/** A message from the user that no bot has received yet. */
export interface WaitingMessage {
  readonly threadId: string;
  readonly message: TextMessage;
  /** Whether the message is queued at the platform's relay instead of in this page. */
  readonly isRelayed: boolean;
}

/** The messages that no bot has received yet, oldest first. */
let waiting: readonly WaitingMessage[] = [];

export function addWaitingMessage(added: WaitingMessage): void {
  waiting = [...waiting, added];
}

export function isMessageWaiting({ id }: TextMessage): boolean {
  return waiting.some(({ message }) => message.id === id);
}

/**
 * Marks a message and the thread's earlier ones as no longer waiting, because a bot has received them or the round has
 * ended.
 */
export function removeFromWaiting(threadId: string, messageId: string): void {
  const last = waiting.findLastIndex((entry) => entry.threadId === threadId && entry.message.id === messageId);
  waiting = waiting.filter((entry, index) => entry.threadId !== threadId || index > last);
}

/**
 * Marks the thread's messages at the relay as no longer waiting. A message that waits in this page stays, because no
 * bot receives it before the relay's run has ended.
 */
export function removeRelayedFromWaiting(threadId: string): void {
  waiting = waiting.filter((entry) => entry.threadId !== threadId || !entry.isRelayed);
}

/**
 * Removes and returns the messages that a Stop cancels: those queued in this page, and those of the open thread that
 * are queued at the relay.
 */
export function takeWaitingMessages(room: RoomRecord): readonly WaitingMessage[] {
  const { threadId: openId } = activeRoomThread(room);
  const taken = waiting.filter(
    ({ threadId, isRelayed }) =>
      room.threads.some((thread) => thread.threadId === threadId) && (!isRelayed || threadId === openId),
  );
  waiting = waiting.filter((entry) => !taken.includes(entry));
  return taken;
}

/** Removes messages from their thread on all of the user's devices. The caller must keep their text. */
export function withdrawMessages(withdrawn: readonly WaitingMessage[]): void {
  for (const threadId of new Set(withdrawn.map((entry) => entry.threadId))) {
    const entries = withdrawn.filter((entry) => entry.threadId === threadId);
    const ids = entries.map(({ message }) => message.id);
    changeRoomThread(threadId, ({ userMessages, withdrawnIds = [] }) => ({
      userMessages: userMessages.filter(({ id }) => !ids.includes(id)),
      withdrawnIds: [...withdrawnIds, ...ids],
    }));
    const relayed = entries.find(({ isRelayed }) => isRelayed);
    if (relayed) forgetRelayedConversation(threadId, relayed.message.id); // the relay has the removed messages
    emitTranscript(threadId);
  }
}
