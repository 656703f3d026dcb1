import type { ApprovalMode } from "@/lib/records/approval";

export const APPROVAL_LEVELS: readonly ApprovalMode[] = ["ask", "edits", "auto", "full", "custom"];

/** The effective approval level of a bot or thread. Older records only have `autoApprove`. */
export function effectiveApprovalMode(record: {
  readonly approvalMode?: string;
  readonly autoApprove?: boolean;
}): ApprovalMode {
  const chosen = APPROVAL_LEVELS.find((level) => level === record.approvalMode);
  return chosen ?? (record.autoApprove ? "auto" : "ask");
}
