import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { cloudRoomSchema, isRoomRunActive, type RoomSummary } from "@shared/rooms/cloud-rooms";
import { sdkClient } from "../../platform/platform-sdk";
import { setThreadBusy } from "../bots/bot-events";
import { findBotByThread } from "../bots/registry";
import { getLiveRecord } from "../threads/live-threads";
import { openLiveThread, retryLiveStreamNow } from "../turns/live-stream";
import { abortAgent } from "../turns/stopping";

/** Stops the turn that a bot has been given by a room. Never rejects. */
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
 * Follows the user's own bots that are answering in any of the listed rooms. Another person may have asked them while
 * this user looks at something else. Call it with each new list: a turn begins after a message, so a room without new
 * messages is not loaded again. Never rejects.
 */
export async function followSpeakers(rooms: readonly RoomSummary[]): Promise<void> {
  await Promise.all(
    rooms.map(async ({ project_id: projectId, room_id: roomId, last_seq: lastSeq, unread }) => {
      const last = lastStates.get(roomId);
      const isDue = last ? last.isAnswering || last.lastSeq !== lastSeq : unread > 0;
      try {
        const isAnswering = isDue && followSpeaker(await sdkClient().project(projectId).rooms.get(roomId));
        lastStates.set(roomId, { lastSeq, isAnswering });
      } catch {
        // The next list tries again.
      }
    }),
  );
}

/**
 * Follows the thread of the user's own bot that is answering in a room, so that its permission requests reach them.
 * Returns whether any bot is answering or waiting for its turn.
 */
export function followSpeaker(response: unknown): boolean {
  const room = cloudRoomSchema.safeParse(response).data;
  const sessionId = room?.run.speaking_session_id;
  const bot = sessionId && findBotByThread(sessionId);
  if (bot) {
    openLiveThread(bot, sessionId).catch(ignored("it retries on its own"));
    retryLiveStreamNow(sessionId); // its computer may have slept until now
  }
  return room !== undefined && isRoomRunActive(room);
}
