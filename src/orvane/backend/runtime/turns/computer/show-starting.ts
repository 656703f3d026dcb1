import { emitFrame } from "../../../events/page-events";
import { emitBotFrame } from "../../bots/announce";
import { type BotRecord, botIdOf, findSession } from "../../bots/bot-record";
import { noteSession } from "../../bots/thread-sessions";

/** How many wait for each thread's computer. */
const waiting = new Map<string, number>();

/** Shows that a thread's computer starts, until everybody who waits for it has said how that ended. */
export function showComputerStarting(bot: BotRecord, threadId: string): (isAwake: boolean) => void {
  waiting.set(threadId, (waiting.get(threadId) ?? 0) + 1);
  if (waiting.get(threadId) === 1) {
    emitFrame({ kind: "computer", botId: botIdOf(bot), threadId, state: "provisioning" });
    noteComputerStatus(bot, threadId, "provisioning");
  }
  return (isAwake) => {
    const others = (waiting.get(threadId) ?? 1) - 1;
    waiting.set(threadId, others);
    if (others > 0) return;
    emitFrame({ kind: "computer", botId: botIdOf(bot), threadId, state: "waking" });
    noteComputerStatus(bot, threadId, isAwake ? "running" : "stopped");
  };
}

/** Takes over what was found out about a computer, ahead of the platform's lists. */
export function noteComputerStatus(bot: BotRecord, threadId: string, status: string): void {
  if (findSession(bot, threadId)?.status === status) return;
  noteSession(bot, threadId, { status });
  emitBotFrame(bot);
}
