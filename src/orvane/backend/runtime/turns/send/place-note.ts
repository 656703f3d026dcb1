import { ignored } from "@shared/errors/ignored";
import { threadExecutionTarget } from "../../preferences/thread-preferences";
import { readComputerState } from "../../this-pc/local-computer";
import { cloudNote } from "../../this-pc/notes/cloud-note";
import { checkComputerBeforeSend } from "../../this-pc/pre-send-check";
import { beginComputerRun } from "../../this-pc/runs";
import type { LiveThread } from "../../threads/live-threads";
import { inferTurnState } from "../infer-turn-state";
import { takeUnreportedStop, waitForHalt } from "../stopping";
import type { SendTracker } from "./send-trackers";

/**
 * Checks that the bot can work where its thread is set to run, and returns the note that describes that place to it.
 * Throws an `UnsentMessage` if the user's computer cannot be used.
 */
export async function preparePlaceNote(
  live: LiveThread,
  text: string,
  { rowId, signal }: SendTracker,
): Promise<string | undefined> {
  const { bot, threadId } = live;
  const target = threadExecutionTarget(bot, threadId);
  if (target.target === "cloud") {
    // Forget that the user has stopped the bot: only the next turn is told so, and only on the user's own computer.
    takeUnreportedStop(threadId);
    const state = await readComputerState().catch(ignored("the note then leaves this computer out"));
    return cloudNote(text, state, target.setAt !== undefined);
  }
  const state = await checkComputerBeforeSend(bot, threadId, target);
  await waitForHalt(threadId);
  signal.throwIfAborted(); // starting a run would undo the user's Stop
  const { buildComputerTurnNote, remoteDeviceNote } = await import("../../this-pc/notes/turn-note");
  if (!state) return remoteDeviceNote(target);
  await beginComputerRun(live);
  const { messages, sent } = live.conversation;
  const isSteer = sent.some(({ row }) => row.id === rowId && row.steered) || inferTurnState(messages) === "working";
  return buildComputerTurnNote({ threadId, target, messages, isSteer }, text, state);
}
