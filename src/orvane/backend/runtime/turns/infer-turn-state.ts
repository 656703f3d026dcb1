import type { RuntimeMessageInfo } from "@shared/runtime/messages";
import type { KnownMessage } from "../threads/known-message";

/**
 * The turn state as inferred from the messages alone: everything is answered ("over"), the bot is writing or between
 * tool calls ("working"), or it has not started on the last user message ("unanswered").
 */
export type InferredTurnState = "over" | "working" | "unanswered";

export function inferTurnState(messages: readonly KnownMessage[]): InferredTurnState {
  const reply = lastReply(messages);
  const request = messages.findLast(({ info }) => info.role === "user")?.info;
  if (reply && !isFinal(reply)) return "working";
  // A user message sent before the last reply completed belongs to that same turn.
  const repliedAt = reply?.time.completed ?? 0;
  return request && request.time.created > repliedAt ? "unanswered" : "over";
}

/**
 * The longest plausible silence in each state. An agent starts replying quickly, but a tool may run silently for long.
 */
const MAX_SILENCE_MS = { over: 0, unanswered: 2 * 60_000, working: 60 * 60_000 } satisfies Record<
  InferredTurnState,
  number
>;

/** Whether a turn has been silent for so long that it must have died, even though its messages look unfinished. */
export function isStalled(state: InferredTurnState, silentMs: number): boolean {
  return silentMs > MAX_SILENCE_MS[state];
}

/**
 * Whether to show an unfinished turn as running if this page has not seen it begin. A turn between two messages counts
 * as over if the thread shows an error or has been silent for long: the agent may have died, or an edit may have
 * removed the end of the turn. If the turn does go on, its next message shows it as running again.
 */
export function looksRunning(messages: readonly KnownMessage[]): boolean {
  const silentMs = Date.now() - lastLiveActivityAt(messages);
  const reply = lastReply(messages);
  if (reply && reply.time.completed === undefined) return !isStalled("working", silentMs);
  const hasFailed = messages.at(-1)?.localRows.some(({ row }) => row.turnTerminal) ?? false;
  return !hasFailed && !isStalled("unanswered", silentMs);
}

/** The latest start or completion time of any message; 0 if there is none. */
export function lastLiveActivityAt(messages: readonly KnownMessage[]): number {
  return messages.reduce((latest, { info }) => Math.max(latest, info.time.completed ?? info.time.created), 0);
}

function lastReply(messages: readonly KnownMessage[]): RuntimeMessageInfo | undefined {
  return messages.findLast(({ info, isProvisional }) => info.role === "assistant" && !isProvisional)?.info;
}

/** Whether the message ends its turn. One that finishes with tool calls is followed by another. */
export function isFinal({ time, finish, error }: RuntimeMessageInfo): boolean {
  return time.completed !== undefined && (finish !== "tool-calls" || error !== undefined);
}
