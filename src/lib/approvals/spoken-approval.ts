import { translate } from "@/lib/language/translate";
import type { ApprovalCard } from "@/lib/records/card";
import { teamChangeOf } from "./approval-request";
import { approvalActionLabel } from "./approval-texts";

/** The spoken form of a permission request in a voice call. `requester` is the bot's name. */
export function spokenApprovalPrompt(card: ApprovalCard, requester: string): string {
  const title = card.title.trim();
  switch (teamChangeOf(card)) {
    case "team-setup":
      return `${requester}: ${card.title} Review the details and choose ${card.options[0] ?? ""} or Cancel.`;
    case "skill": {
      const isUpdate = card.skillRequest?.action === "update";
      const usual = translate(isUpdate ? "approval.voice.defaultUpdateSkill" : "approval.voice.defaultEnableSkill");
      const action = translate(isUpdate ? "approval.voice.actionUpdate" : "approval.voice.actionEnable");
      return translate("approval.voice.skill", { requester, title: asSentence(title || usual), action });
    }
    case "profile":
      return translate("approval.voice.profile", {
        requester,
        title: title || translate("approval.voice.defaultUpdateProfile"),
      });
    case "routine":
      return translate("approval.voice.routine", {
        requester,
        title: asSentence(title || translate("approval.voice.defaultConfirmRoutine")),
      });
    case undefined:
      return translate("approval.voice.command", {
        requester,
        tool: approvalActionLabel(card.tool),
        detail: card.subtitle,
      });
  }
}

function asSentence(text: string): string {
  return /[.!?]$/.test(text) ? text : `${text}.`;
}
