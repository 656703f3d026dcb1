import type { HelpEntry } from "./help";
import { type Form, form } from "./line-forms";
import type { Step } from "./step";
import { THIS_PC_FORMS } from "./this-pc-forms";

/**
 * The forms of all sentences that the agent understands. The first match is used. `help` lists the forms that have a
 * help entry.
 */
export const FORMS: readonly Form<Step>[] = [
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
    ({ items }) => parsePlanStep(items),
  ),
  form(
    "plan, stop after {count}: {items}",
    {
      group: "Plans and memory",
      example: "plan, stop after 1: one; two; three",
      description: "Stops early; “carry on” resumes the plan",
    },
    ({ count, items }) => parsePlanStep(items, Number(count)),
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
  form("/learn", undefined, () => ({ does: "save-skill", name: "", text: "" })),
  form("/learn {name}", undefined, ({ name }) => ({ does: "save-skill", name, text: "" })),
  form("/create-verification-skill", undefined, () => ({ does: "save-skill", name: "", text: "" })),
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
      description: "Creates a daily routine; for several sentences, begin on the next line",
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
    { group: "Testing", example: "repeat yourself", description: "Repeats one reply 40 times unless it is stopped" },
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
  form("undo the change you just made{that}", undefined, ({ that }) => {
    const [request = "", cause = ""] = that.split(" I mean the change after I wrote ");
    return {
      does: "undo",
      change: /^to your own setup \((.+)\), /.exec(request)?.[1],
      after: /^“(.+)”/.exec(cause)?.[1],
    };
  }),
  form("undo what you just did{that}", undefined, () => ({ does: "undo" })),
  form("help", undefined, () => ({ does: "help" })),
  form("what can you do", undefined, () => ({ does: "introduce" })),
  // The request that the app sends about a file of the workspace.
  form("take a look at {path} and tell me what['’]s in it", undefined, ({ path }) => ({ does: "read", path })),
  // The messages that the app suggests in an empty thread, in each of its languages.
  ...[
    "what can you do for me",
    "was kannst du für mich tun",
    "¿qué puedes hacer por mí",
    "que pouvez-vous faire pour moi\\s*",
    "आप मेरे लिए क्या-क्या कर सकते हैं",
    "どんなことを手伝ってくれますか？",
    "o que você pode fazer por mim",
    "що ви можете для мене зробити",
    "你能為我做什麼？",
    "你能为我做什么？",
  ].map((words) => form(words, undefined, (): Step => ({ does: "introduce" }))),
  ...[
    "show me what['’]s on your computer",
    "zeig mir, was auf deinem Computer ist",
    "enséñame qué hay en tu computadora",
    "montrez-moi ce qu’il y a sur votre ordinateur",
    "मुझे दिखाएँ कि आपके कंप्यूटर पर क्या है",
    "そのコンピューターに何があるか見せてください",
    "mostre o que há no seu computador",
    "покажіть, що є на вашому комп’ютері",
    "讓我看看你電腦上有什麼",
    "给我看看你电脑上有什么",
  ].map((words) => form(words, undefined, (): Step => ({ does: "show-workspace" }))),
  ...[
    "help me set you up for my work",
    "hilf mir, dich für meine Arbeit einzurichten",
    "ayúdame a prepararte para mi trabajo",
    "aidez-moi à vous configurer pour mon travail",
    "मेरे काम के हिसाब से आपको सेट अप करने में मेरी मदद करें",
    "私の仕事に合わせた設定を手伝ってください",
    "ajude a configurar você para o meu trabalho",
    "допоможіть налаштувати вас для моєї роботи",
    "幫我把你設定成適合我工作的樣子",
    "帮我把你设置成适合我工作的样子",
  ].map((words) => form(words, undefined, (): Step => ({ does: "set-up" }))),
];

export const HELP_ENTRIES: readonly HelpEntry[] = FORMS.flatMap(({ help }) => help ?? []);

export const EXAMPLES: readonly string[] = HELP_ENTRIES.map(({ example }) => example);

/** Parses a plan, whose items are separated by semicolons. Semicolons inside quotes or backticks do not count. */
function parsePlanStep(text: string, stopAfter = Number.POSITIVE_INFINITY): Step {
  const items = (text.match(/(?:`[^`]*`|"[^"]*"|[^;])+/g) ?? []).map((item) => item.trim()).filter(Boolean);
  return { does: "plan", items, done: 0, until: Math.min(Math.max(stopAfter, 1), items.length) };
}
