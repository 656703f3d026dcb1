import { ignored } from "@shared/errors/ignored";
import { emitBotFrame } from "../bots/bot-events";
import { type BotRecord, findSession } from "../bots/bot-record";
import { refreshThreadHistory } from "../history/thread-history";
import { readComputerStatus } from "../turns/computer/wake-computer";
import { openLiveThread, resumeLiveStream } from "../turns/live-stream";

/** Loads the history and subscribes to the agent. A load error is reported in the serialized bot, not thrown. */
export async function openThread(bot: BotRecord, threadId: string): Promise<void> {
  await loadThreadIfStale(bot, threadId);
  openLiveThread(bot, threadId).catch(ignored("it retries on its own"));
}

/** Like `openThread`, for a thread that only became visible: it does not wake a stopped computer. */
export async function openThreadWithoutWaking(bot: BotRecord, threadId: string): Promise<void> {
  if (await loadThreadIfStale(bot, threadId)) emitBotFrame(bot);
  // A room or another device may have woken the computer since the sessions were listed.
  const isRunning =
    findSession(bot, threadId)?.status === "running" || (await readComputerStatus(bot, threadId)) === "running";
  if (isRunning) openLiveThread(bot, threadId).catch(ignored("it retries on its own"));
  else resumeLiveStream(threadId); // this loads what other devices have added
}

/** Like `refreshThreadHistory`, but never rejects. */
export function loadThreadIfStale(bot: BotRecord, threadId: string): Promise<boolean> {
  return refreshThreadHistory(bot, threadId).catch(ignored("the thread shows the reason", true));
}
