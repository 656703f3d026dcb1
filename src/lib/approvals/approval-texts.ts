import { capitalize } from "@shared/values/capitalize";
import { asQuestion } from "@/lib/language/punctuation";
import { currentLanguage, type MessageKey, translate, translateOr } from "@/lib/language/translate";
import type { ApprovalCard } from "@/lib/records/card";
import { toolWords } from "@/lib/tools/tool-name";
import { requestedAction, teamChangeOf } from "./approval-request";

const ACTIONS = new Map(
  Object.entries<MessageKey>({
    Bash: "approval.tool.runCommand",
    bash: "approval.tool.runCommand",
    shell: "approval.tool.runCommand",
    Read: "approval.tool.readFile",
    read: "approval.tool.readFile",
    Write: "approval.tool.writeFile",
    write: "approval.tool.writeFile",
    Edit: "approval.tool.editFile",
    edit: "approval.tool.editFile",
    apply_patch: "approval.tool.editFile",
    WebFetch: "approval.tool.fetchWebPage",
    webfetch: "approval.tool.fetchWebPage",
    fetch: "approval.tool.fetchWebPage",
    WebSearch: "approval.tool.searchWeb",
    websearch: "approval.tool.searchWeb",
    schedule_routine: "approval.tool.scheduleRoutine",
    manage_routine: "approval.tool.changeRoutine",
    stage_skill: "approval.tool.enableSkill",
    update_skill: "approval.tool.updateSkill",
    update_profile: "approval.tool.updateProfile",
    delete: "approval.tool.deleteFile",
    think: "approval.tool.think",
    other: "approval.tool.takeAction",
    tool: "approval.tool.useTool",
    zendrel_connectors_call: "approval.tool.useTool",
  }),
);

const LABELS = new Map(
  Object.entries<MessageKey>({
    Bash: "approval.label.commandRequested",
    shell: "approval.label.commandRequested",
    Read: "approval.label.fileReadRequested",
    Write: "approval.label.fileChangeRequested",
    Edit: "approval.label.fileChangeRequested",
    edit: "approval.label.fileChangeRequested",
  }),
);

/** Describes a tool as a phrase that follows "wants to", such as "run a command". */
export function approvalActionLabel(tool: string | undefined): string {
  if (!tool) return translate("approval.tool.takeAction");
  const key = ACTIONS.get(tool);
  return key ? translate(key) : translate("approval.tool.useNamed", { tool: toolWords(tool) });
}

/** The title of a request that changes the team's setup, or whose bot is unknown. */
export function approvalLabel(card: ApprovalCard): string {
  switch (teamChangeOf(card)) {
    case "team-setup":
      return card.title;
    case "skill":
      return translate(
        card.skillRequest?.action === "update" ? "approval.label.updateSkill" : "approval.label.enableSkill",
      );
    case "profile":
      return translate("approval.label.confirmProfileChange");
    case "routine":
      return translate(
        card.routineRequest?.operation.action === "create"
          ? "approval.label.confirmRoutine"
          : "approval.label.confirmRoutineChange",
      );
    case undefined:
      return translate(LABELS.get(card.tool) ?? "approval.label.requested");
  }
}

/**
 * The card's title, if it is a specific question such as "Delete something?". These questions only exist in English; in
 * other languages the callers show their own translated text.
 */
export function approvalQuestion(card: ApprovalCard): string | undefined {
  if (currentLanguage() !== "en") return undefined;
  const title = card.title.trim();
  return !teamChangeOf(card) && title.endsWith("?") && !title.startsWith("Allow ") ? title : undefined;
}

/** A short question about the request, such as "Run a command?". */
export function approvalTitle(card: ApprovalCard): string {
  return approvalQuestion(card) ?? asQuestion(capitalize(approvalActionLabel(card.tool)));
}

/** Explains what will happen if the user allows the request. */
export function approvalMeaningText(card: ApprovalCard): string {
  const { kind, app } = requestedAction(card);
  switch (kind) {
    case "send":
      return app ? translate("approval.meaning.send", { app }) : translate("approval.meaning.sendAccount");
    case "delete":
      return app ? translate("approval.meaning.deleteIn", { app }) : translate("approval.meaning.delete");
    case "other":
      return app ? translate("approval.meaning.otherApp", { app }) : translate("approval.meaning.other");
    case "edit":
    case "run":
    case "web":
    case "computer":
    case "self":
      return translate(`approval.meaning.${kind}`);
  }
}

/** The reason why auto-approval was withheld, if it was. */
export function withheldApprovalReason({ heldCode, held }: ApprovalCard): string | undefined {
  return translateOr(heldCode, held);
}
