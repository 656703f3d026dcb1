import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { HttpError } from "../../router/responses";
import { findBot } from "../bots/registry";
import { interruptThread } from "../turns/stop-thread";
import { emitGroupFrame } from "./publish";
import { interruptRoomRun } from "./relay";
import { forgetRun, isActive, localTurnOf, runOf, setLocalTurn } from "./room-activity";
import { requireRoom } from "./room-list";
import { activeThread, type RoomRecord } from "./room-records";
import { endRoomTurns } from "./room-turns";
import { addWaitingMessage, takeWaitingMessages, type WaitingMessage, withdrawMessages } from "./waiting-messages";

/**
 * Handles the user's Stop. Messages that no bot has got yet are removed from the conversation and returned: the caller
 * puts them back into the message box.
 */
export async function stopRoom(roomId: string): Promise<readonly WaitingMessage[]> {
  const waiting = takeWaitingMessages(requireRoom(roomId));
  try {
    await endRoomWork(requireRoom(roomId));
  } catch (error) {
    for (const entry of waiting) addWaitingMessage(entry);
    throw error;
  }
  withdrawMessages(waiting);
  return waiting;
}

/**
 * Nobody in the queue begins, and the bot that is speaking is aborted. If the relay refuses, the speaker is aborted all
 * the same, and the error says that the others go on.
 */
async function endRoomWork(room: RoomRecord): Promise<void> {
  const { id: roomId } = room;
  const thread = activeThread(room);
  const turn = localTurnOf(roomId);
  const speakerId = turn?.botId ?? runOf(thread.threadId)?.speaking?.bot_id;
  endRoomTurns(roomId);
  const refusal = thread.relay === "server" ? await interruptRoomRun(thread.threadId).catch(reasonOf) : undefined;
  if (refusal !== undefined) console.error(`[orvane rooms] ${room.name}: Orvane did not take the Stop:`, refusal);
  setLocalTurn(roomId, undefined);

  const bot = findBot(speakerId ?? "");
  const { seats } = room.threads.find(({ threadId }) => threadId === turn?.threadId) ?? thread;
  const sessionId = seats[speakerId ?? ""];
  try {
    if (bot && sessionId) await interruptThread(bot, sessionId);
  } catch (error) {
    throw new HttpError(`Could not stop ${bot?.project.name}: ${reasonOf(error)}`, 502);
  } finally {
    emitGroupFrame(roomId);
  }
  if (refusal !== undefined) throw new HttpError(`Could not stop the bots that are still to answer: ${refusal}`, 502);
}

/** Ends all work on a room thread that is about to be deleted. Never rejects. */
export async function endWorkOn(roomId: string, threadId: string): Promise<void> {
  const run = runOf(threadId);
  if (run && isActive(run)) await interruptRoomRun(threadId).catch(ignored("the thread's deleted seats cannot go on"));
  forgetRun(threadId);
  if (localTurnOf(roomId)?.threadId === threadId) endRoomTurns(roomId);
}
