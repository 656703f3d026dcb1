import { engineSupportsApproval } from "@/lib/approvals/engine-approval";
import type { ApprovalMode } from "@/lib/records/approval";

/** The modes that this app can grant. Full access and Custom can only be set in the packaged desktop app. */
const OFFERED = ["ask", "edits", "auto"] as const satisfies readonly ApprovalMode[];

export function approvalModeOptions(driverKind: string): readonly ApprovalMode[] {
  return OFFERED.filter(
    (mode) => engineSupportsApproval(driverKind, mode) && !(driverKind === "antigravityAgent" && mode === "auto"),
  );
}
