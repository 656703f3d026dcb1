import { ignored } from "@shared/errors/ignored";
import { findBotByThread } from "../bots/registry";
import { localComputerBridge } from "../this-pc/local-computer";
import { openLiveThread } from "./live-stream";

/**
 * Connects to a stopped thread when its bot calls this computer again. The user has then probably sent a message from
 * another device, and the worker waits a few seconds for the run that this message begins. Without the call, the page
 * may learn of the message a minute later, because it seldom asks for a bot whose cloud computer sleeps.
 */
export function openWaitingThreads(): void {
  let openedAt = Date.now(); // an action from before a reload must not start a stopped computer
  localComputerBridge()?.onState(({ actions }) => {
    for (const { phase, thread = "", at } of actions) {
      const bot = phase === "waiting" && at > openedAt ? findBotByThread(thread) : undefined;
      if (!bot) continue;
      openedAt = at;
      openLiveThread(bot, thread).catch(ignored("it retries on its own"));
    }
  });
}
