import type { Bot } from "@/lib/records/bot";
import type { ApprovalCard } from "@/lib/records/card";
import type { ChatMessage, OptionsMessage } from "@/lib/records/message";
import { activeBranch } from "@/lib/threads/active-branch";
import { classifyApproval, type RequestedAction } from "./classify-approval";

/** A message in which a bot asks for permission. */
export interface ApprovalMessage extends OptionsMessage {
  readonly card: ApprovalCard;
}

/** The part of the team's setup that a request changes. Such requests are never approved in bulk. */
export type TeamChange = "team-setup" | "skill" | "profile" | "routine";

export function isApprovalMessage(message: ChatMessage): message is ApprovalMessage {
  return message.kind === "options" && Boolean(message.card.requestId && message.card.tool);
}

/** Caches the results of `pendingApprovals`, which several components call after each streamed word. */
const pendingIn = new WeakMap<readonly ChatMessage[], readonly ApprovalMessage[]>();

/** The undecided permission requests, oldest first. */
export function pendingApprovals(messages: readonly ChatMessage[]): readonly ApprovalMessage[] {
  const known = pendingIn.get(messages);
  if (known) return known;
  const pending = messages.filter(isApprovalMessage).filter(({ card }) => !card.answered && !card.dismissed);
  pendingIn.set(messages, pending);
  return pending;
}

/**
 * Call this after a change to a message that asks for no permission. `pendingApprovals` then reuses its result for the
 * new list, instead of searching the whole thread after each streamed word.
 */
export function keepPendingApprovals(before: readonly ChatMessage[], after: readonly ChatMessage[]): void {
  pendingIn.set(after, pendingApprovals(before));
}

/** The pending permission requests on the thread's active branch. */
export function shownApprovals(thread: Pick<Bot, "messages" | "activeLeafId">): readonly ApprovalMessage[] {
  const pending = pendingApprovals(thread.messages);
  if (pending.length === 0) return pending;
  const shown = new Set<ChatMessage>(activeBranch(thread));
  return pending.filter((message) => shown.has(message));
}

export function teamChangeOf(card: ApprovalCard): TeamChange | undefined {
  if (card.teamSetupRequest) return "team-setup";
  if (card.skillRequest) return "skill";
  if (card.profileRequest) return "profile";
  return card.routineRequest && "routine";
}

export function requestedAction({ tool, subtitle }: ApprovalCard): RequestedAction {
  return classifyApproval(tool, [subtitle]);
}

/**
 * Whether the request may be approved together with others. Requests that change the team's setup, send, delete or use
 * the user's own computer must be approved one by one.
 */
export function canApproveTogether(card: ApprovalCard): boolean {
  const { kind } = requestedAction(card);
  return !teamChangeOf(card) && kind !== "send" && kind !== "delete" && kind !== "computer";
}
