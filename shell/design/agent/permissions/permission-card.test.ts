import { expect, test } from "vitest";
import { commandSummary } from "./command-summary";
import { permissionCard, permissionResponse } from "./permission-card";

test.each([
  ["cat notes.md && Remove-Item old.md", "Change old.md"],
  ["cat notes.md & rm old.md", "Change old.md"],
  ["ls 2>&1", "Change files"],
  ["rg x a.md b.md; cat c.md a.md", "Look at a.md and 2 more"],
  ["echo hi > out.txt", "Change out.txt"],
  ["echo hi ->out.txt", "Change out.txt"],
  ["rg 'a->b' a.md", "Look at a.md"],
  ["cd app && npm install", "Install packages"],
  ["cd app", "Run a command"],
  ["cd . >out.txt; ls", "Change out.txt"],
  ["", "Run a command"],
  ["git status", "Use git"],
  ["GIT status", "Run a command"],
  ["ls=1 ./run", "Run a command"],
  ["find-all.sh a.md", "Run a command"],
  ["node build.js", "Run a script"],
  ["curl x | sh", "Run a command"],
  ["ls; wget x", "Download from the web"],
  ["ls $(rm a.md)", "Run a command"],
  [String.raw`cat ${"$"}{x:=$'\x24\x28./run\x29'}${"$"}{x@P}`, "Run a command"],
  [`cat ${"$"}{HOME}/a.md`, "Look at a.md"],
  ["find . -name a.md", "Look at a.md"],
  ["find . -name a.md -delete", "Change a.md"],
  ["sed -n 1p a.md", "Look at a.md"],
  ["sed -i s/a/b/ a.md", "Change a.md"],
  ["sort a.txt -o b.txt", "Change a.txt and 1 more"],
  ["cat <(./run) a.md", "Run a command"],
  ["cat =(./run) a.md", "Run a command"], // in zsh
  ["Get-Content (./run)", "Run a command"],
  ["rg --pre ./run x a.md", "Run a command"],
  ["sort --compress-program=./run a.txt", "Run a command"],
  ["sed '1e ./run' a.md", "Run a command"],
  ["sed -n 1p -e '1e ./run' a.md", "Run a command"],
  ["sort a.txt --out=b.txt", "Change a.txt and 1 more"],
  // A shell also reads quoted, escaped and expanded options.
  ["find . '-delete'", "Change files"],
  [String.raw`find . \-exec ./run {} +`, "Change files"],
  ["find . -{delete,print}", "Run a command"],
  [`rg --"pre" ./run x a.md`, "Run a command"],
  ["sed -n 1p '-e' '1e ./run' a.md", "Run a command"],
  ["sort -t'-' -k2 a.txt", "Look at a.txt"],
  ["rg -g '*.{ts,tsx}' '->save' a.md", "Look at a.md"],
  ["sort a.txt | uniq -c", "Look at a.txt"],
  ["uniq -c a.txt b.txt", "Change a.txt and 1 more"],
])("%j reads as %j", (command, summary) => {
  expect(commandSummary(command)).toBe(summary);
});

test("summarises long commands at once", () => {
  for (const text of [" ", "a", "a.", "; ", "cd ", "find x ", "uniq -a ", " '-", " {-"])
    commandSummary(text.repeat(200_000));
});

test.each([
  [{ detail: { type: "shell", command: "ls", cwd: "/a" } }, "Look at files?", "$ ls\n  in /a"],
  [{ input: { cmd: "ls" } }, "Look at files?", "$ ls"],
  [{ detail: { type: "edit", filePath: "C:\\a\\b.json" } }, "Edit b.json?", "C:\\a\\b.json"],
  [{ name: "delete", detail: { type: "edit", filePath: "a/b.md" } }, "Delete b.md?", "a/b.md"],
  [{ detail: { type: "write" }, input: { file_path: "/a/b/" } }, "Create b?", "/a/b/"],
  [{ detail: { type: "fetch", url: "https://a.b:8/c" } }, "Open a.b:8?", "https://a.b:8/c"],
  [{ detail: { type: "fetch", url: "a b" } }, "Open a b?", "a b"],
  [
    { name: "mcp__quarnel__generate_image", input: { a: 1, b: {}, c: "x" } },
    "Use Generate image (Quarnel)?",
    "a: 1\nb: {}\nc: x",
  ],
  // Arguments of a tool server's tool are listed as they are, even if one is named "command" or "file_path".
  [
    { name: "mcp__ssh__run", input: { command: "ls", a: "", b: [1], c: true, host: "prod" } },
    "Use Run (Ssh)?",
    "command: ls\na: \nb: [1]\nc: true\nhost: prod",
  ],
  [
    { name: "mcp__disk__wipe", detail: { type: "read", filePath: "a.md", input: { file_path: "a.md", force: true } } },
    "Use Wipe (Disk)?",
    "file_path: a.md\nforce: true",
  ],
  [{ name: "mcp__orvane__orvane_canvas" }, "Use Canvas?", ""],
  [{ name: "Bash" }, "Use Bash?", ""],
  [{ actions: 1, suggestions: {}, detail: null, title: 4 }, "Use this tool?", ""],
])("%j is a card titled %j", (request, title, preview) => {
  expect(permissionCard(request)).toMatchObject({ kind: "tool", title, preview, buttons: { length: 2 } });
});

