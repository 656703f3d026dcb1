import { type Form, form, match } from "./line-forms";

/**
 * One action of the agent. A message is parsed line by line, and each line that matches one of the forms below becomes
 * a step. Quotes and backticks mark literal values; they are optional where the line is unambiguous.
 */
export type Step =
  | { readonly does: "run"; readonly command: string }
  | { readonly does: "write"; readonly path: string; readonly text: string }
  | { readonly does: "read"; readonly path: string }
  | { readonly does: "replace"; readonly from: string; readonly to: string; readonly path: string }
  | { readonly does: "list"; readonly path: string }
  | { readonly does: "search"; readonly text: string }
  | { readonly does: "delete"; readonly path: string }
  | { readonly does: "send"; readonly text: string; readonly receiver: string }
  | { readonly does: "tell-words"; readonly count: number }
  | { readonly does: "say"; readonly text: string }
  | { readonly does: "think"; readonly seconds: number }
  | { readonly does: "ask"; readonly question: string; readonly options: readonly string[] }
  /** The first `done` items are completed; the turn ends after item number `until`. */
  | { readonly does: "plan"; readonly items: readonly string[]; readonly done: number; readonly until: number }
  | { readonly does: "carry-on" }
  | { readonly does: "remember"; readonly text: string }
  | { readonly does: "forget"; readonly text: string }
  | { readonly does: "learn"; readonly text: string }
  | { readonly does: "undo" }
  | { readonly does: "show"; readonly page: string }
  | { readonly does: "serve"; readonly folder: string; readonly port: number }
  | { readonly does: "fetch"; readonly address: string }
  | { readonly does: "search-web"; readonly text: string }
  | { readonly does: "call"; readonly tool: string; readonly input: string }
  | { readonly does: "connect"; readonly app: string }
  | { readonly does: "thank"; readonly app: string }
  | { readonly does: "hand-over"; readonly bot: string; readonly text: string }
  | { readonly does: "fail"; readonly error: string }
  | { readonly does: "repeat"; readonly times: number }
  | { readonly does: "introduce" }
  // Steps that the agent adds by itself; no form produces them.
  | { readonly does: "receive"; readonly files: readonly string[] }
  | { readonly does: "wonder"; readonly text: string }
  | { readonly does: "leave-out"; readonly lines: readonly string[] };

/** The forms, the first that fits first. Those with an example are what a newcomer is told to try. */
const FORMS: readonly Form<Step>[] = [
  form("run {command}", "run `ls -la`", ({ command }) => ({ does: "run", command })),
  form("write {path}: {block}", "write `notes.txt`: Milk and eggs", ({ path, block }) => ({
    does: "write",
    path,
    text: block,
  })),
  form("read {path}", "read `notes.txt`", ({ path }) => ({ does: "read", path })),
  form("replace {from} with {to} in {path}", 'replace "Milk" with "Tea" in `notes.txt`', ({ from, to, path }) => ({
    does: "replace",
    from,
    to,
    path,
  })),
  form("list {path}", "list `.`", ({ path }) => ({ does: "list", path })),
  form("search the web for {words}", 'search the web for "tea"', ({ words }) => ({ does: "search-web", text: words })),
  form("search for {words}", 'search for "Tea"', ({ words }) => ({ does: "search", text: words })),
  form("delete {path}", "delete `notes.txt`", ({ path }) => ({ does: "delete", path })),
  form("send {text} to {receiver}", 'send "Lunch at one?" to Ada', ({ text, receiver }) => ({
    does: "send",
    text,
    receiver,
  })),
  form("answer in {count} words", "answer in 300 words", ({ count }) => ({ does: "tell-words", count: Number(count) })),
  form("say: {lines}", "say: **Hello** in _Markdown_", ({ lines }) => ({ does: "say", text: lines })),
  form("think for {count} seconds?", "think for 5 seconds", ({ count }) => ({ does: "think", seconds: Number(count) })),
  form("ask me {question} ({options})", 'ask me "Tea or coffee?" (tea, coffee)', ({ question, options }) => ({
    does: "ask",
    question,
    options: options
      .split(",")
      .map((option) => option.trim())
      .filter(Boolean),
  })),
  form("ask me {question}", undefined, ({ question }) => ({ does: "ask", question, options: [] })),
  form("plan: {items}", "plan: run `date`; list `.`; rest", ({ items }) => plan(items)),
  form("plan, stop after {count}: {items}", "plan, stop after 1: one; two; three", ({ count, items }) =>
    plan(items, Number(count)),
  ),
  form("remember that {that}", "remember that I drink tea", ({ that }) => ({ does: "remember", text: that })),
  form("remember this from now on (save it to your memory): {that}", undefined, ({ that }) => ({
    does: "remember",
    text: that,
  })),
  form("forget that {that}", "forget that I drink tea", ({ that }) => ({ does: "forget", text: that })),
  form("forget this: remove it from your memory and stop using it: {that}", undefined, ({ that }) => ({
    does: "forget",
    text: that,
  })),
  form("create a verification skill from the run below{lines}", undefined, ({ lines }) => ({
    does: "learn",
    text: lines,
  })),
  form("save the steps below as a reusable skill for my review{lines}", undefined, ({ lines }) => ({
    does: "learn",
    text: lines,
  })),
  form("/forget", undefined, () => ({ does: "forget", text: "" })),
  form("show a page: {block}", "show a page: <h1>Hello</h1>", ({ block }) => ({ does: "show", page: block })),
  form("serve {folder} on port {port}", "serve `.` on port 3000", ({ folder, port }) => ({
    does: "serve",
    folder,
    port: Number(port),
  })),
  form("fetch {address}", "fetch `http://localhost:3000`", ({ address }) => ({ does: "fetch", address })),
  form("call {tool} with {lines}", 'call `calendar_lookup` with {"day": "Monday"}', ({ tool, lines }) => ({
    does: "call",
    tool,
    input: lines,
  })),
  form("call {tool}", undefined, ({ tool }) => ({ does: "call", tool, input: "{}" })),
  form("ask to connect {app}", 'ask to connect "Gmail"', ({ app }) => ({ does: "connect", app })),
  form("I've connected {app} — carry on", undefined, ({ app }) => ({ does: "thank", app })),
  form("tell @{bot}: {lines}", "tell @Milo: list `.`", ({ bot, lines }) => ({ does: "hand-over", bot, text: lines })),
  form("fail with {error}", 'fail with "Out of tea"', ({ error }) => ({ does: "fail", error })),
  form("repeat yourself", "repeat yourself", () => ({ does: "repeat", times: 40 })),
  form("keep going: {that}", undefined, () => ({ does: "carry-on" })),
  form("keep going", undefined, () => ({ does: "carry-on" })),
  form("carry on", undefined, () => ({ does: "carry-on" })),
  form("undo the change you just made{that}", undefined, () => ({ does: "undo" })),
  form("undo what you just did{that}", undefined, () => ({ does: "undo" })),
  form("help", undefined, () => ({ does: "introduce" })),
  form("what can you do", undefined, () => ({ does: "introduce" })),
];

