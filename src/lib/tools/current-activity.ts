import { capitalize } from "@shared/values/capitalize";
import { type MessageKey, translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { isConnectorCall } from "@/lib/tools/connector-call";
import { toolCallLabel } from "@/lib/tools/tool-label";

/** Activity labels by whole words in the tool's name. The first match wins. */
const TOOL_ACTIVITY_RULES: readonly (readonly [RegExp, MessageKey])[] = [
  [/\b(?:bash|shell|terminal|exec|command|run_command)\b/i, "chat.activity.runCommand"],
  [/\b(?:read|read_file|view|open_file)\b/i, "chat.activity.readFile"],
  [/\b(?:write|write_file|create_file)\b/i, "chat.activity.writeFile"],
  [/\b(?:edit|apply_patch|replace|str_replace)\b/i, "chat.activity.editFile"],
  [/\b(?:web_?search|search_web)\b/i, "chat.activity.searchWeb"],
  [/\b(?:web_?fetch|fetch_url|read_page)\b/i, "chat.activity.readPage"],
  [/\b(?:grep|glob|find|search)\b/i, "chat.activity.searching"],
  [/\b(?:screenshot|screen_capture)\b/i, "chat.activity.screen"],
  [/\b(?:click|type|keypress|press|scroll|computer)\b/i, "chat.activity.computer"],
  [/\b(?:open_url|navigate)\b/i, "chat.activity.openPage"],
  [/\b(?:list_bots|list_agents)\b/i, "chat.activity.whosAround"],
  [/\blist_rooms\b/i, "chat.activity.rooms"],
  [/\bpost_to_room\b/i, "chat.activity.postRoom"],
  [/\bdelegate_bot\b/i, "chat.activity.handoff"],
  [/\b(?:ask_bot|send_message)\b/i, "chat.activity.askTeammate"],
];

/**
 * Activity labels of connector calls, by the label that the backend gives them. Their tool names cannot be used,
 * because they are all the same. Backend labels are mostly in the past tense, so one that is missing here is not shown
 * for an unfinished call.
 */
const CONNECTOR_ACTIVITIES: ReadonlyMap<string, MessageKey> = new Map([
  ["Ran on This PC", "chat.activity.runCommand"],
  ["Started", "chat.activity.runCommand"],
  ["Saved file", "chat.activity.writeFile"],
  ["Read file", "chat.activity.readFile"],
  ["Looked at the screen", "chat.activity.screen"],
  ["Opened in browser", "chat.activity.openPage"],
  ["Read the page", "chat.activity.readPage"],
  ["⚡ Fast mode", "toolLabel.fastMode"],
]);

/** A short label for what a busy bot is doing, based on the last message of its thread. */
export function currentActivityLabel(lastMessage: ChatMessage | undefined): string {
  if (waitsForConnection(lastMessage)) return translate("chat.activity.offline");
  if (lastMessage?.kind !== "activity" || lastMessage.comm) return translate("chat.activity.thinking");
  const { tool } = lastMessage;
  if (tool.ok !== undefined || tool.name === "reasoning") return translate("chat.activity.thinking");
  return runningCallLabel(tool);
}

/** Whether the user is offline and no bot has started to reply. */
export function waitsForConnection(lastMessage: ChatMessage | undefined): boolean {
  return lastMessage?.role === "user" && globalThis.navigator?.onLine === false;
}

/**
 * The label of a running call. Its own label is usually in the past tense ("Wrote"), so an "-ing" form is preferred.
 */
export function runningCallLabel({ name, spoken = "" }: ToolCall): string {
  if (isConnectorCall(name)) return translate(CONNECTOR_ACTIVITIES.get(spoken) ?? "chat.activity.working");
  const words = spoken.trim().replace(/(?<![.…\s])[.…\s]+$/, "");
  const ownLabel = words && capitalize(toolCallLabel({ name, spoken: words }));
  if (/^\p{L}+ing\b/u.test(ownLabel)) return ownLabel;
  const ownName = name.replace(/^mcp__[^_]+__/, "").replace(/:.*$/s, "");
  const known = TOOL_ACTIVITY_RULES.find(([names]) => names.test(ownName));
  return known ? translate(known[1]) : ownLabel || translate("chat.activity.working");
}

/** What a call did or, while it has no result yet, what it is doing. */
export function callStatusLabel(tool: ToolCall): string {
  return tool.ok === undefined ? runningCallLabel(tool) : toolCallLabel(tool);
}
