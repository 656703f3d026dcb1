import { startsTurn } from "@/lib/conversation/turn-reply";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import { shownMessages } from "@/lib/threads/shown-messages";
import { taskView } from "@/lib/threads/task-view";

/** A reply, the user message that started its turn, and everything between them. */
export interface Run {
  readonly ask: ChatMessage;
  readonly between: readonly ChatMessage[];
  readonly reply: ChatMessage;
}

export function findRun(messages: readonly ChatMessage[], replyId: string): Run | undefined {
  const end = messages.findLastIndex(({ id }) => id === replyId);
  const start = messages.findLastIndex((message, index) => index < end && startsTurn(message));
  const ask = messages[start];
  const reply = messages[end];
  return ask && reply && { ask, between: messages.slice(start + 1, end), reply };
}

/** The duration of the run that ends with this reply, and its number of tool steps. */
export function runStats(messages: readonly ChatMessage[], replyId: string): { ms: number; steps: number } | undefined {
  const run = findRun(messages, replyId);
  if (!run) return undefined;
  const { ask, between, reply } = run;
  return { ms: Math.max(0, (reply.endedAt ?? reply.at) - ask.at), steps: between.filter(isToolStep).length };
}

/**
 * The facts about a run for its footer. Undefined while a turn runs or waits for the user, and for a run without steps.
 */
export function summarizeRun(bot: Bot | undefined, replyId: string) {
  const view = bot && taskView(bot);
  if (!bot || !view || view.activity !== "idle") return undefined;
  const shown = shownMessages(bot);
  const stats = runStats(shown, replyId);
  if (!stats?.steps) return undefined;
  // The usage is that of the thread's last turn, so the model and cost of a replaced version are unknown.
  if (shown.at(-1) !== bot.messages.at(-1)) return { ...stats, model: undefined, cost: 0 };
  const lastTurn = bot.tasks.find(({ threadId }) => threadId === bot.threadId)?.usage?.lastTurn;
  // Prefer the model that answered. The selected model may apply only to the next message.
  return { ...stats, model: lastTurn?.model ?? view.modelSelection.model, cost: lastTurn?.costUsd ?? 0 };
}

function isToolStep(message: ChatMessage): boolean {
  return message.kind === "activity" && message.tool.name !== "reasoning" && !message.tool.name.startsWith("error:");
}
