import type { ApprovalMessage } from "@/lib/approvals/approval-request";
import { classifyApproval } from "@/lib/approvals/classify-approval";
import type { ApprovalCard } from "@/lib/records/card";
import type { OptionsMessage, RuleNote } from "@/lib/records/message";

const LONG_COMMAND = `echo "Looking through the exports of the last twelve months for lines that were rounded twice" && ${Array.from({ length: 12 }, (_, month) => `cat exports/${month + 1}.csv`).join(" && ")} > /tmp/all.csv && node totals.mjs --in /tmp/all.csv && rm -rf exports`;

const SKILL = `---
name: month-end
description: Close the books of a month.
---

1. Export the invoices of the month.
2. Add them up, and round once, at the end.`;

/** One approval request per action category, in the format that the backend sends. */
export const ACTIONS: readonly ApprovalMessage[] = [
  approvalRequest("bash", "npm test -- --run totals"),
  approvalRequest("bash", LONG_COMMAND),
  approvalRequest(
    "bash",
    `orvane connectors call gmail send_email '{"to":"ada@example.com","text":"The totals are right now."}'`,
  ),
  approvalRequest(
    "apply_patch",
    "src/export/totals.ts\nsrc/export/round.ts\n/workspace/.zendrel/skills/../../notes.md",
  ),
  approvalRequest("webfetch", "https://example.com/rates"),
  approvalRequest("my-computer_click", "400, 300"),
  approvalRequest("edit", ".zendrel/skills/month-end/SKILL.md"),
  approvalRequest("mcp__tracker__create_issue", '{"title":"Totals are rounded twice"}'),
];

/** Approval requests that change a skill, a routine, a profile or the team. */
export const TEAM_CHANGES: readonly ApprovalMessage[] = [
  approvalRequest("stage_skill", "month-end", {
    title: "Enable this skill?",
    skillRequest: {
      action: "create",
      name: "month-end",
      source: "March totals",
      preview: SKILL,
      sha256: "ab".repeat(32),
    },
  }),
  approvalRequest("update_skill", "month-end", {
    title: "Update this skill?",
    skillRequest: { action: "update", name: "month-end", source: "", preview: SKILL, sha256: "ab" },
  }),
  approvalRequest("manage_routine", "Weekly supplier report\nPause until Monday", {
    title: "Pause this routine?",
    routineRequest: { operation: { action: "pause" } },
  }),
  approvalRequest("update_profile", "Looks after the books and the invoices.", {
    title: "Update this profile?",
    profileRequest: { botId: "ledger", targetBotId: "scout", targetName: "Scout" },
  }),
  approvalRequest("team_setup", "Scout and its threads are deleted.", {
    title: "Delete Scout?",
    options: ["Delete Scout"],
    teamSetupRequest: { deletion: true },
  }),
];

export const QUESTIONS: readonly OptionsMessage[] = [
  question("tool", {
    title: "Rounding",
    subtitle: "Shall I round each line, or only the sum?",
    options: ["Each line", "Only the sum", "Skip"],
    requestId: "tool:1",
  }),
  question("several", {
    title: "Ledger is asking",
    subtitle: "",
    options: [],
    requestId: "several",
    questionRequest: {
      questions: [
        {
          question: "Which month first?",
          header: "Month",
          options: [{ label: "February" }, { label: "March", description: "Three invoices are open" }],
        },
        {
          question: "Who gets the result?",
          multiSelect: true,
          options: [{ label: "Ada" }, { label: "Ben" }],
        },
      ],
    },
  }),
];

export const NOTES: readonly RuleNote[] = [
  {
    kind: "blocked",
    text: "Blocked by your rules: Send something — Ledger stopped here",
    detail: "Send a message to carry on another way.",
    wording: {
      text: "ruleNote.blocked",
      detail: "ruleNote.carryOn",
      values: { name: "Ledger", action: "Send something" },
    },
  },
  {
    kind: "self",
    text: "Changed its own setup",
    detail: ".zendrel/skills/month-end/SKILL.md\n.zendrel/memory/people.md",
    undo: "Please undo the change you just made to your own setup.",
  },
];

function approvalRequest(tool: string, subtitle: string, fields: Partial<ApprovalCard> = {}): ApprovalMessage {
  const { title } = classifyApproval(tool, [subtitle]);
  const requestId = `${tool} ${subtitle}`;
  const options = ["Allow", "Always allow", "Deny"];
  return {
    id: requestId,
    role: "bot",
    kind: "options",
    at: 0,
    card: { title, subtitle, options, requestId, tool, ...fields },
  };
}

function question(id: string, card: OptionsMessage["card"]): OptionsMessage {
  return { id, role: "bot", kind: "options", at: 0, card };
}
