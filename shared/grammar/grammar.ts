import type { HelpEntry } from "./help";
import { type Form, form, match } from "./line-forms";
import { THIS_PC_FORMS, type ThisPcStep } from "./this-pc-forms";

/**
 * One action of the agent. A message is parsed line by line, and each line that matches one of the forms below becomes
 * a step. Quotes and backticks mark literal values; they are optional where the line is unambiguous.
 */
export type Step =
  | ThisPcStep
  | { readonly does: "run"; readonly command: string }
  | { readonly does: "write"; readonly path: string; readonly text: string }
  | { readonly does: "read"; readonly path: string }
  | { readonly does: "replace"; readonly from: string; readonly to: string; readonly path: string }
  | { readonly does: "list"; readonly path: string }
  | { readonly does: "search"; readonly text: string }
  | { readonly does: "find"; readonly pattern: string }
  | { readonly does: "show-file"; readonly path: string }
  | { readonly does: "browse"; readonly address: string; readonly target?: string }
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
  | { readonly does: "list-skills" }
  | { readonly does: "use-skill"; readonly name: string }
  /** An empty name or text is taken from the user's last request. */
  | { readonly does: "save-skill"; readonly name: string; readonly text: string }
  | { readonly does: "set-up-itself" }
  /** The item's id, such as "essentials/weekly-review". */
  | { readonly does: "add-from-marketplace"; readonly item: string }
  | { readonly does: "set-up-from-template"; readonly template: string }
  | { readonly does: "create-routine"; readonly task: string; readonly time: RoutineTime }
  | { readonly does: "add-webhook"; readonly name: string }
  | { readonly does: "check-in"; readonly responsibility: string }
  | { readonly does: "brief" }
  | { readonly does: "undo" }
  | { readonly does: "show"; readonly page: string }
  | { readonly does: "serve"; readonly folder: string; readonly port: number }
  | { readonly does: "deploy"; readonly folder: string }
  | { readonly does: "fetch"; readonly address: string }
  | { readonly does: "search-web"; readonly text: string }
  | { readonly does: "call"; readonly tool: string; readonly input: string }
  | { readonly does: "connect"; readonly app: string }
  /** An empty account is the bot's only one. Without text, the notes are listed. */
  | { readonly does: "use-app"; readonly app: string; readonly account: string; readonly text?: string }
  | { readonly does: "thank"; readonly app: string }
  | { readonly does: "hand-over"; readonly bot: string; readonly text: string }
  | { readonly does: "list-missed" }
  | { readonly does: "fail"; readonly error: string }
  | { readonly does: "repeat"; readonly times: number }
  | { readonly does: "name-model" }
  | { readonly does: "describe-recording" }
  | { readonly does: "introduce" }
  | { readonly does: "help" }
  | { readonly does: "show-workspace" }
  | { readonly does: "set-up" }
  // Steps that the agent adds by itself; no form produces them.
  | { readonly does: "compare"; readonly previous: string }
  | { readonly does: "write-notes"; readonly transcript: string }
  | { readonly does: "recall-call"; readonly said: readonly string[] }
  | { readonly does: "receive"; readonly files: readonly string[] }
  | { readonly does: "wonder"; readonly text: string }
  | { readonly does: "decline-floor"; readonly bot: string }
  | { readonly does: "leave-out"; readonly lines: readonly string[] };

/** A time of day, "HH:MM", or a number of minutes from now. */
type RoutineTime =
  | { readonly daily: string; readonly inMinutes?: undefined }
  | { readonly inMinutes: number; readonly daily?: undefined };

