import type { RuntimeMessageInfo } from "@shared/runtime/messages";
import type { KnownMessage } from "../threads/conversation";

/**
 * What the messages of a thread say about its turn: the bot has answered all there is ("over"), is at work on a message
 * or between two tool calls ("working"), or has not yet begun to answer the person ("unanswered").
 */
export type TurnSign = "over" | "working" | "unanswered";

export function turnSignOf(messages: readonly KnownMessage[]): TurnSign {
  const answer = messages.findLast(({ info, isProvisional }) => info.role === "assistant" && !isProvisional)?.info;
  const request = messages.findLast(({ info }) => info.role === "user")?.info;
  if (answer && !isFinal(answer)) return "working";
  // A message that came while the bot was writing its last words has been taken into the same turn.
  const answeredAt = answer?.time.completed ?? 0;
  return request && request.time.created > answeredAt ? "unanswered" : "over";
}

/** An agent at work begins to answer at once; a tool may take its time without a word. */
const SILENT_AT_MOST_MS = { over: 0, unanswered: 2 * 60_000, working: 60 * 60_000 } satisfies Record<TurnSign, number>;

/** Whether a turn that has been silent for so long was broken off, whatever its messages say. */
export function isBrokenOff(sign: TurnSign, silentMs: number): boolean {
  return silentMs > SILENT_AT_MOST_MS[sign];
}

/** When the agent last began or ended a message; 0 when there is none. */
export function lastActivityAt(messages: readonly KnownMessage[]): number {
  return messages.reduce((latest, { info }) => Math.max(latest, info.time.completed ?? info.time.created), 0);
}

/** A message that ends with tool calls is followed by another one of the same turn. */
function isFinal({ time, finish, error }: RuntimeMessageInfo): boolean {
  return time.completed !== undefined && (finish !== "tool-calls" || error !== undefined);
}
