import { startsTurn } from "@/lib/conversation/turn-reply";
import type { ChatMessage } from "@/lib/records/message";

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
  return run && { ms: Math.max(0, run.reply.at - run.ask.at), steps: run.between.filter(isToolStep).length };
}

function isToolStep(message: ChatMessage): boolean {
  return message.kind === "activity" && message.tool.name !== "reasoning" && !message.tool.name.startsWith("error:");
}
