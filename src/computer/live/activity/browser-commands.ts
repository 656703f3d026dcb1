import { capitalize } from "@shared/values/capitalize";
import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import type { ToolCall } from "@/lib/records/tool-call";
import { isShellCall, stepCommandLine, toolInputObject } from "./tool-payload";

/** One call of `agent-browser` in a shell step. It has only the fields that its verb uses. */
export interface BrowserCommand {
  readonly verb:
    | "open"
    | "click"
    | "hover"
    | "type"
    | "press"
    | "scroll"
    | "wait"
    | "screenshot"
    | "read"
    | "back"
    | "other";
  readonly label: string;
  readonly url?: string;
  readonly target?: string;
  readonly text?: string;
  readonly path?: string;
}

const PROGRAM = "agent-browser";
const MENTIONS_PROGRAM = /\bagent-browser\b/;
const LAUNCHERS = ["npx", "bunx", "pnpx"];

/** A double-quoted word, a single-quoted word, a separator or a bare word. */
const TOKEN = /"((?:\\.|[^"\\\n])*)"|'([^'\n]*)'|(&&|\|\||[;\n])|((?:(?!&&|\|\|)[^\s;])+)/g;

/** The browser commands in a shell step, or undefined if it has none. */
export const parseBrowserCommands = memoizeByIdentity((tool: ToolCall): readonly BrowserCommand[] | undefined => {
  const text = isShellCall(tool) ? commandText(tool) : "";
  if (!MENTIONS_PROGRAM.test(text)) return undefined;
  const commands = splitCommands(text).flatMap((words) => browserCommandOf(words) ?? []);
  return commands.length > 0 ? commands : undefined;
});

function commandText(tool: ToolCall): string {
  const input = toolInputObject(tool);
  if (!input) return stepCommandLine(tool);
  const text = textsIn(input).join("\n");
  return MENTIONS_PROGRAM.test(text) ? text : `${text}\n${tool.summary ?? ""}`;
}

function textsIn(value: unknown): string[] {
  if (typeof value === "string") return [value];
  return typeof value === "object" && value !== null ? Object.values(value).flatMap(textsIn) : [];
}

/** Splits a command line into commands, each as a list of words. Separators inside quotes are ignored. */
function splitCommands(text: string): string[][] {
  const commands: string[][] = [[]];
  for (const [, doubleQuoted, singleQuoted, separator, bare = ""] of text.matchAll(TOKEN)) {
    if (separator) commands.push([]);
    else commands.at(-1)?.push(doubleQuoted ?? singleQuoted ?? bare);
  }
  return commands;
}

function browserCommandOf(words: readonly string[]): BrowserCommand | undefined {
  const [program, ...rest] = LAUNCHERS.includes(words[0] ?? "") ? words.slice(1) : words;
  const [name, ...args] = rest.filter((word) => !/^--./.test(word));
  if (program !== PROGRAM || !name) return undefined;
  const delay = words.includes("--delay") ? words[words.indexOf("--delay") + 1] : undefined;
  return toBrowserCommand(name.toLowerCase(), args, delay);
}

function toBrowserCommand(name: string, args: readonly string[], delay: string | undefined): BrowserCommand {
  const [first, ...others] = args;
  const isOneOf = (names: string) => names.split(" ").includes(name);
  if (isOneOf("open goto navigate visit")) return { verb: "open", label: "Open", url: first };
  if (name === "dblclick") return { verb: "click", label: "Double-click", target: first };
  if (isOneOf("click tap check uncheck select")) return { verb: "click", label: "Click", target: first };
  if (isOneOf("hover focus")) return { verb: "hover", label: capitalize(name), target: first };
  if (isOneOf("fill type input")) return { verb: "type", label: "Type", target: first, text: others.join(" ") };
  if (isOneOf("press key keypress")) return { verb: "press", label: "Press", text: first };
  if (isOneOf("scroll scrollintoview")) return { verb: "scroll", label: "Scroll", text: first };
  if (name === "wait") return { verb: "wait", label: "Wait", text: delay ? `${delay} ms` : first };
  if (isOneOf("snapshot get text html eval find")) return { verb: "read", label: "Read page" };
  if (name === "screenshot") {
    return { verb: "screenshot", label: "Screenshot", path: args.find((arg) => /\.(?:png|jpe?g|webp)$/i.test(arg)) };
  }
  return { verb: isOneOf("back forward reload") ? "back" : "other", label: capitalize(name) };
}
