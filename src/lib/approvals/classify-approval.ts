import type { ActionKind } from "@/lib/records/approval";
import { connectorDisplayName } from "@/lib/tools/connector-name";
import { toolWords } from "@/lib/tools/tool-name";

/** What a request for permission means to a person. */
export interface RequestedAction {
  readonly kind: ActionKind;
  /** A question, such as "Delete something?". */
  readonly title: string;
  /** The connected app that would be used. */
  readonly app?: string;
}

const SHELL_TOOL = /^(?:bash|shell)$|^pty/;
const EDIT_TOOLS = new Set(["edit", "write", "patch", "multiedit", "apply_patch"]);
const WEB_TOOLS = new Set(["webfetch", "websearch", "fetch", "web_search", "web_fetch"]);

/** The command has parts of its own, so that its beginning does not tell what it does. */
const SHELL_OPERATOR = /[;&|`<>\n]|\$\(/;

const CONNECTOR_CALL = /\b(?:zendrel|orvane)\s+connectors\s+call\s+["']?([\w.-]+)["']?\s+["']?([\w.-]+)/g;

const SELF_SETUP_COMMAND =
  /^(?:zendrel|orvane)\s+(?:triggers?|routines?|skills?|agents?|profile|memory|model)(?![\w-])/;
const SELF_SETUP_PATH =
  /(?:^|\/)\.(?:zendrel|orvane|opencode)\/(?:skills?|agents?|command|commands|triggers?|routines?|memory|profile)\b/i;

const OUTWARD_WORD = actionWord(
  "send|post|reply|publish|tweet|share|invite|forward|comment|message|email|draft_send|create_message|create_post|dm",
);
const DESTRUCTIVE_WORD = actionWord("delete|remove|trash|archive|destroy|cancel|revoke|unsubscribe|purge");

const DESTRUCTIVE_COMMANDS = [
  /(?:^|[\s;&|(`"'])(?:\/(?:usr\/)?(?:local\/)?s?bin\/)?(?:rm|rmdir|unlink|shred|del|erase|rd)(?:\s|$)/i,
  /\bremove-item\b/i,
  /\bfind\b.*\s-delete\b/i,
  /\bgit\s+(?:clean\b|reset\s+--hard\b|branch\s+-d\b|push\b.*\s(?:-f|--force)\b)/i,
  /\b(?:drop\s+(?:table|database)|truncate\s+table)\b/i,
  /\b(?:rmtree|unlinkSync|rmSync|os\.remove|os\.unlink)\b/i,
];

const OWN_COMPUTER_TOOL = /desktop|my[-_]?computer|this[-_]?pc|(?<![a-z])cua(?![a-z])/;
const OWN_COMPUTER_ACTION = /\bzoravar\.(?:cua|shell|fs)\b/;

/**
 * Tells what the use of a tool would do, from the tool's name and what it wants to touch. Only a command without parts
 * is judged by how it begins: of several parts, the one that cannot be taken back decides.
 */
export function classifyApproval(tool: string, details: readonly string[]): RequestedAction {
  const name = tool.toLowerCase();
  const detail = details.join("\n");
  const isShell = SHELL_TOOL.test(name);
  const usesOwnComputer = OWN_COMPUTER_TOOL.test(name) || OWN_COMPUTER_ACTION.test(detail);
  const calls = [...detail.matchAll(CONNECTOR_CALL)].map(([, slug = "", action = ""]) => ({ slug, action }));

  if (isShell && SHELL_OPERATOR.test(detail.trim())) {
    const deletes = isDestructiveCommand(detail) || calls.some(({ action }) => DESTRUCTIVE_WORD.test(action));
    if (deletes) return DELETE;
    if (calls.some(({ action }) => OUTWARD_WORD.test(action))) return SEND;
    return usesOwnComputer ? OWN_COMPUTER : RUN;
  }
  if (isShell ? SELF_SETUP_COMMAND.test(detail.trim()) : EDIT_TOOLS.has(name) && namesOnlySetupFiles(detail)) {
    return { kind: "self", title: "Change its own setup?" };
  }
  if (usesOwnComputer) return OWN_COMPUTER;
  if (calls[0]) return connectorAction(calls[0]);
  if (EDIT_TOOLS.has(name)) return { kind: "edit", title: "Change a file?" };
  if (WEB_TOOLS.has(name)) return { kind: "web", title: "Open a web page?" };
  if (isShell) return isDestructiveCommand(detail) ? DELETE : RUN;
  if (DESTRUCTIVE_WORD.test(name)) return DELETE;
  if (OUTWARD_WORD.test(name)) return SEND;
  return { kind: "other", title: `Use ${toolWords(tool)}?` };
}

/** Whether a tool changes files, so that what it wants to touch are paths. */
export function changesFiles(tool: string): boolean {
  return EDIT_TOOLS.has(tool.toLowerCase());
}

const DELETE: RequestedAction = { kind: "delete", title: "Delete something?" };
const SEND: RequestedAction = { kind: "send", title: "Send something?" };
const RUN: RequestedAction = { kind: "run", title: "Run a command?" };
const OWN_COMPUTER: RequestedAction = { kind: "computer", title: "Use your computer?" };

/** An action's name in words: `send_email` reads "Send email". */
export function humanizeToolName(action: string): string {
  const words = action
    .replace(/[_.-]+/g, " ")
    .trim()
    .toLowerCase();
  return words.charAt(0).toUpperCase() + words.slice(1);
}

function connectorAction({ slug, action }: { readonly slug: string; readonly action: string }): RequestedAction {
  const app = connectorDisplayName(slug);
  const words = humanizeToolName(action);
  if (DESTRUCTIVE_WORD.test(action)) return { kind: "delete", title: `${words} in ${app}?`, app };
  if (OUTWARD_WORD.test(action)) return { kind: "send", title: `${words} with ${app}?`, app };
  return { kind: "other", title: `${words} in ${app}?`, app };
}

function isDestructiveCommand(command: string): boolean {
  return DESTRUCTIVE_COMMANDS.some((pattern) => pattern.test(command));
}

/** One file beside the bot's own setup makes the change an ordinary one. */
function namesOnlySetupFiles(detail: string): boolean {
  const paths = detail.split("\n").filter((line) => line.trim() !== "");
  return paths.length > 0 && paths.every((path) => SELF_SETUP_PATH.test(resolved(path.trim())));
}

function resolved(path: string): string {
  const segments: string[] = [];
  for (const segment of path.split(/[/\\]+/)) {
    if (segment === "..") segments.pop();
    else if (segment !== ".") segments.push(segment);
  }
  return segments.join("/");
}

/** Words that stand by themselves in a name like `gmail_send-email`. */
function actionWord(words: string): RegExp {
  return new RegExp(`(?:^|[_-]|\\b)(?:${words})(?:$|[_-]|\\b)`, "i");
}
