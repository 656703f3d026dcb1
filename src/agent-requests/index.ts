export { ApprovalModeMenu } from "./approval-mode/ApprovalModeMenu";
export { ThreadApprovalMode } from "./approval-mode/ThreadApprovalMode";
export { PendingApprovals } from "./approvals/PendingApprovals";
export { ConnectRequestCard } from "./ConnectRequestCard";
export { RequestCard } from "./RequestCard";
export { RuleNote } from "./RuleNote";
