import { roomMessagesSchema } from "@shared/rooms/cloud-rooms";
import { currentIdentity } from "@/lib/session/identity";
import type { Attempt } from "../../router/attempts";
import { type RoomRef, roomsOf } from "./room-seats";

interface NewRoomMessage {
  readonly text: string;
  /** The number of the message whose thread it belongs to. */
  readonly reply_to: number | null;
}

/**
 * Posts a message once for each attempt. The platform takes no id for a message, so a repetition first looks for it
 * among those after `lastSeq`, the newest message that the user saw when they first sent it; undefined if none had
 * loaded. An older message with the same text must not pass for it.
 */
export async function postRoomMessage(
  { projectId, roomId }: RoomRef,
  message: NewRoomMessage,
  lastSeq: number | undefined,
  attempt: Attempt,
): Promise<unknown> {
  const rooms = roomsOf(projectId);
  const step = `message ${message.reply_to} ${message.text}`;
  const after = await attempt.once(
    `place of ${step}`,
    async () => lastSeq ?? roomMessagesSchema.parse(await rooms.messages(roomId, { limit: 1 })).last_seq,
  );
  return attempt.create(
    step,
    () => rooms.post(roomId, message),
    async () => {
      const userId = currentIdentity()?.userId;
      const { messages } = roomMessagesSchema.parse(await rooms.messages(roomId, { after }));
      return messages.find(({ text, sender_user_id }) => text === message.text && sender_user_id === userId);
    },
  );
}
