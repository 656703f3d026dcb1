import { engineSupportsApproval } from "@/lib/approvals/engine-approval";
import type { ApprovalMode } from "@/lib/records/approval";

/** Nothing in this app can grant the levels beyond these. */
const OFFERED = ["ask", "edits", "auto"] as const satisfies readonly ApprovalMode[];

/** The levels that can be chosen for a bot of this engine. */
export function approvalModeOptions(driverKind: string): readonly ApprovalMode[] {
  return OFFERED.filter(
    (mode) => engineSupportsApproval(driverKind, mode) && !(driverKind === "antigravityAgent" && mode === "auto"),
  );
}
