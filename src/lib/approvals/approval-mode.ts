import type { ApprovalMode } from "@/lib/records/approval";

export const APPROVAL_LEVELS: readonly ApprovalMode[] = ["ask", "edits", "auto", "full", "custom"];

/** The level in force for a bot or a thread. Records from before the levels only know whether to approve by itself. */
export function effectiveApprovalMode(record: {
  readonly approvalMode?: string;
  readonly autoApprove?: boolean;
}): ApprovalMode {
  const chosen = APPROVAL_LEVELS.find((level) => level === record.approvalMode);
  return chosen ?? (record.autoApprove ? "auto" : "ask");
}
