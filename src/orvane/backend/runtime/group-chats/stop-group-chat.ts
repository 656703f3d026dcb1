import { ignored } from "@shared/errors/ignored";
import { failureText } from "../../platform/failure-text";
import { findBot } from "../bots/registry";
import { trackStop } from "../rooms/stops-in-progress";
import { interruptThread } from "../turns/stop-thread";
import {
  forgetRun,
  incrementStopCount,
  isRunActive,
  localTurnOf,
  relayRunOf,
  setLocalTurn,
} from "./group-chat-activity";
import { requireRoom } from "./group-chat-list";
import { activeRoomThread } from "./group-chat-records";
import { endRoomTurns } from "./local-turns";
import { emitGroupFrame } from "./publish";
import { interruptRoomRun } from "./relay-runs";
import { addWaitingMessage, takeWaitingMessages, type WaitingMessage, withdrawMessages } from "./waiting-messages";

interface Stopped {
  /**
   * The messages that no bot will receive. They were removed from their thread, so the caller must return them to the
   * composer.
   */
  readonly unsent: readonly WaitingMessage[];
  /** A user-facing reason if some bots could not be stopped. */
  readonly failure?: string;
}

/**
 * Handles the user's Stop: cancels the queued turns and aborts the bot that is speaking. If the relay rejects the
 * request, the speaking bot is still aborted, but the relay's other bots continue.
 */
export function stopGroupChat(roomId: string): Promise<Stopped> {
  return trackStop(roomId, stopBots(roomId));
}

async function stopBots(roomId: string): Promise<Stopped> {
  const room = requireRoom(roomId);
  incrementStopCount(roomId);
  const waiting = takeWaitingMessages(room);
  const thread = activeRoomThread(room);
  const turn = localTurnOf(roomId);
  const speakerId = turn?.botId ?? relayRunOf(thread.threadId)?.speaking?.bot_id;
  endRoomTurns(roomId);
  const refusal = thread.relay === "server" ? await interruptRoomRun(thread.threadId).catch(failureText) : undefined;
  if (refusal !== undefined) console.error(`[orvane rooms] ${room.name}: Orvane did not take the Stop:`, refusal);
  setLocalTurn(roomId, undefined);

  const bot = findBot(speakerId ?? "");
  const { seats } = room.threads.find(({ threadId }) => threadId === turn?.threadId) ?? thread;
  const sessionId = seats[speakerId ?? ""];
  const failure =
    bot && sessionId ? await interruptThread(bot, sessionId).then(() => undefined, failureText) : undefined;

  const isStillRelayed = ({ isRelayed }: WaitingMessage) => isRelayed && refusal !== undefined;
  const unsent = waiting.filter((entry) => !isStillRelayed(entry));
  for (const entry of waiting.filter(isStillRelayed)) addWaitingMessage(entry);
  withdrawMessages(unsent);
  emitGroupFrame(roomId);
  if (failure !== undefined) return { unsent, failure: `Could not stop ${bot?.project.name}: ${failure}` };
  if (refusal === undefined) return { unsent };
  return { unsent, failure: `Could not stop the bots that are still to answer: ${refusal}` };
}

/** Ends all turns in a group chat's thread that is about to be deleted. Never rejects. */
export async function endRoomThreadTurns(roomId: string, threadId: string): Promise<void> {
  const run = relayRunOf(threadId);
  if (run && isRunActive(run))
    await interruptRoomRun(threadId).catch(ignored("the thread's deleted seats cannot go on"));
  forgetRun(threadId);
  if (localTurnOf(roomId)?.threadId === threadId) endRoomTurns(roomId);
}
