import { reasonOf } from "@shared/errors/reason";
import { cloudRoomSchema } from "@shared/rooms/cloud-rooms";
import { setThreadBusy } from "../bots/bot-events";
import { findBotByThread } from "../bots/registry";
import { getLiveRecord } from "../threads/live-threads";
import { openLiveThread } from "../turns/live-stream";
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

/** Follows the thread of the user's own bot that is answering in a room, so that its permission requests reach them. */
export function followSpeaker(room: unknown): void {
  const sessionId = cloudRoomSchema.safeParse(room).data?.run.speaking_session_id;
  const bot = sessionId && findBotByThread(sessionId);
  if (bot) openLiveThread(bot, sessionId).catch(() => {}); // retries on its own
}
