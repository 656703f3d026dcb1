import type { ActionKind, ApprovalChoice, ApprovalMode, ApprovalRules } from "@/lib/records/approval";

/** All categories of permission requests, in display order. */
export const ACTION_KINDS: readonly ActionKind[] = [
  "send",
  "delete",
  "edit",
  "run",
  "web",
  "computer",
  "self",
  "other",
];

/** The policy for a permission request: the rule for its kind, or else the approval level's default. */
export function actionPolicy(mode: ApprovalMode, rules: ApprovalRules | undefined, kind: ActionKind): ApprovalChoice {
  return rules?.[kind] ?? defaultActionPolicy(mode, kind);
}

export function defaultActionPolicy(mode: ApprovalMode, kind: ActionKind): ApprovalChoice {
  if (kind === "self") return "allow";
  switch (mode) {
    case "full":
    case "custom":
      return "allow";
    case "auto":
    case "edits":
      return kind === "send" || kind === "delete" ? "ask" : "allow";
    case "ask":
      return "ask";
  }
}
