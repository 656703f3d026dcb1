import { teamChangeOf } from "@/lib/approvals/approval-request";
import { type MessageKey, translate } from "@/lib/language/translate";
import type { ApprovalCard, RoutineRequest, SkillRequest } from "@/lib/records/card";

export interface ApprovalStatus {
  readonly state: "waiting" | "allowed" | "refused";
  readonly text: string;
}

/** Lower-cased values of `card.answered` that mean "allowed"; the backend stores the chosen option's label. */
const CONSENTS = new Set(["allow", "always allow"]);

const ROUTINE_DONE: Readonly<Record<RoutineRequest["operation"]["action"], MessageKey>> = {
  create: "approval.status.routineScheduled",
  update: "approval.status.routineUpdated",
  pause: "approval.status.routinePaused",
  resume: "approval.status.routineResumed",
  run_now: "approval.status.routineRunQueued",
  delete: "approval.status.routineDeleted",
};

const SKILL_DONE: Readonly<Record<SkillRequest["action"], MessageKey>> = {
  create: "approval.status.skillEnabled",
  update: "approval.status.skillUpdated",
};

export function approvalStatus(card: ApprovalCard): ApprovalStatus {
  const isTeamChange = teamChangeOf(card) !== undefined;
  if (card.answered && CONSENTS.has(card.answered.toLowerCase())) return { state: "allowed", text: doneText(card) };
  // A request that was dismissed without a decision counts as cancelled.
  if (card.answered || card.dismissed) {
    const isCancelled = isTeamChange || !card.answered;
    return { state: "refused", text: translate(isCancelled ? "approval.status.cancelled" : "approval.status.denied") };
  }
  const waiting = isTeamChange ? "approval.status.waitingConfirmation" : "approval.status.waitingAnswer";
  return { state: "waiting", text: translate(waiting) };
}

function doneText({ teamSetupRequest, skillRequest, routineRequest, profileRequest }: ApprovalCard): string {
  if (teamSetupRequest) return teamSetupRequest.deletion ? "Bot deleted" : "Team setup applied";
  if (skillRequest) return translate(SKILL_DONE[skillRequest.action] ?? "approval.status.skillConfirmed");
  if (routineRequest) {
    return translate(ROUTINE_DONE[routineRequest.operation.action] ?? "approval.status.routineConfirmed");
  }
  return translate(profileRequest ? "approval.status.profileUpdated" : "approval.status.allowed");
}
