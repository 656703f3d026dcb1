import { lastVisibleMessage } from "@/lib/conversation/last-visible-message";
import type { ToolCall } from "@/lib/records/tool-call";
import { normalizedToolName } from "@/lib/tools/tool-name";
import type { ExpressiveBot } from "./bot-expression";

/** The activity of a busy bot, which determines its mascot's state and accessory. */
export type BotActivity =
  | "replying"
  | "thinking"
  | "recovering"
  | "running"
  | "testing"
  | "deploying"
  | "waiting"
  | "connecting"
  | "driving"
  | "emailing"
  | "talking"
  | "reading"
  | "searching"
  | "browsing"
  | "writing"
  | "planning"
  | "learning"
  | "asking"
  | "showing"
  | "working";

/**
 * The tools that indicate each activity, as space-separated names. If a name's suffix matches several tools, the first
 * one listed wins.
 */
const ACTIVITY_TOOLS: readonly (readonly [BotActivity, tools: string])[] = [
  ["thinking", "reasoning compaction"],
  ["reading", "read list lsp_hover lsp_diagnostics"],
  ["searching", "grep glob codesearch"],
  [
    "browsing",
    "websearch web_search image_search x_search product_search webfetch web_fetch scrape_webpage scrapewebpage",
  ],
  ["writing", "write edit multiedit morph_edit apply_patch patch"],
  ["planning", "todowrite todo_write todoread"],
  ["running", "bash pty_spawn pty_write pty_input pty_kill"],
  ["waiting", "pty_read"],
  ["learning", "skill"],
  ["asking", "question ask"],
  ["showing", "show show_user"],
  ["talking", "task ask_bot delegate_bot post_to_room send_message list_bots list_agents list_rooms"],
  [
    "connecting",
    "zendrel_connectors zendrel_connectors_connectors connector_list zendrel_connectors_discover " +
      "zendrel_connector_discover zendrel_connectors_describe zendrel_connector_describe connector_get " +
      "connector_setup zendrel_connectors_call zendrel_connector_call",
  ],
];

const TOOL_ACTIVITIES: ReadonlyMap<string, BotActivity> = new Map(
  ACTIVITY_TOOLS.flatMap(([activity, tools]) => tools.split(" ").map((tool) => [tool, activity] as const)),
);

const MIN_SUFFIX_LENGTH = 5;

const TEST_COMMAND_PATTERN =
  /\b(?:vitest|jest|pytest|mocha|playwright|tsc|eslint|ruff|mypy|go test|cargo (?:test|check|clippy)|(?:npm|pnpm|yarn|bun)(?: run)? (?:test|lint|typecheck|check))\b/;
const DEPLOY_COMMAND_PATTERN =
  /\b(?:deploy|vercel|netlify|wrangler|flyctl|fly deploy|eas (?:build|submit|update)|zendrel apps|gh release)\b/;
const WAIT_COMMAND_PATTERN = /^\s*(?:sleep|wait)\b|\btail -f\b/;
const MAIL_PATTERN = /\b(?:gmail|outlook|email|mail|inbox)/;
const CHAT_APP_PATTERN = /\b(?:slack|teams|discord|telegram|whatsapp|imessage|sms|inkbox)/;
const CONNECTOR_CALL_PATTERN = /connectors?_call$/;
const SCREEN_TOOL_PATTERN = /^(?:mcp__.*?__)?(?:browser|computer|zoravar)_|^computer$/;

/** The generic label of a connector call that has no more specific description. */
const PLAIN_CONNECTOR_LABEL = "Used a connector";

/** Derives a bot's activity from the last message of its thread. Null while the bot is idle. */
export function botActivity(bot: ExpressiveBot): BotActivity | null {
  if (bot.activity === "waiting-on-you") return "asking";
  if (!bot.busy) return null;
  const last = lastVisibleMessage(bot.messages);
  if (last?.kind === "text" && last.role === "bot") return "replying";
  if (last?.kind !== "activity" || !last.tool.name) return "thinking";
  if (last.tool.ok === false) return "recovering";
  const activity = activityForTool(last.tool.name);
  if (activity === "running") return commandActivity(last.tool);
  if (activity === "connecting") return connectorActivity(last.tool);
  return activity ?? (SCREEN_TOOL_PATTERN.test(last.tool.name.toLowerCase()) ? "driving" : "working");
}

/** Looks up a tool's activity by exact name, then by `_name` suffix. */
function activityForTool(toolName: string): BotActivity | undefined {
  const name = normalizedToolName(toolName);
  const isSuffixOfTool = ([tool]: readonly [string, BotActivity]) =>
    tool.length >= MIN_SUFFIX_LENGTH && name.endsWith(`_${tool}`);
  return TOOL_ACTIVITIES.get(name) ?? [...TOOL_ACTIVITIES].find(isSuffixOfTool)?.[1];
}

function commandActivity({ input, summary = "" }: ToolCall): BotActivity {
  const command = (input ?? summary).toLowerCase();
  if (TEST_COMMAND_PATTERN.test(command)) return "testing";
  if (DEPLOY_COMMAND_PATTERN.test(command)) return "deploying";
  return WAIT_COMMAND_PATTERN.test(command) ? "waiting" : "running";
}

function connectorActivity({ name, spoken, summary = "" }: ToolCall): BotActivity {
  const isCall = CONNECTOR_CALL_PATTERN.test(name.toLowerCase().replaceAll("-", "_"));
  if (isCall && spoken && spoken !== PLAIN_CONNECTOR_LABEL) return "driving";
  const target = summary.toLowerCase();
  if (MAIL_PATTERN.test(target)) return "emailing";
  return CHAT_APP_PATTERN.test(target) ? "talking" : "connecting";
}
