import { capitalize } from "@shared/values/capitalize";
import type { ActionKind } from "@/lib/records/approval";
import { connectorDisplayName } from "@/lib/tools/connector-name";
import { toolWords } from "@/lib/tools/tool-name";

/** A permission request, classified and worded for the user. */
export interface RequestedAction {
  readonly kind: ActionKind;
  /** The request as a question, such as "Delete something?". */
  readonly title: string;
  /** The name of the connected app that the bot wants to use. */
  readonly app?: string;
}

const SHELL_TOOL = /^(?:bash|shell)$|^pty/;
const EDIT_TOOLS = new Set(["edit", "write", "patch", "multiedit", "apply_patch"]);
const WEB_TOOLS = new Set(["webfetch", "websearch", "fetch", "web_search", "web_fetch"]);

/**
 * Matches shell syntax with which a command can run more than its first word says: operators and expansions. Even the
 * expansion of a variable can run commands, as in `${x@P}`. So can control characters in a terminal, where a carriage
 * return acts as Enter.
 */
const SHELL_OPERATOR = /[;&|`<>\p{Cc}]|\$[({[]/u;

/** Matches a call such as `orvane connectors call gmail send_email`, also in the form `gmail.send_email`. */
const CONNECTOR_CALL = /\b(?:zendrel|orvane)\s+connectors\s+call\s+["']?([\w.-]+)(?:["']?[\t ]+["']?(\w[\w.-]*))?/g;

const SELF_SETUP_COMMAND =
  /^(?:zendrel|orvane)\s+(?:triggers?|routines?|skills?|agents?|profile|memory|model)(?![\w-])/;
const SELF_SETUP_PATH =
  /(?:^|\/)\.(?:zendrel|orvane|opencode)\/(?:skills?|agents?|command|commands|triggers?|routines?|memory|profile)\b/i;

const OUTWARD_ACTION_WORD = wholeWordPattern(
  "send|post|reply|publish|tweet|share|invite|forward|comment|message|email|draft_send|create_message|create_post|dm",
);
const DESTRUCTIVE_ACTION_WORD = wholeWordPattern("delete|remove|trash|archive|destroy|cancel|revoke|unsubscribe|purge");

const DESTRUCTIVE_SHELL_COMMAND = [
  /(?:^|[\s;&|(){`"'=,])(?:[^\s;&|(){`"'=,]*\/)?(?:rm|rmdir|unlink|shred|del|erase|rd)(?=$|[\s;&|)<>`$,])/i,
  /\bremove-item\b/i,
  /\b(?:drop\s+(?:table|database)|truncate\s+table)\b/i,
  /\b(?:rmtree|(?:rm|rmdir|unlink)Sync|(?:os|fs|promises)\.(?:rm|rmdir|remove|unlink))\b/i,
];
/** The options that make `find` or a subcommand of Git destructive. */
const DESTRUCTIVE_OPTIONS = new Map([
  ["find", /^-delete\b/],
  ["reset", /^--hard\b/],
  ["branch", /^(?:-[a-z]*d|--delete\b)/],
  // "+main" forces the push, and ":main" deletes the branch.
  ["push", /^(?:-[a-z]*[df]|--(?:force|delete|mirror)\b|[+:]\w)/],
]);

const USER_COMPUTER_TOOL = /desktop|my[-_]?computer|this[-_]?pc|(?<![a-z])cua(?![a-z])/;
const USER_COMPUTER_ACTION = /\bzoravar\.(?:cua|shell|fs)\b/;

/**
 * Classifies a tool call by the tool's name and its arguments. The name takes precedence, because the bot controls the
 * arguments.
 */
export function classifyApproval(tool: string, details: readonly string[]): RequestedAction {
  const name = tool.toLowerCase();
  const detail = details.join("\n").trim();
  if (SHELL_TOOL.test(name)) return commandAction(detail);
  if (USER_COMPUTER_TOOL.test(name)) return USER_COMPUTER;
  if (EDIT_TOOLS.has(name)) return namesOnlySetupFiles(detail) ? SELF : { kind: "edit", title: "Change a file?" };
  if (WEB_TOOLS.has(name)) return { kind: "web", title: "Open a web page?" };
  if (hasWord(tool, DESTRUCTIVE_ACTION_WORD)) return DELETE;
  if (hasWord(tool, OUTWARD_ACTION_WORD)) return SEND;
  const [call] = connectorCalls(detail);
  if (call?.start !== 0 && USER_COMPUTER_ACTION.test(detail)) return USER_COMPUTER;
  return call ? connectorAction(call) : { kind: "other", title: `Use ${toolWords(tool)}?` };
}

/**
 * Only a simple call of the platform's CLI is classified by its subcommand. In any other command the most irreversible
 * action wins, wherever it appears.
 */
function commandAction(command: string): RequestedAction {
  const calls = connectorCalls(withoutShellQuotes(command));
  if (!SHELL_OPERATOR.test(command)) {
    if (SELF_SETUP_COMMAND.test(command)) return SELF;
    if (calls[0]?.start === 0) return connectorAction(calls[0]);
  }
  if (isDestructiveCommand(command) || calls.some(({ action }) => hasWord(action, DESTRUCTIVE_ACTION_WORD)))
    return DELETE;
  if (calls.some(({ action }) => hasWord(action, OUTWARD_ACTION_WORD))) return SEND;
  return USER_COMPUTER_ACTION.test(command) || calls.some(controlsUserComputer) ? USER_COMPUTER : RUN;
}

