import { teamChangeOf } from "@/lib/approvals/approval-request";
import { approvalActionLabel } from "@/lib/approvals/approval-texts";
import { translate } from "@/lib/language/translate";
import type { ApprovalCard } from "@/lib/records/card";

/** The runtime's name for the tool that a request is about. Team setup requests have none. */
export function requestedToolName(card: ApprovalCard): string | undefined {
  switch (teamChangeOf(card)) {
    case "team-setup":
      return undefined;
    case "skill":
      return card.skillRequest?.action === "update" ? "update_skill" : "stage_skill";
    case "profile":
      return "update_profile";
    case "routine":
      return card.routineRequest?.operation.action === "create" ? "schedule_routine" : "manage_routine";
    case undefined:
      return card.tool;
  }
}

/** The request's title: which bot wants to do what. */
export function approvalTitle(card: ApprovalCard, requester: string | undefined): string {
  if (card.teamSetupRequest) return card.title;
  if (card.profileRequest) {
    const { botId, targetBotId, targetName } = card.profileRequest;
    const name = requester ?? translate("approval.someone");
    return botId === targetBotId
      ? translate("approval.card.profileWantsToOwn", { name })
      : translate("approval.card.profileWantsToOther", { name, target: targetName });
  }
  const action = approvalActionLabel(requestedToolName(card));
  return requester
    ? translate("approval.card.namedWantsTo", { name: requester, action })
    : translate("approval.card.wantsTo", { action });
}
