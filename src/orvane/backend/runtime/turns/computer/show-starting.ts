import { emitFrame } from "../../../events/page-events";
import { emitBotFrame } from "../../bots/bot-events";
import { type BotRecord, botIdOf, findSession } from "../../bots/bot-record";
import { updateSessionLocally } from "../../bots/thread-sessions";

/** The number of callers waiting for each thread's computer. */
const waiting = new Map<string, number>();

/** Shows the thread's computer as starting until every caller has called the returned function with the outcome. */
export function showComputerStarting(bot: BotRecord, threadId: string): (isAwake: boolean) => void {
  waiting.set(threadId, (waiting.get(threadId) ?? 0) + 1);
  if (waiting.get(threadId) === 1) {
    emitFrame({ kind: "computer", botId: botIdOf(bot), threadId, state: "provisioning" });
    setComputerStatus(bot, threadId, "provisioning");
  }
  return (isAwake) => {
    const others = (waiting.get(threadId) ?? 1) - 1;
    waiting.set(threadId, others);
    if (others > 0) return;
    emitFrame({ kind: "computer", botId: botIdOf(bot), threadId, state: "waking" });
    setComputerStatus(bot, threadId, isAwake ? "running" : "stopped");
  };
}

/** Updates a computer's status locally, before the platform's session list reflects it. */
export function setComputerStatus(bot: BotRecord, threadId: string, status: string): void {
  if (findSession(bot, threadId)?.status === status) return;
  updateSessionLocally(bot, threadId, { status });
  emitBotFrame(bot);
}
