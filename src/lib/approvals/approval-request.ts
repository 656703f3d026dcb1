import type { Bot } from "@/lib/records/bot";
import type { ApprovalCard } from "@/lib/records/card";
import type { ChatMessage, OptionsMessage } from "@/lib/records/message";
import { activeBranch } from "@/lib/threads/active-branch";
import { classifyApproval, type RequestedAction } from "./classify-approval";

/** A row in which a bot asks for permission. */
export interface ApprovalMessage extends OptionsMessage {
  readonly card: ApprovalCard;
}

/** What changes the team itself. The person confirms each of these for itself. */
export type TeamChange = "team-setup" | "skill" | "profile" | "routine";

export function isApprovalMessage(message: ChatMessage): message is ApprovalMessage {
  return message.kind === "options" && Boolean(message.card.requestId && message.card.tool);
}

/** The requests that nobody has decided yet, the oldest first. */
export function pendingApprovals(messages: readonly ChatMessage[]): readonly ApprovalMessage[] {
  return messages.filter(isApprovalMessage).filter(({ card }) => !card.answered && !card.dismissed);
}

/** The same for a thread of which one branch is shown. */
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

/** Whether the request may be allowed together with others: never what leaves, removes or reaches the person's own. */
export function canApproveTogether(card: ApprovalCard): boolean {
  const { kind } = requestedAction(card);
  return !teamChangeOf(card) && kind !== "send" && kind !== "delete" && kind !== "computer";
}
