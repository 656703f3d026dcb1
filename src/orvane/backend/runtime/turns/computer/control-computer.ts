import { ignored } from "@shared/errors/ignored";
import type { ComputerAction } from "@/lib/records/computer";
import { pause } from "@/orvane/sdk/abortable";
import { emitFrame } from "../../../events/page-events";
import { cloudApi, repeatIfConnectionLost } from "../../../platform/cloud-api";
import { emitBotFrame, setThreadBusy } from "../../bots/bot-events";
import { type BotRecord, botIdOf } from "../../bots/bot-record";
import { updateSessionLocally } from "../../bots/thread-sessions";
import { getLiveRecord } from "../../threads/live-threads";
import { syncLiveHistory } from "../history-sync";
import { suspendLiveStream } from "../live-stream";
import { cancelThreadSends } from "../send/send-trackers";
import { abortAgent, markStoppedByUser } from "../stopping";
import { endTurn, isTurnOpen } from "../turn";
import { failTurn } from "../turn-failure";
import { threadComputerState } from "./computer-state";

const ACTION_TIMEOUT = { timeoutMs: 120_000 };
const ABORT_WAIT_MS = 3000;

/** Stops, restarts or wakes a thread's computer. It does not wait for a computer to finish starting. */
export async function controlComputer(bot: BotRecord, threadId: string, action: ComputerAction): Promise<void> {
  const botId = botIdOf(bot);
  const isStop = action === "stop";
  if (isStop) await prepareForStop(bot, threadId);
  const path = `/projects/${botId}/sessions/${threadId}/${action}`;
  await repeatIfConnectionLost(() => cloudApi.post(path, {}, ACTION_TIMEOUT));
  updateSessionLocally(bot, threadId, { status: isStop ? "stopped" : "provisioning" });
  if (isStop) abortTurnLocally(bot, threadId);
  console.info(`[orvane computers] ${bot.project.name}/${threadId}: ${action}`);
  emitBotFrame(bot);
  emitFrame({ kind: "computer", botId, threadId, state: isStop ? "stopped" : "waking" });
}

/**
 * Prepares stopping a computer: cancels messages that would wake it again, and gives the agent a moment to record its
 * turn as stopped. Otherwise its last tool call would appear to be still running.
 */
async function prepareForStop(bot: BotRecord, threadId: string): Promise<void> {
  const live = getLiveRecord(threadId);
  if (!live || !isTurnOpen(live)) return;
  markStoppedByUser(threadId);
  cancelThreadSends(threadId);
  if (!live.stream || threadComputerState(bot, threadId) !== "running") return;
  const aborting = abortAgent(live).then(() => syncLiveHistory(live));
  await Promise.race([aborting.catch(ignored("the stop ends the agent anyway")), pause(ABORT_WAIT_MS)]);
}

function abortTurnLocally(bot: BotRecord, threadId: string): void {
  const live = getLiveRecord(threadId);
  if (live) suspendLiveStream(live);
  if (live && isTurnOpen(live)) {
    failTurn(live, { name: "MessageAbortedError", data: { message: "Stopped" } });
    endTurn(live, { ok: false });
  }
  setThreadBusy(bot, threadId, false);
}
