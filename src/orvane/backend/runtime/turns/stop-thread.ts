import { desktopBridge } from "@/lib/bridge/bridge";
import { type BotRecord, findSession } from "../bots/bot-record";
import { threadExecutionTarget } from "../preferences/thread-preferences";
import { liveRecordFor } from "../threads/live-threads";
import { cancelThreadSends } from "./send/send-trackers";
import { abortAgent, markStoppedByUser } from "./stopping";
import { endTurn } from "./turn";
import { turnSignOf } from "./turn-signs";

/** What runs on the person's own computer is halted by then, whether the agent has answered or not. */
const INTERRUPT_WAIT_MS = 3000;

/**
 * Stops whatever a thread does because the person wants that: messages that have not gone out, the agent, and its work
 * on the person's own computer. Fails with the reason when the agent goes on all the same.
 */
export async function interruptThread(bot: BotRecord, threadId: string): Promise<void> {
  markStoppedByUser(threadId);
  const hasKeptBack = cancelThreadSends(threadId).length > 0;
  const live = liveRecordFor(bot, threadId);
  const isAgentKnown = live.opencodeSessionId !== undefined;
  // A page that has just been opened may not have met the agent yet that is at work.
  const mayBeWorking = isAgentKnown || (!hasKeptBack && findSession(bot, threadId)?.status === "running");
  if (!mayBeWorking) {
    await haltOwnComputer(bot, threadId);
    endTurn(live, { ok: false });
    console.info(`[orvane bots] ${threadId}: runtime not up — pending send dropped`);
    return;
  }
  const aborting = abortAgent(live).catch((problem) => {
    // Nobody is there, and nothing was going on: the message was still waiting for the computer.
    if (!isAgentKnown || turnSignOf(live.conversation.messages) !== "over") throw problem;
  });
  await Promise.race([aborting.catch(() => {}), new Promise((resolve) => setTimeout(resolve, INTERRUPT_WAIT_MS))]);
  await haltOwnComputer(bot, threadId);
  await aborting;
  endTurn(live, { ok: false });
}

async function haltOwnComputer(bot: BotRecord, threadId: string): Promise<void> {
  if (threadExecutionTarget(bot, threadId).target !== "computer") return;
  await desktopBridge()
    ?.localComputer?.halt("Stopped in Orvane Zoravar", threadId)
    .catch((problem) => console.warn("[orvane bots] local stop failed:", problem));
}
