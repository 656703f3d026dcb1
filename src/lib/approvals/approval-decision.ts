import type { ApprovalCard } from "@/lib/records/card";
import { reviewedPreviewSha } from "./reviewed-preview";

/** The user's decision on a permission request, as sent to the bot. */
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

/**
 * A skill request can only be allowed if it has a preview and its hash, so that the reviewed text is what gets saved.
 */
export function canBeAllowed({ skillRequest }: ApprovalCard): boolean {
  return !skillRequest || reviewedPreviewSha(skillRequest) !== undefined;
}
