import { type MessageKey, translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";

/** What a tool does, by the whole words in its name; the first that fits. */
const TOOL_ACTIVITY_RULES: readonly (readonly [RegExp, MessageKey])[] = [
  [/\b(?:bash|shell|terminal|exec|command|run_command)\b/i, "chat.activity.runCommand"],
  [/\b(?:read|read_file|view|open_file)\b/i, "chat.activity.readFile"],
  [/\b(?:write|write_file|create_file)\b/i, "chat.activity.writeFile"],
  [/\b(?:edit|apply_patch|replace|str_replace)\b/i, "chat.activity.editFile"],
  [/\b(?:web_search|search_web)\b/i, "chat.activity.searchWeb"],
  [/\b(?:web_fetch|fetch_url|read_page)\b/i, "chat.activity.readPage"],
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

/** What a busy bot is at, in a few words, by the last message of its thread. */
export function currentActivityLabel(lastMessage: ChatMessage | undefined): string {
  if (lastMessage?.kind !== "activity" || lastMessage.comm) return translate("chat.activity.thinking");
  const { name, spoken, ok } = lastMessage.tool;
  if (ok !== undefined || name === "reasoning") return translate("chat.activity.thinking");
  if (spoken?.trim()) return activityLabel(spoken);
  const ownName = name.replace(/^mcp__[^_]+__/, "").replace(/:.*$/s, "");
  const known = TOOL_ACTIVITY_RULES.find(([words]) => words.test(ownName));
  return translate(known?.[1] ?? "chat.activity.working");
}

function activityLabel(spoken: string): string {
  const words = spoken.trim().replace(/[.\s]+$/, "");
  return words ? words.charAt(0).toUpperCase() + words.slice(1) : translate("chat.activity.thinking");
}
