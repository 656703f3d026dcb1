import { parseRoomDigestPrompt, parseRoomMessagePrompt } from "@shared/rooms/cloud-room-prompt";
import { cloudRoomSchema, roomMessagesSchema, roomSummarySchema } from "@shared/rooms/cloud-rooms";
import { z } from "zod";
import { currentIdentity } from "@/lib/session/identity";
import { listMyRooms } from "@/orvane/sdk/platform/rooms";
import type { LiveThread } from "../threads/live-threads";
import { visibleText } from "../threads/pending-messages";
import { roomsApiOf } from "./rooms-api";

const roomList = z.object({ rooms: z.array(roomSummarySchema) });

/**
 * Whether the agent is working on a message that somebody else has written in a room, or that a bot has handed over
 * there. Identifies the sender by user id, because colleagues choose their own names. The thread's history must be in
 * sync.
 */
export async function isColleagueRequest({ conversation, threadId }: LiveThread): Promise<boolean> {
  // Skip what nobody has written: digests, and the messages with which an agent goes on after summarizing its thread.
  const texts = conversation.messages.filter(({ info }) => info.role === "user").map(visibleText);
  const latest = texts.findLast((text) => text && !parseRoomDigestPrompt(text));
  const prompt = latest && parseRoomMessagePrompt(latest);
  if (latest && !prompt) return false;

  const userId = currentIdentity()?.userId;
  const { rooms } = roomList.parse(await listMyRooms());
  for (const { project_id: projectId, room_id: roomId, name } of rooms) {
    if (!prompt || name !== prompt.room) continue;
    const { members } = cloudRoomSchema.parse(await roomsApiOf(projectId).get(roomId));
    if (!members.some(({ session_id }) => session_id === threadId)) continue;
    const page = await roomsApiOf(projectId).messages(roomId, { before: prompt.seq + 1, limit: 1 });
    const [message] = roomMessagesSchema.parse(page).messages;
    if (!userId || message?.seq !== prompt.seq) return true;
    // A message without a sender is from a bot. In a room with colleagues, one of them may have asked that bot for it.
    const isShared = members.some(({ kind, user_id }) => kind !== "session" && user_id !== userId);
    return message.sender_user_id ? message.sender_user_id !== userId : isShared;
  }
  return true;
}
