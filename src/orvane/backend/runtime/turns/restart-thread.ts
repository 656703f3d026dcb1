import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { cloudApi } from "../../platform/cloud-api";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { liveRecordFor } from "../threads/live-threads";
import { reconnectLiveThread } from "./live-stream";
import { cancelThreadSends } from "./send/send-trackers";
import { abortAgent } from "./stopping";
import { endTurn } from "./turn";

const RESTART_TIMEOUT = { timeoutMs: 120_000 };

/** Cancels pending sends, ends the turn and reopens the event stream. Returns whether the stream reopened. */
export async function reconnectThread(bot: BotRecord, threadId: string): Promise<boolean> {
  const live = liveRecordFor(bot, threadId);
  cancelThreadSends(threadId);
  if (live.opencodeSessionId) await abortAgent(live).catch((error) => console.warn("[orvane bots] kick:", error));
  endTurn(live, { ok: false });
  return reconnectLiveThread(bot, threadId).then(
    () => true,
    (error) => {
      console.warn(`[orvane bots] ${threadId}: reconnect failed, restarting the computer:`, reasonOf(error));
      return false;
    },
  );
}

/** Restarts the thread's computer, which ends the turn, and reopens the event stream. */
export async function restartThread(bot: BotRecord, threadId: string): Promise<void> {
  await cloudApi.post(`/projects/${botIdOf(bot)}/sessions/${threadId}/restart`, {}, RESTART_TIMEOUT);
  cancelThreadSends(threadId);
  endTurn(liveRecordFor(bot, threadId), { ok: false });
  console.info(`[orvane bots] ${threadId}: computer restarted`);
  reconnectLiveThread(bot, threadId).catch(ignored("it retries on its own"));
}