/** Whether a tool edits files, in which case its request details are paths. */
export function isFileEditTool(tool: string): boolean {
  return EDIT_TOOLS.has(tool.toLowerCase());
}

const DELETE: RequestedAction = { kind: "delete", title: "Delete something?" };
const SEND: RequestedAction = { kind: "send", title: "Send something?" };
const RUN: RequestedAction = { kind: "run", title: "Run a command?" };
const USER_COMPUTER: RequestedAction = { kind: "computer", title: "Use your computer?" };
const SELF: RequestedAction = { kind: "self", title: "Change its own setup?" };

/** Turns `send_email` into "Send email". */
function humanizeToolName(action: string): string {
  const words = action
    .replace(/[_.-]+/g, " ")
    .trim()
    .toLowerCase();
  return capitalize(words);
}

interface ConnectorCall {
  readonly slug: string;
  readonly action: string;
  /** The call's offset in the command's text. */
  readonly start: number;
}

function connectorCalls(text: string): readonly ConnectorCall[] {
  return [...text.matchAll(CONNECTOR_CALL)].flatMap(({ 1: target = "", 2: word, index: start }) => {
    const [, slug, action] = /^([\w-]+)\.(.+)/.exec(target) ?? [];
    // A slug may contain dots too, as in `cal.com send_invite`.
    const isWhole =
      !word || [DESTRUCTIVE_ACTION_WORD, OUTWARD_ACTION_WORD].some((words) => hasWord(action ?? "", words));
    if (slug && action && isWhole) return { slug, action, start };
    return word ? { slug: target, action: word, start } : [];
  });
}

function controlsUserComputer({ slug, action }: ConnectorCall): boolean {
  return USER_COMPUTER_TOOL.test(slug.toLowerCase()) || USER_COMPUTER_ACTION.test(action);
}

function connectorAction(call: ConnectorCall): RequestedAction {
  if (controlsUserComputer(call)) return USER_COMPUTER;
  const { slug, action } = call;
  const app = connectorDisplayName(slug);
  const words = humanizeToolName(action);
  if (hasWord(action, DESTRUCTIVE_ACTION_WORD)) return { kind: "delete", title: `${words} in ${app}?`, app };
  if (hasWord(action, OUTWARD_ACTION_WORD)) return { kind: "send", title: `${words} with ${app}?`, app };
  return { kind: "other", title: `${words} in ${app}?`, app };
}

function isDestructiveCommand(command: string): boolean {
  return [command, withoutShellQuotes(command)].some(
    (spelling) =>
      DESTRUCTIVE_SHELL_COMMAND.some((pattern) => pattern.test(spelling)) ||
      spelling.split("\n").some(hasDestructiveOption),
  );
}

/**
 * Whether a line cleans a Git repository, or gives `find` or Git a destructive option. Reads each word only once,
 * because a regular expression could take hours for a long hostile line.
 */
function hasDestructiveOption(line: string): boolean {
  /** The commands whose options can follow. */
  const commands = new Set<string>();
  /** Whether the next word can be Git's subcommand. After an option, it can also be that option's value. */
  let isAfterGit = false;
  let isAfterOption = false;
  for (const word of line.toLowerCase().match(/\S+/g) ?? []) {
    if ([...commands].some((command) => DESTRUCTIVE_OPTIONS.get(command)?.test(word))) return true;
    const isOption = word.startsWith("-");
    if (isAfterGit && !isOption) {
      const [subcommand = ""] = /^\w+/.exec(word) ?? [];
      if (subcommand === "clean") return true;
      if (DESTRUCTIVE_OPTIONS.has(subcommand)) commands.add(subcommand);
      isAfterGit = isAfterOption;
    }
    isAfterOption = isOption;
    const [end = "", ...ended] = word.split(/[;&|]/).reverse();
    if (ended.length > 0) commands.clear();
    if (/\bfind\b/.test(end)) commands.add("find");
    if (/\bgit$/.test(end)) [isAfterGit, isAfterOption] = [true, false];
  }
  return false;
}

/** Removes quotes and escapes: a shell also runs `"rm"`, `\rm` and `r''m`. */
function withoutShellQuotes(command: string): string {
  return command.replace(/\\\r?\n/g, "").replace(/["'\\]/g, "");
}

/** Matches whole words in a name, splitting camelCase such as `deleteFile` first. */
function hasWord(name: string, words: RegExp): boolean {
  return words.test(name.replace(/([a-z\d])(?=[A-Z])/g, "$1_"));
}

/** Whether all changed paths belong to the bot's own setup. Any other path makes the change an ordinary edit. */
function namesOnlySetupFiles(detail: string): boolean {
  const paths = detail.split("\n").filter((line) => line.trim() !== "");
  return paths.length > 0 && paths.every((path) => SELF_SETUP_PATH.test(resolveDotSegments(path.trim())));
}

function resolveDotSegments(path: string): string {
  const segments: string[] = [];
  for (const segment of path.split(/[/\\]+/)) {
    if (segment === "..") segments.pop();
    else if (segment !== ".") segments.push(segment);
  }
  return segments.join("/");
}

/** Builds a pattern that matches whole words in a name like `gmail_send-email`. */
function wholeWordPattern(words: string): RegExp {
  return new RegExp(`(?:^|[_-]|\\b)(?:${words})(?:$|[_-]|\\b)`, "i");
}