/** Every sentence that the agent understands; the first match wins. `help` lists those that have a help entry. */
const FORMS: readonly Form<Step>[] = [
  ...THIS_PC_FORMS,
  form(
    "run {command}",
    { group: "Commands and pages", example: "run `ls -la`", description: "Runs a shell command", featured: true },
    ({ command }) => ({ does: "run", command }),
  ),
  form(
    "write {path}: {block}",
    {
      group: "Files",
      example: "write `notes.txt`: Milk and eggs",
      description: "Creates or overwrites a file",
      featured: true,
    },
    ({ path, block }) => ({
      does: "write",
      path,
      text: block,
    }),
  ),
  form("read {path}", { group: "Files", example: "read `notes.txt`", description: "Shows a file" }, ({ path }) => ({
    does: "read",
    path,
  })),
  form(
    "replace {from} with {to} in {path}",
    { group: "Files", example: 'replace "Milk" with "Tea" in `notes.txt`', description: "Edits a file" },
    ({ from, to, path }) => ({
      does: "replace",
      from,
      to,
      path,
    }),
  ),
  form("list {path}", { group: "Files", example: "list `.`", description: "Lists a folder" }, ({ path }) => ({
    does: "list",
    path,
  })),
  form(
    "search the web for {words}",
    {
      group: "Web and apps",
      example: 'search the web for "tea"',
      description: "Searches a small built-in collection of pages",
      featured: true,
    },
    ({ words }) => ({ does: "search-web", text: words }),
  ),
  form(
    "search for {words}",
    { group: "Files", example: 'search for "Tea"', description: "Searches the files in the workspace" },
    ({ words }) => ({ does: "search", text: words }),
  ),
  form(
    "find {pattern}",
    { group: "Files", example: "find `*.md`", description: "Finds files by name" },
    ({ pattern }) => ({ does: "find", pattern }),
  ),
  form(
    "show {file}",
    { group: "Files", example: "show `report.pdf`", description: "Presents a file in the thread and the Live tab" },
    ({ file }) => ({ does: "show-file", path: file }),
  ),
  form(
    "delete {path}",
    { group: "Files", example: "delete `notes.txt`", description: "Deletes a file or folder" },
    ({ path }) => ({ does: "delete", path }),
  ),
  form(
    "send {text} to {receiver}",
    {
      group: "Web and apps",
      example: 'send "Lunch at one?" to Ada',
      description: "Sends an email to the local outbox",
    },
    ({ text, receiver }) => ({
      does: "send",
      text,
      receiver,
    }),
  ),
  form(
    "answer in {count} words",
    { group: "Testing", example: "answer in 300 words", description: "Streams a reply of that length" },
    ({ count }) => ({ does: "tell-words", count: Number(count) }),
  ),
  form(
    "say: {lines}",
    { group: "Conversation", example: "say: **Hello** in _Markdown_", description: "Replies with exactly this text" },
    ({ lines }) => ({ does: "say", text: lines }),
  ),
  form(
    "think for {count} seconds?",
    { group: "Testing", example: "think for 5 seconds", description: "Streams reasoning for that long" },
    ({ count }) => ({ does: "think", seconds: Number(count) }),
  ),
  form(
    "ask me {question} ({options})",
    {
      group: "Conversation",
      example: 'ask me "Tea or coffee?" (tea, coffee)',
      description: "Asks you a question; the options are optional",
      featured: true,
    },
    ({ question, options }) => ({
      does: "ask",
      question,
      options: options
        .split(",")
        .map((option) => option.trim())
        .filter(Boolean),
    }),
  ),
  form("ask me {question}", undefined, ({ question }) => ({ does: "ask", question, options: [] })),
  form(
    "plan: {items}",
    {
      group: "Plans and memory",
      example: "plan: run `date`; list `.`; rest",
      description: "Makes a to-do list and works through it",
    },
    ({ items }) => plan(items),
  ),
  form(
    "plan, stop after {count}: {items}",
    {
      group: "Plans and memory",
      example: "plan, stop after 1: one; two; three",
      description: "Stops early; “carry on” resumes the plan",
    },
    ({ count, items }) => plan(items, Number(count)),
  ),
  form(
    "remember that {that}",
    { group: "Plans and memory", example: "remember that I drink tea", description: "Adds a line to the memory file" },
    ({ that }) => ({ does: "remember", text: that }),
  ),
  form("remember this from now on (save it to your memory): {that}", undefined, ({ that }) => ({
    does: "remember",
    text: that,
  })),
  form(
    "forget that {that}",
    {
      group: "Plans and memory",
      example: "forget that I drink tea",
      description: "Removes a line from the memory file",
    },
    ({ that }) => ({ does: "forget", text: that }),
  ),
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
  form(
    "list your skills",
    {
      group: "Skills and setup",
      example: "list your skills",
      description: "Names the skills that are on or installed",
    },
    () => ({ does: "list-skills" }),
  ),
  form(
    "use the skill {name}",
    { group: "Skills and setup", example: 'use the skill "orvane-proofread"', description: "Repeats a skill's text" },
    ({ name }) => ({ does: "use-skill", name }),
  ),
  form(
    "save this as a skill {name}: {block}",
    {
      group: "Skills and setup",
      example: 'save this as a skill "tea": Steep for three minutes',
      description: "Saves a version in your skill library; without name and text, your last request",
    },
    ({ name, block }) => ({ does: "save-skill", name, text: block }),
  ),
  form("save this as a skill {name}", undefined, ({ name }) => ({ does: "save-skill", name, text: "" })),
  form("save this as a skill", undefined, () => ({ does: "save-skill", name: "", text: "" })),
  form(
    "add {item} from the marketplace",
    {
      group: "Skills and setup",
      example: 'add "essentials/weekly-review" from the marketplace',
      description: "Installs an item of the marketplace, given by its id",
    },
    ({ item }) => ({ does: "add-from-marketplace", item }),
  ),
  form("You were just created from the {name} template{lines}", undefined, ({ name }) => ({
    does: "set-up-from-template",
    template: name,
  })),
  form(
    "every day at {clock}: {lines}",
    {
      group: "Routines and webhooks",
      example: "every day at 09:00: run `date >> log.txt`",
      description: "Creates a routine that does the rest of the message every day",
    },
    ({ clock, lines }) => ({ does: "create-routine", task: lines, time: { daily: clock } }),
  ),
  form(
    "in {count} minutes?: {lines}",
    {
      group: "Routines and webhooks",
      example: "in 2 minutes: say: Tea is ready",
      description: "Creates a routine that runs once",
    },
    ({ count, lines }) => ({ does: "create-routine", task: lines, time: { inMinutes: Number(count) } }),
  ),
  form(
    "add a webhook {name}",
    {
      group: "Routines and webhooks",
      example: 'add a webhook "Builds"',
      description: "Creates an address at which each request starts a thread",
    },
    ({ name }) => ({ does: "add-webhook", name }),
  ),
  form("check-in on one of your standing responsibilities: {responsibility}. Look at{that}", undefined, (slots) => ({
    does: "check-in",
    responsibility: slots.responsibility,
  })),
  form("give me my brief for today{that}", undefined, () => ({ does: "brief" })),
  form(
    "/setup",
    {
      group: "Skills and setup",
      example: "/setup",
      description: "Asks two questions, then writes its own blurb and instructions",
    },
    () => ({ does: "set-up-itself" }),
  ),
  form("/forget", undefined, () => ({ does: "forget", text: "" })),
  form(
    "show a page: {block}",
    {
      group: "Commands and pages",
      example: "show a page: <h1>Hello</h1>",
      description: "Shows an HTML page in the thread",
      featured: true,
    },
    ({ block }) => ({ does: "show", page: block }),
  ),
  form(
    "serve {folder} on port {port}",
    {
      group: "Commands and pages",
      example: "serve `.` on port 3000",
      description: "Starts a web server in the background",
    },
    ({ folder, port }) => ({
      does: "serve",
      folder,
      port: Number(port),
    }),
  ),
  form(
    "deploy {folder}",
    {
      group: "Commands and pages",
      example: "deploy `site`",
      description: "Publishes a folder as a site with an address of its own",
    },
    ({ folder }) => ({ does: "deploy", folder }),
  ),
  form(
    "browse {address} and click {target}",
    {
      group: "Commands and pages",
      example: 'browse `localhost:3000` and click "Add"',
      description: "Opens a page in a browser and takes a screenshot; the click is optional",
    },
    ({ address, target }) => ({ does: "browse", address, target }),
  ),
  form("browse {address}", undefined, ({ address }) => ({ does: "browse", address })),
  form(
    "fetch {address}",
    { group: "Web and apps", example: "fetch `http://localhost:3000`", description: "Reads a web page" },
    ({ address }) => ({ does: "fetch", address }),
  ),
  form(
    "call {tool} with {lines}",
    {
      group: "Web and apps",
      example: 'call `calendar_lookup` with {"day": "Monday"}',
      description: "Calls a tool by name; an unknown tool echoes its input",
    },
    ({ tool, lines }) => ({
      does: "call",
      tool,
      input: lines,
    }),
  ),
  form("call {tool}", undefined, ({ tool }) => ({ does: "call", tool, input: "{}" })),
  form(
    "ask to connect {app}",
    { group: "Web and apps", example: 'ask to connect "Gmail"', description: "Asks you to connect an app" },
    ({ app }) => ({ does: "connect", app }),
  ),
  form(
    "use {app} as {account}: add {text}",
    {
      group: "Web and apps",
      example: 'use "Notion" as "work": add "Buy tea"',
      description: "Adds a note to an account of a connected app",
    },
    ({ app, account, text }) => ({ does: "use-app", app, account, text }),
  ),
  form(
    "use {app} as {account}: list",
    {
      group: "Web and apps",
      example: 'use "Notion" as "work": list',
      description: "Lists the notes; the account is optional if there is only one",
    },
    ({ app, account }) => ({ does: "use-app", app, account }),
  ),
  form("use {app}: add {text}", undefined, ({ app, text }) => ({ does: "use-app", app, account: "", text })),
  form("use {app}: list", undefined, ({ app }) => ({ does: "use-app", app, account: "" })),
  form("I've connected {app} — carry on", undefined, ({ app }) => ({ does: "thank", app })),
  form(
    "tell @{bot}: {lines}",
    { group: "Conversation", example: "tell @Milo: list `.`", description: "Hands a message to another bot" },
    ({ bot, lines }) => ({ does: "hand-over", bot, text: lines }),
  ),
  form(
    "pass to {bot}: {lines}",
    {
      group: "Conversation",
      example: "pass to Milo: say: pong",
      description: "In a group chat, mentions another bot, which then does what the text asks",
    },
    ({ bot, lines }) => ({ does: "hand-over", bot, text: lines }),
  ),
  form(
    "what did I miss",
    {
      group: "Conversation",
      example: "what did I miss?",
      description: "In a group chat, repeats the messages that the bot had not seen before",
    },
    () => ({ does: "list-missed" }),
  ),
  form(
    "what does the recording say",
    {
      group: "Conversation",
      example: "what does the recording say",
      description: "Repeats what the platform heard in an attached recording",
    },
    () => ({ does: "describe-recording" }),
  ),
  form(
    "fail with {error}",
    { group: "Testing", example: 'fail with "Out of tea"', description: "Ends the turn with that error" },
    ({ error }) => ({ does: "fail", error }),
  ),
  form(
    "repeat yourself",
    { group: "Testing", example: "repeat yourself", description: "Repeats one reply until it is stopped" },
    () => ({ does: "repeat", times: 40 }),
  ),
  form(
    "which model are you",
    { group: "Testing", example: "which model are you", description: "Names the model and effort of this turn" },
    () => ({ does: "name-model" }),
  ),
  form("keep going: {that}", undefined, () => ({ does: "carry-on" })),
  form("keep going", undefined, () => ({ does: "carry-on" })),
  form("carry on", undefined, () => ({ does: "carry-on" })),
  form("undo the change you just made{that}", undefined, () => ({ does: "undo" })),
  form("undo what you just did{that}", undefined, () => ({ does: "undo" })),
  form("help", undefined, () => ({ does: "help" })),
  form("what can you do", undefined, () => ({ does: "introduce" })),
  // The suggestions that the app offers in an empty thread, in each of its languages.
  form("what can you do for me", undefined, () => ({ does: "introduce" })),
  form("was kannst du für mich tun", undefined, () => ({ does: "introduce" })),
  form("show me what['’]s on your computer", undefined, () => ({ does: "show-workspace" })),
  form("zeig mir, was auf deinem Computer ist", undefined, () => ({ does: "show-workspace" })),
  form("help me set you up for my work", undefined, () => ({ does: "set-up" })),
  form("hilf mir, dich für meine Arbeit einzurichten", undefined, () => ({ does: "set-up" })),
];

export const HELP_ENTRIES: readonly HelpEntry[] = FORMS.flatMap(({ help }) => help ?? []);

export const EXAMPLES: readonly string[] = HELP_ENTRIES.map(({ example }) => example);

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
