import { ignored } from "@shared/errors/ignored";
import type { ComputerState, RunningComputer } from "@/lib/records/computer";
import { type BotRecord, botIdOf, findSession } from "../../bots/bot-record";
import { firstValidTime } from "../../bots/platform-records";
import { listBots } from "../../bots/registry";
import { listBotSessions } from "../../bots/thread-sessions";
import { setComputerStatus } from "./show-starting";

const WAKING_STATUSES = ["provisioning", "queued", "branching"];

/** The last known state of a thread's computer. Makes no request. */
export function threadComputerState(bot: BotRecord, threadId: string): ComputerState {
  return toComputerState(findSession(bot, threadId)?.status);
}

/** The computers that are running or waking, in bot order. */
export function runningComputers(bots: readonly BotRecord[] = listBots()): RunningComputer[] {
  return bots.flatMap((bot) =>
    bot.sessions
      .filter(({ status }) => toComputerState(status) !== "stopped")
      .map((session) => ({
        botId: botIdOf(bot),
        botName: bot.project.name,
        threadId: session.session_id,
        threadName: session.custom_name || session.name || "Thread",
        status: session.status ?? "running",
        since: firstValidTime(session.updated_at, session.created_at) ?? null,
      })),
  );
}

/**
 * Reloads the statuses of a bot's computers, which may have gone idle or been stopped or woken elsewhere. If the
 * platform is unreachable, the known statuses stay.
 */
export async function refreshComputerStatuses(bot: BotRecord): Promise<void> {
  const before = new Map(bot.sessions.map(({ session_id: id, status }) => [id, status]));
  const listed = await listBotSessions(botIdOf(bot)).catch(ignored("the known statuses stay", []));
  for (const { session_id: id, status } of listed) {
    // If this page changed a status during the request, that status is newer than the response.
    const isUnchanged = before.has(id) && findSession(bot, id)?.status === before.get(id);
    if (status && isUnchanged) setComputerStatus(bot, id, status);
  }
}

function toComputerState(status: string | null | undefined): ComputerState {
  if (status === "running") return "running";
  return status && WAKING_STATUSES.includes(status) ? "waking" : "stopped";
}
