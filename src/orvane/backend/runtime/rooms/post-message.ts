import { roomMessagesSchema } from "@shared/rooms/cloud-rooms";
import { currentIdentity } from "@/lib/session/identity";
import type { Attempt } from "../../router/attempts";
import type { RoomRef } from "./room-seats";
import { roomsApiOf } from "./rooms-api";

interface NewRoomMessage {
  readonly text: string;
  /** The number of the message that this one replies to; null in the main conversation. */
  readonly reply_to: number | null;
}

/**
 * Posts a message, only once per attempt. The platform accepts no id for a message, so a retry first searches the
 * messages after `lastSeq` for it. `lastSeq` is the newest message that the user saw on the first try, so that older
 * messages with the same text do not match. It is undefined if no messages had loaded.
 */
export async function postRoomMessage(
  { projectId, roomId }: RoomRef,
  message: NewRoomMessage,
  lastSeq: number | undefined,
  attempt: Attempt,
): Promise<unknown> {
  const rooms = roomsApiOf(projectId);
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
