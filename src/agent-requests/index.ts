export { ApprovalModeMenu } from "./approval-mode/approval-mode-menu";
export { FullAccessDialog } from "./approval-mode/full-access-dialog";
export { LocalAutoModeDialog } from "./approval-mode/local-auto-mode-dialog";
export { ThreadApprovalMode } from "./approval-mode/thread-approval-mode";
export { PendingApprovalBanner } from "./approvals/pending-approval-banner";
export { ConnectRequestCard } from "./connect-request-card";
export { RequestCard } from "./request-card";
export { RuleNote } from "./rule-note";
