import { groupResponders } from "@shared/rooms/responders";
import type { TextMessage } from "@/lib/records/message";
import { acceptOnce } from "../turns/send/accept-once";
import { timeOfNewMessage } from "./message-times";
import { emitGroupFrame, emitRoomMessages } from "./publish";
import { handOverRoomMessage } from "./relay";
import { saveRoomCopy } from "./room-copies";
import { changeRoomThread } from "./room-list";
import { newUserMessage, type RoomRecord, type RoomThread, withAutoTitle } from "./room-records";
import { startRoomTurns } from "./room-turns";
import { roomMemberIdentity, roomMembersOf } from "./transcript";

type NewMessage = Pick<TextMessage, "text" | "sendId" | "replyToId">;

/** Adds the user's message to a room thread and has the addressed bots answer it. Each send id counts once. */
export async function sendToRoom(room: RoomRecord, { threadId }: RoomThread, fields: NewMessage): Promise<object> {
  const accepted = await acceptOnce(fields.sendId, async () => {
    const message = addMessage(room.id, threadId, fields);
    await saveRoomCopy(room.id);
    return message;
  });
  if (!accepted) return { duplicate: true };
  const responders = groupResponders(fields.text, roomMembersOf(room).map(roomMemberIdentity), room);
  if (responders.length === 0) {
    console.info(`[orvane rooms] ${room.name}: nobody addressed — message kept, no turn`);
  } else if (!(await handOverRoomMessage(threadId, responders, accepted))) {
    startRoomTurns(threadId, responders, accepted);
  }
  return { message: accepted, threadId };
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
