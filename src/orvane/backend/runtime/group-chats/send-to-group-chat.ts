import { groupResponders } from "@shared/rooms/responders";
import { ownWords } from "@/lib/attachments/request-text";
import type { TextMessage } from "@/lib/records/message";
import { UNREACHABLE } from "@/lib/session/hosted-sign-in";
import { confirmPlatformReachable } from "@/lib/session/identity";
import { turnErrorText } from "@/lib/turn-errors/turn-error-text";
import { HttpError } from "../../router/responses";
import { flushClientState } from "../../sync/page-sync";
import { waitForStops } from "../rooms/stops-in-progress";
import { acceptOnce } from "../turns/send/accept-once";
import { isResumable } from "../turns/send/explain-unsent";
import { markDelivered, restoreCrashCopies, type SentMessage, saveCrashCopy } from "./crash-copies";
import { stopCountOf } from "./group-chat-activity";
import { changeRoomThread, findRoomThread, requireRoom } from "./group-chat-list";
import { newUserMessage, type RoomRecord, type RoomThread, withAutoTitle } from "./group-chat-records";
import { handOverRoomMessage } from "./hand-over";
import { startRoomTurns } from "./local-turns";
import { timeOfNewMessage } from "./message-times";
import { readOpenRounds } from "./open-rounds";
import { addNote, emitGroupFrame, emitRoomMessages } from "./publish";
import { refreshRoomRuns } from "./relay-runs";
import { markAsUnrelayed } from "./relayed-conversation";
import { roomMemberIdentity, roomMembersOf } from "./transcript";
import { withdrawMessages } from "./waiting-messages";

type NewMessage = Pick<TextMessage, "text" | "sendId" | "replyToId">;

/**
 * Adds the user's message to a group chat's thread and makes the addressed bots answer it. A repeated send id is
 * ignored. If the user presses Stop before any bot has received the message, or another device has deleted the thread,
 * the message is removed again and returned as unsent.
 */
export async function sendToGroupChat(room: RoomRecord, { threadId }: RoomThread, fields: NewMessage): Promise<object> {
  // Reject the message, so that the composer keeps it. In the thread, it would look as if the bots had received it.
  // Without a network, only a platform on this computer is reachable.
  if (globalThis.navigator?.onLine === false) {
    await confirmPlatformReachable().catch(() => {
      throw new HttpError(UNREACHABLE, 503);
    });
  }
  if (roomMembersOf(room).every((bot) => roomMemberIdentity(bot).hidden)) {
    throw new HttpError("None of this group chat's bots is here any more. Add a bot to get an answer.", 409);
  }
  const stopCount = stopCountOf(room.id);
  const sent = await acceptOnce(fields.sendId, async () => {
    const message = addMessage(room.id, threadId, fields);
    const shared = flushClientState(); // group chats are not synced while this page runs the bots' turns
    await saveCrashCopy(room.id, { threadId, messageId: message.id });
    await waitForStops(room.id);
    await shared;
    const isStopped = stopCountOf(room.id) !== stopCount;
    if (isStopped) withdrawMessages([{ threadId, message, isRelayed: false }]);
    else await startReplies(threadId, message);
    // The sync may have removed the thread together with the message, because another device has deleted the thread.
    return { message, isUnsent: isStopped || !findRoomThread(threadId) };
  });
  if (!sent) return { duplicate: true };
  void markDelivered(room.id, sent.message.id);
  if (!sent.isUnsent) return { message: sent.message, threadId };
  const openId = findRoomThread(threadId) ? threadId : requireRoom(room.id).threadId;
  return { duplicate: true, unsent: [{ threadId: openId, text: fields.text, replyToId: fields.replyToId }] };
}

/**
 * Sends the messages that an earlier page load added but did not deliver. Call it once the bots are loaded. Never
 * rejects.
 */
export async function resumeGroupChatSends(): Promise<void> {
  const { sending, threadIds } = await restoreCrashCopies();
  await Promise.all(sending.map(resumeSend));
  await refreshRoomRuns(threadIds);
}

/** Resumes one send. If another window is still sending the message, `acceptOnce` waits until it has finished. */
async function resumeSend({ threadId, messageId }: SentMessage): Promise<void> {
  const { room, thread } = findRoomThread(threadId) ?? {};
  const message = thread?.userMessages.find(({ id }) => id === messageId);
  if (!room || message?.kind !== "text" || !message.sendId) return;
  await acceptOnce(message.sendId, async () => {
    if (readOpenRounds()[threadId]?.messageId === messageId) return true; // `resumeRounds` continues it
    if (isResumable(message)) await startReplies(threadId, message);
    else addNote(threadId, { text: turnErrorText("This message was not sent", room.name) });
    return true;
  }).catch((error) => console.error(`[orvane rooms] ${room.name}: resuming a message failed:`, error));
  await markDelivered(room.id, messageId);
}

/** Sends the message to the relay or runs the bots' turns here. The relay ignores a message that it already has. */
async function startReplies(threadId: string, message: TextMessage): Promise<void> {
  const room = findRoomThread(threadId)?.room;
  if (!room) return;
  // A mention in a pasted text or a quoted reply addresses nobody.
  const responders = groupResponders(ownWords(message.text), roomMembersOf(room).map(roomMemberIdentity), room);
  if (responders.length === 0) {
    console.info(`[orvane rooms] ${room.name}: nobody addressed — message kept, no turn`);
  } else {
    if (await handOverRoomMessage(threadId, responders, message)) return;
    const turns = responders.map((member) => ({ member }));
    startRoomTurns(threadId, turns, message);
  }
  markAsUnrelayed(threadId, message.id);
}

function addMessage(roomId: string, threadId: string, fields: NewMessage): TextMessage {
  let message: TextMessage | undefined;
  let isTitled = false;
  const at = timeOfNewMessage(threadId);
  changeRoomThread(threadId, (thread) => {
    message = newUserMessage(thread, fields, at);
    const changed = withAutoTitle({ ...thread, userMessages: [...thread.userMessages, message] });
    isTitled = changed.title !== thread.title;
    return changed;
  });
  if (!message) throw new Error("The room thread was deleted");
  if (isTitled) emitGroupFrame(roomId);
  emitRoomMessages(threadId);
  return message;
}
