import type { ApprovalCard } from "@/lib/records/card";
import { reviewedPreviewSha } from "./reviewed-preview";

/** What a bot is told when the person has decided about a request. */
export interface ApprovalDecision {
  readonly requestId: string;
  readonly behavior: "allow" | "deny";
  readonly message?: string;
  readonly reviewedSha256?: string;
}

export function approvalDecision(card: ApprovalCard, behavior: "allow" | "deny"): ApprovalDecision {
  const { requestId, skillRequest } = card;
  if (behavior === "deny") return { requestId, behavior, message: "Denied by the user." };
  return { requestId, behavior, reviewedSha256: skillRequest && reviewedPreviewSha(skillRequest) };
}

/** A skill can be allowed only as the text that the person has read. */
export function canBeAllowed({ skillRequest }: ApprovalCard): boolean {
  return !skillRequest || reviewedPreviewSha(skillRequest) !== undefined;
}
