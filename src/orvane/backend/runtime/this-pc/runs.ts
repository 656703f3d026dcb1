import { ignored } from "@shared/errors/ignored";
import { onThreadRemoved } from "../bots/bot-events";
import type { LiveThread } from "../threads/live-threads";
import { inferTurnState } from "../turns/infer-turn-state";
import { localComputerBridge } from "./local-computer";
import { installPermissionListener } from "./permission-asks";
import { installScreenshotDelivery } from "./screenshots";
import { installSeeScript } from "./see-script";

/** Prepares a turn on this computer. If the thread had been stopped, the bot may act in it again. */
export async function beginComputerRun(live: LiveThread): Promise<void> {
  installScreenshotDelivery();
  installPermissionListener();
  void installSeeScript(live.bot, live.threadId);
  await beginRun(live);
}

/** Starts a run on this computer for a user's message. If the bot is still working, its current run continues. */
export async function beginRun({ threadId, conversation }: LiveThread): Promise<void> {
  const isNew = inferTurnState(conversation.messages) !== "working";
  await localComputerBridge()?.beginRun(threadId, isNew ? `run-${Date.now().toString(36)}` : undefined);
}

/**
 * Ends the programs and the browser of each deleted thread, because nothing shows them any more. A thread can have some
 * although it works in the cloud now. Returns a function that stops it.
 */
export function endRunsOfRemovedThreads(): () => void {
  return onThreadRemoved((_bot, threadId) => {
    localComputerBridge()?.threadGone(threadId).catch(ignored("they end with the app"));
  });
}