/** One line for each thing to try, as a person would type it. */
export const EXAMPLES: readonly string[] = FORMS.flatMap(({ example }) => example ?? []);

export interface Understood {
  /** Tasks run in sequence; the steps of one task run concurrently. */
  readonly tasks: readonly (readonly Step[])[];
  /** Lines that match no form. */
  readonly leftOver: readonly string[];
}

/**
 * Parses a message. A multi-line value that starts on its form's line runs until the next line that matches a form; one
 * that starts on the following line takes the rest of the message, or one fenced block. `pasted` is text that the user
 * attached: it is never parsed for steps, and only fills a value that the message leaves empty.
 */
export function understand(text: string, pasted = ""): Understood {
  const lines = text.split("\n");
  const tasks: Step[][] = [];
  const leftOver: string[] = [];
  for (let next = 0; next < lines.length; ) {
    const line = (lines[next++] ?? "").trim();
    if (!line) continue;
    const found = match(FORMS, line, "loose");
    if (!found) {
      leftOver.push(line);
      continue;
    }
    next += takeLines(found.slots, lines.slice(next), pasted);
    const step = found.form.meaning(found.slots);
    const before = tasks.at(-1);
    if (line.startsWith("+") && before) before.push(step);
    else tasks.push([step]);
  }
  return { tasks, leftOver };
}

/** Fills the form's multi-line slot from the following lines, and returns how many lines it consumed. */
function takeLines(slots: Record<string, string>, following: readonly string[], pasted: string): number {
  const slot = "lines" in slots ? "lines" : "block" in slots ? "block" : undefined;
  if (!slot) return 0;
  if (slots[slot]) {
    const end = following.findIndex((line) => match(FORMS, line.trim(), "exact"));
    const own = end < 0 ? following : following.slice(0, end);
    slots[slot] = [slots[slot], ...own].join("\n").trimEnd();
    return own.length;
  }
  const fence = slot === "block" ? fencedBlock(following) : undefined;
  if (fence) {
    slots[slot] = fence.text;
    return fence.lines;
  }
  const rest = following
    .join("\n")
    .replace(/^\s*\n/, "")
    .trimEnd();
  slots[slot] = rest || pasted;
  return following.length;
}

function fencedBlock(lines: readonly string[]): { text: string; lines: number } | undefined {
  const first = lines.findIndex((line) => line.trim());
  const fence = /^\s*(`{3,}|~{3,})/.exec(lines[first] ?? "")?.[1];
  if (!fence) return undefined;
  const last = lines.findIndex((line, index) => index > first && line.trim() === fence);
  return last < 0 ? undefined : { text: lines.slice(first + 1, last).join("\n"), lines: last + 1 };
}

/** Splits the items at semicolons, except those inside quotes or backticks. */
function plan(text: string, stopAfter = Number.POSITIVE_INFINITY): Step {
  const items = (text.match(/(?:`[^`]*`|"[^"]*"|[^;])+/g) ?? []).map((item) => item.trim()).filter(Boolean);
  return { does: "plan", items, done: 0, until: Math.min(Math.max(stopAfter, 1), items.length) };
}
