import type { ComputerAction } from "@/lib/records/computer";
import { emitFrame } from "../../../events/page-events";
import { cloudApi } from "../../../platform/cloud-api";
import { emitBotFrame, setThreadBusy } from "../../bots/bot-events";
import { type BotRecord, botIdOf } from "../../bots/bot-record";
import { noteSession } from "../../bots/thread-sessions";
import { getLiveRecord } from "../../threads/live-threads";
import { suspendLiveStream } from "../live-stream";
import { cancelThreadSends } from "../send/send-trackers";
import { markStoppedByUser } from "../stopping";
import { endTurn, isTurnOpen } from "../turn";
import { failTurn } from "../turn-failure";

const ACTION_TIMEOUT = { timeoutMs: 120_000 };

/** Stops, restarts or wakes a thread's computer. It does not wait for a computer to finish starting. */
export async function controlComputer(bot: BotRecord, threadId: string, action: ComputerAction): Promise<void> {
  const botId = botIdOf(bot);
  const isStop = action === "stop";
  if (isStop) dropWaitingSends(threadId);
  await cloudApi.post(`/projects/${botId}/sessions/${threadId}/${action}`, {}, ACTION_TIMEOUT);
  noteSession(bot, threadId, { status: isStop ? "stopped" : "provisioning" });
  if (isStop) closeTurn(bot, threadId);
  console.info(`[orvane computers] ${bot.project.name}/${threadId}: ${action}`);
  emitBotFrame(bot);
  emitFrame({ kind: "computer", botId, threadId, state: isStop ? "stopped" : "waking" });
}

/** A message that is still waiting for the computer would wake it again. */
function dropWaitingSends(threadId: string): void {
  const live = getLiveRecord(threadId);
  if (!live || cancelThreadSends(threadId).length === 0) return;
  markStoppedByUser(threadId);
  endTurn(live, { ok: false });
}

function closeTurn(bot: BotRecord, threadId: string): void {
  const live = getLiveRecord(threadId);
  if (live) suspendLiveStream(live);
  if (live && isTurnOpen(live)) {
    markStoppedByUser(threadId);
    failTurn(live, { name: "MessageAbortedError", data: { message: "Stopped" } });
    endTurn(live, { ok: false });
  }
  setThreadBusy(bot, threadId, false);
}