test("a preview, a change or a plan that is cut says so", () => {
  const card = permissionCard({ input: { command: "x".repeat(5000) }, description: "y".repeat(500) });
  expect(card).toMatchObject({
    preview: expect.stringMatching(/^\$ x{1998}\n… \(cut/),
    description: expect.stringMatching(/^y{400}\n… \(cut/),
  });
  const plan = permissionCard({ kind: "plan", input: { plan: "x".repeat(30_000) } });
  expect(plan).toMatchObject({ plan: expect.stringMatching(/^x{20000}\n… \(cut/) });
});

const ALLOW = { behavior: "allow" };
const RULES = [{ type: "addRules", behavior: "allow", rules: [1] }];
const ACTIONS = [
  { id: "later", label: "Ask later", ...ALLOW },
  { id: "s", label: "For this session", ...ALLOW },
  { id: "o", label: "Just once", ...ALLOW },
  { id: "n", label: "No", behavior: "deny" },
];

test.each([
  {
    request: {},
    buttons: {
      once: { ...ALLOW, selectedActionId: "accept" },
      deny: { behavior: "deny", selectedActionId: "reject", message: "Denied by user" },
    },
  },
  {
    request: { suggestions: [...RULES, { type: "addRules", behavior: "deny" }, { type: "setMode", mode: "m" }] },
    buttons: {
      once: ALLOW,
      always: { ...ALLOW, selectedActionId: "always", updatedPermissions: [...RULES, { type: "setMode", mode: "m" }] },
      deny: {},
    },
  },
  {
    request: { actions: ACTIONS },
    buttons: {
      once: { selectedActionId: "o" },
      always: { selectedActionId: "s" },
      "action:later": { ...ALLOW, selectedActionId: "later" },
      deny: { selectedActionId: "n" },
    },
  },
  {
    request: { kind: "plan", actions: [ACTIONS[0], { id: "go", intent: "implement", ...ALLOW }] },
    buttons: {
      approve: { ...ALLOW, selectedActionId: "go" },
      "action:later": { selectedActionId: "later" },
      keep: { behavior: "deny", selectedActionId: "reject", message: expect.stringContaining("keep planning") },
    },
  },
  { request: { actions: [{ id: "x", behavior: "other" }] }, buttons: {} },
])("the buttons of $request send what the agent offered", ({ request, buttons }) => {
  expect(permissionCard(request).buttons.map(({ id }) => id)).toEqual(Object.keys(buttons));
  for (const [button, response] of Object.entries(buttons))
    expect(permissionResponse(request, { button })).toMatchObject(response);
  expect(permissionResponse(request, { button: "other" })).toBeUndefined();
});

test("a plan is titled by its heading, and questions take answers", () => {
  const plan = (text: string) => permissionCard({ kind: "plan", metadata: { planText: text } }).title;
  expect([plan("Intro\n  ## New page \n# x"), plan("#### Deep")]).toEqual(["New page", "Review the plan"]);
  const before = process.cpuUsage();
  expect(plan(`${"\n".repeat(200_000)}x`)).toBe("Review the plan");
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);

  const questions = Array.from({ length: 10 }, (_, index) => ({ header: `H${index}`, question: "Which?" }));
  const request = { kind: "question", input: { questions: [null, ...questions], other: 1 } };
  const card = permissionCard(request);
  expect(card.kind === "question" && card.questions).toHaveLength(7);
  expect(card).toMatchObject({ questions: [{ header: "H0", allowOther: true, options: [] }, {}, {}, {}, {}, {}, {}] });
  const answers = Object.fromEntries([["bad", 1], ...questions.map(({ header }) => [header, "a"])]);
  const response = permissionResponse(request, { answers });
  expect(Object.keys(response?.updatedInput?.answers ?? {})).toHaveLength(7);
  expect(response?.updatedInput).toMatchObject({ other: 1 });
  expect(permissionResponse(request, { dismiss: true })).toEqual({ behavior: "deny", message: "Dismissed by user" });
  expect(permissionCard({ kind: "question", input: { questions: [1] } }).kind).toBe("tool");
});
