import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { desktopBridge } from "@/lib/bridge/bridge";
import { HttpError } from "../../router/responses";
import { type BotRecord, findSession } from "../bots/bot-record";
import { threadExecutionTarget } from "../preferences/thread-preferences";
import { liveRecordFor } from "../threads/live-threads";
import { inferTurnState } from "./infer-turn-state";
import { awaitCancelledSends, cancelThreadSends } from "./send/send-trackers";
import { abortAgent, markStoppedByUser, trackHalt } from "./stopping";
import { endTurn } from "./turn";

/** How long to wait for the agent's abort before halting work on the user's own computer anyway. */
const INTERRUPT_WAIT_MS = 3000;

/**
 * Handles the user's Stop: cancels undelivered messages, aborts the agent and halts its work on the user's own
 * computer. Throws if aborting or halting fails.
 */
export async function interruptThread(bot: BotRecord, threadId: string): Promise<void> {
  markStoppedByUser(threadId);
  const hasCancelledSends = cancelThreadSends(threadId).length > 0;
  const live = liveRecordFor(bot, threadId);
  const isAgentKnown = live.opencodeSessionId !== undefined;
  // Right after a page load, the agent may be working although this page has not connected to it yet.
  const mayBeWorking = isAgentKnown || (!hasCancelledSends && findSession(bot, threadId)?.status === "running");
  if (!mayBeWorking) {
    await awaitCancelledSends(threadId); // otherwise, the next page load could send the cancelled messages
    endTurn(live, { ok: false });
    console.info(`[orvane bots] ${threadId}: runtime not up — pending send dropped`);
    return haltUserComputer(bot, threadId);
  }
  const aborting = abortAgent(live).catch((error) => {
    // Ignore the error if the agent was idle anyway: the message was still waiting for the computer.
    if (!isAgentKnown || inferTurnState(live.conversation.messages) !== "over") throw error;
  });
  const aborted = Promise.race([
    aborting.catch(ignored("awaited below")),
    new Promise((resolve) => setTimeout(resolve, INTERRUPT_WAIT_MS)),
  ]);
  try {
    await trackHalt(
      threadId,
      aborted.then(() => haltUserComputer(bot, threadId)),
    );
  } finally {
    await aborting;
    endTurn(live, { ok: false });
  }
}

async function haltUserComputer(bot: BotRecord, threadId: string): Promise<void> {
  if (threadExecutionTarget(bot, threadId).target !== "computer") return;
  try {
    await desktopBridge()?.localComputer?.halt("Stopped in Orvane Zoravar", threadId);
  } catch (error) {
    throw new HttpError(`this computer may still be working on it (${reasonOf(error)})`, 502);
  }
}
