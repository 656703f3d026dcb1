import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { cloudRoomSchema, isRoomRunActive, type RoomSummary } from "@shared/rooms/cloud-rooms";
import { setThreadBusy } from "../bots/bot-events";
import { findBotByThread } from "../bots/registry";
import { getLiveRecord } from "../threads/live-threads";
import { openLiveThread, retryLiveStreamNow } from "../turns/live-stream";
import { abortAgent } from "../turns/stopping";
import { roomsApiOf } from "./rooms-api";

/** Stops a turn that a bot is running for a room. Never rejects. */
export async function stopThreadTurn(sessionId: string): Promise<void> {
  const bot = findBotByThread(sessionId);
  if (!bot) return;
  try {
    const live = getLiveRecord(sessionId);
    if (live?.opencodeSessionId) await abortAgent(live);
    setThreadBusy(bot, sessionId, false);
  } catch (error) {
    console.warn(`[orvane rooms] stop ${bot.project.name} failed:`, reasonOf(error));
  }
}

/** A room's state when it was last loaded. */
interface RoomState {
  readonly lastSeq: number;
  readonly isAnswering: boolean;
}

const lastStates = new Map<string, RoomState>();

/**
 * Connects to the threads of the user's own bots that are answering in any of the rooms, so that their requests are
 * shown. Another person may have started these turns. Call it with each new room list. A turn always follows a message,
 * so rooms without new messages are not loaded again. Never rejects.
 */
export async function followSpeakers(rooms: readonly RoomSummary[]): Promise<void> {
  await Promise.all(
    rooms.map(async ({ project_id: projectId, room_id: roomId, last_seq: lastSeq, unread }) => {
      const last = lastStates.get(roomId);
      const isDue = last ? last.isAnswering || last.lastSeq !== lastSeq : unread > 0;
      try {
        const isAnswering = isDue && followSpeaker(await roomsApiOf(projectId).get(roomId));
        lastStates.set(roomId, { lastSeq, isAnswering });
      } catch {
        // The next call retries this.
      }
    }),
  );
}

/**
 * Connects to the thread of the user's own bot that is answering in a room, so that its permission requests are shown.
 * Returns whether any bot is answering or queued.
 */
export function followSpeaker(response: unknown): boolean {
  const room = cloudRoomSchema.safeParse(response).data;
  const sessionId = room?.run.speaking_session_id;
  const bot = sessionId && findBotByThread(sessionId);
  if (bot) {
    openLiveThread(bot, sessionId).catch(ignored("it retries on its own"));
    retryLiveStreamNow(sessionId); // reconnect now, because its computer may have been asleep
  }
  return room !== undefined && isRoomRunActive(room);
}
