import { ignored } from "@shared/errors/ignored";
import { threadExecutionTarget } from "../../preferences/thread-preferences";
import { readComputerState } from "../../this-pc/local-computer";
import { cloudNote } from "../../this-pc/notes/cloud-note";
import { checkComputerBeforeSend } from "../../this-pc/pre-send-check";
import { beginComputerRun } from "../../this-pc/runs";
import type { LiveThread } from "../../threads/live-threads";
import { waitForHalt } from "../stopping";

/**
 * Checks that the bot can work where its thread is set to run, and returns the note that describes that place to it.
 * Throws an `UnsentMessage` if the user's computer cannot be used.
 */
export async function preparePlaceNote(
  live: LiveThread,
  text: string,
  signal: AbortSignal,
): Promise<string | undefined> {
  const { bot, threadId } = live;
  const target = threadExecutionTarget(bot, threadId);
  if (target.target === "cloud") {
    const state = await readComputerState().catch(ignored("the note then leaves this computer out"));
    return cloudNote(text, state);
  }
  const state = await checkComputerBeforeSend(bot, threadId, target);
  await waitForHalt(threadId);
  signal.throwIfAborted(); // starting a run would undo the user's Stop
  const { buildComputerTurnNote, remoteDeviceNote } = await import("../../this-pc/notes/turn-note");
  if (!state) return remoteDeviceNote(target);
  await beginComputerRun(live);
  return buildComputerTurnNote({ threadId, target, messages: live.conversation.messages }, text, state);
}
