import { parseRoomDigestPrompt, parseRoomMessagePrompt, type RoomMessagePrompt } from "@shared/rooms/cloud-room-prompt";
import {
  type CloudRoomMember,
  cloudRoomSchema,
  roomMessagesSchema,
  roomSummarySchema,
} from "@shared/rooms/cloud-rooms";
import { z } from "zod";
import { currentIdentity } from "@/lib/session/identity";
import { listMyRooms } from "@/orvane/sdk/platform/rooms";
import { findSession } from "../bots/bot-record";
import { findBotByThread } from "../bots/registry";
import type { LiveThread } from "../threads/live-threads";
import { visibleText } from "../threads/pending-messages";
import { isFinal } from "../turns/infer-turn-state";
import { roomsApiOf } from "./rooms-api";

const roomList = z.object({ rooms: z.array(roomSummarySchema) });

/**
 * The number of messages before a bot's own that are searched for the person who asked for it. The bots of a room hand
 * over only a few times before a person must ask again.
 */
const SEARCHED_MESSAGES = 50;

/**
 * Whether the agent's current turn includes a message that somebody else has written in a room, or that a bot has
 * handed over there. Identifies the sender by user id, because colleagues choose their own names. The thread's history
 * must be in sync.
 */
export async function isColleagueRequest(live: LiveThread): Promise<boolean> {
  const requests = currentRequests(live);
  if (requests.length === 0) return true;
  const prompts = requests.flatMap((text) => parseRoomMessagePrompt(text) ?? []);
  for (const prompt of prompts) if (await isFromColleague(prompt, live.threadId)) return true;
  return false;
}

/**
 * The texts of the current turn's messages. There can be several, because the user can write to the bot while it works
 * for a colleague.
 */
function currentRequests({ conversation: { messages } }: LiveThread): readonly string[] {
  // Skip what nobody has written: digests, and the messages with which an agent goes on after summarizing its thread.
  const textsOf = (some: typeof messages) =>
    some
      .filter(({ info }) => info.role === "user")
      .map(visibleText)
      .filter((text) => text && !parseRoomDigestPrompt(text));
  const lastTurnEnd = messages.findLastIndex(({ info }) => info.role === "assistant" && !info.summary && isFinal(info));
  const current = textsOf(messages.slice(lastTurnEnd + 1));
  return current.length > 0 ? current : textsOf(messages).slice(-1);
}

async function isFromColleague(prompt: RoomMessagePrompt, threadId: string): Promise<boolean> {
  const userId = currentIdentity()?.userId;
  const isColleague = (id: string | undefined) => id !== undefined && id !== "" && id !== userId;
  const { rooms } = roomList.parse(await listMyRooms());
  for (const { project_id: projectId, room_id: roomId, name } of rooms) {
    if (name !== prompt.room) continue;
    const { members } = cloudRoomSchema.parse(await roomsApiOf(projectId).get(roomId));
    if (!members.some(({ session_id }) => session_id === threadId)) continue;
    const page = await roomsApiOf(projectId).messages(roomId, { before: prompt.seq + 1, limit: SEARCHED_MESSAGES });
    const { messages } = roomMessagesSchema.parse(page);
    const message = messages.at(-1);
    if (!userId || message?.seq !== prompt.seq) return true;
    if (message.sender_user_id) return isColleague(message.sender_user_id);
    // A message without a sender is from a bot, which may be passing on a colleague's request. That is possible if a
    // colleague or one of their bots is in the room, or if a colleague has written there recently and then left.
    const isMine = ({ kind, user_id, session_id = "" }: CloudRoomMember) =>
      kind === "session" ? isOwnThread(session_id) : user_id === userId;
    return (
      members.some((member) => !member.deleted && !isMine(member)) ||
      messages.some(({ sender_user_id }) => isColleague(sender_user_id))
    );
  }
  return true;
}

/** Whether the thread is the user's own. Some platforms also list the threads that colleagues have with shared bots. */
function isOwnThread(threadId: string): boolean {
  const bot = findBotByThread(threadId);
  return bot !== undefined && findSession(bot, threadId)?.is_owner !== false;
}
