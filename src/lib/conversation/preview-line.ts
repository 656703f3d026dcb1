import { oneLine } from "@shared/values/one-line";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { ChatMessage, GoalRun } from "@/lib/records/message";
import { shownMessages } from "@/lib/threads/shown-messages";
import { groupIsWaiting } from "@/lib/threads/thread-entries";
import { toolCallLabel } from "@/lib/tools/tool-label";
import { isStoppedRow } from "@/lib/turn-errors/error-row";
import { lastVisibleMessage } from "./last-visible-message";
import { textWithPeerName } from "./peer-message";
import { readableText } from "./readable-text";

const GOAL_RUN_STATUS_LABELS: Readonly<Record<GoalRun["status"], string>> = {
  working: "Working",
  completed: "Completed",
  "needs-input": "Needs your input",
  blocked: "Blocked",
  "limit-reached": "Turn limit reached",
  paused: "Paused",
  stopped: "Stopped",
  failed: "Failed",
};

/** The maximum length of a preview, which is more than any row can display. */
const PREVIEW_LENGTH = 300;

/** The line below a bot's name: its status if waiting or busy, otherwise its last message. */
export function botPreviewLine(bot: Bot): string {
  if (bot.activity === "waiting-on-you") return translate("sidebar.preview.waiting");
  if (bot.busy) return translate("sidebar.preview.working");
  const message = lastVisibleMessage(shownMessages(bot));
  if (!message) return "";
  if (message.kind === "screen") return translate("sidebar.preview.screenFrame");
  return previewText(message);
}

/** The line below a group chat's name: its status if waiting or busy, otherwise the last message with its sender. */
export function groupPreviewLine(group: Group, bots: readonly Bot[]): string {
  if (groupIsWaiting(group)) return translate("sidebar.preview.waiting");
  if (group.busyBotId) {
    const name = bots.find(({ id }) => id === group.busyBotId)?.name ?? translate("sidebar.preview.aBot");
    return translate("sidebar.preview.botWorking", { name });
  }
  if (group.working) return translate("sidebar.preview.teamWorking");
  const message = lastVisibleMessage(group.messages);
  if (!message) return translate("sidebar.preview.noMessages");
  const text = previewText(message);
  if (message.role === "user") return translate("sidebar.preview.you", { text });
  return message.from ? `${message.from.name}: ${text}` : text;
}

function goalRunSummary({ status, detail, goal }: GoalRun): string {
  const text = oneLine(detail ?? "") || oneLine(goal ?? "");
  const label = GOAL_RUN_STATUS_LABELS[status];
  return text ? `${label}: ${text}` : label;
}

function previewText(message: ChatMessage): string {
  if (isStoppedRow(message)) return translate("chatView.stopped");
  switch (message.kind) {
    case "text":
      return plainPreview(textWithPeerName(message));
    case "options":
      return message.card.title || translate("question.title");
    case "activity":
      return toolCallLabel(message.tool);
    case "goal.run":
      return message.goalRun ? goalRunSummary(message.goalRun) : (message.text ?? "");
    case "routine.run":
      return message.text ?? "";
    default:
      return "";
  }
}

/** The beginning of a message's Markdown as plain text, without the marks that only the app reads. */
export function plainPreview(markdown: string): string {
  return stripMarkdown(readableText(markdown).slice(0, PREVIEW_LENGTH)).trim();
}

/** Matches a link or an image. Its address can contain spaces and parentheses, as in "Budget (1).xlsx". */
const LINK_PATTERN = /!?\[([^[\]]*)\]\((?:[^()\n]|\([^()\n]*\)){0,2000}\)/g;

/** Strips Markdown syntax for a one-line plain-text preview. */
export function stripMarkdown(text: string): string {
  return text.replace(LINK_PATTERN, "$1").replace(/^```.*$|^#{1,6} |^> |\*\*|~~|`/gm, "");
}
