import { parseMessage } from "@shared/grammar/parse-message";
import type { RuntimeMessage } from "@shared/runtime/messages";
import { formatTarget } from "@shared/this-pc/page-observation";
import { PLACE_LINES } from "@shared/this-pc/place-note";
import { beforeEach, expect, test } from "vitest";
import { PHRASES } from "./phrases/languages";
import type { StepContext } from "./step-context";
import { runStep } from "./steps";

type Input = { readonly action: string; readonly args: Record<string, unknown> };

let history: RuntimeMessage[];
let calls: Input[];
/** The fake computer's responses, by method or tool. A string is returned as an error. */
let answers: Record<string, unknown>;

beforeEach(() => {
  history = [];
  calls = [];
  answers = {};
});

const time = { created: 0 };

function addNote(text: string): void {
  const info = { id: "u", sessionID: "s", role: "user", time } as const;
  history.push({ info, parts: [{ id: "p", messageID: "u", sessionID: "s", type: "text", text, synthetic: true }] });
}

const worksIn = (folder: string) =>
  addNote(`[This PC status 10:00] Desk is ONLINE; ${PLACE_LINES.status(folder, "desk", "t")}`);

const context = {
  phrases: PHRASES.en,
  get history() {
    return history;
  },
  async callTool(tool: string, input: Input) {
    if (tool !== "zendrel_connectors_call") return { ok: true, output: `in the cloud: ${tool}` };
    calls.push(input);
    const answer = answers[String(input.args.tool ?? input.action)] ?? {};
    if (typeof answer === "string") return { ok: false, error: answer };
    const output = JSON.stringify(answer);
    const state = { status: "completed", input, output } as const;
    const info = { id: "a", sessionID: "s", role: "assistant", time } as const;
    const part = { id: "p", messageID: "a", sessionID: "s", type: "tool", tool, callID: "c", state } as const;
    history.push({ info, parts: [part] });
    return { ok: true, output };
  },
} as unknown as StepContext;

const processState = (state: { running: boolean; exitCode: number | null; output?: string }) => ({
  ...{ id: "p1", output: "", next: 0, urls: [] },
  ...state,
});

async function runRequest(text: string): Promise<string | undefined> {
  const [step] = parseMessage(text).tasks.flat();
  if (!step) throw new Error(`"${text}" is not understood`);
  return (await runStep(step, context)).say;
}

test.each([
  {
    text: "write `a/b.txt`: Tea",
    folder: "/srv/app",
    call: { action: "fs.write", args: { computer: "desk", path: "/srv/app/a/b.txt", content: "Tea" } },
    says: "I wrote `a/b.txt`.",
  },
  {
    text: "read `..\\b.txt`",
    folder: "C:\\work",
    answers: { "fs.read": { content: "Tea", encoding: "utf-8", size: 3 } },
    call: { action: "fs.read", args: { computer: "desk", path: "C:\\b.txt" } },
    says: "Tea",
  },
  {
    text: "run `ls | wc`",
    folder: "/srv/app",
    answers: { "shell.exec": { stdout: "1\n", stderr: "no\n", exitCode: 2 } },
    call: { action: "shell.exec", args: { computer: "desk", command: "sh", args: ["-c", "ls | wc"], cwd: "/srv/app" } },
    says: "1\nno\nThe command failed with exit code 2",
  },
  {
    text: "run `python -m unittest`",
    folder: "/srv/app",
    answers: { "shell.exec": { stdout: "", stderr: ".F.\n\u001b[31mFAIL\u001b[0m: test_total\n", exitCode: 1 } },
    says: ".F.\nFAIL: test_total\nThe command failed with exit code 1",
  },
  {
    text: "start `npm run dev`",
    folder: "C:\\work",
    answers: { process_start: { id: "p1" }, process_output: processState({ running: true, exitCode: null }) },
    firstCall: {
      args: { tool: "process_start", args: { command: "cmd", args: ["/d", "/c", "npm run dev"], cwd: "C:\\work" } },
    },
    says: "`npm run dev` is running",
  },
  {
    text: "start `npm run dve`",
    folder: "/srv",
    answers: { process_start: { id: "p1" }, process_output: processState({ running: false, exitCode: 1 }) },
    says: "The command failed with exit code 1",
  },
  {
    text: 'replace "Milk" with "$&" in `a`',
    folder: "/srv",
    answers: { "fs.read": { content: "Milk, Milk", encoding: "utf-8", size: 10 } },
    call: { action: "fs.write", args: { computer: "desk", path: "/srv/a", content: "$&, $&" } },
    says: "I changed `a`.",
  },
  {
    text: 'replace "10" with "12" in `a`',
    folder: "/srv",
    answers: { "fs.read": { content: "S+RzZTsx10==", encoding: "base64", size: 7 } },
    call: { action: "fs.read" },
    says: "a is not in UTF-8",
  },
  {
    text: "read `a`",
    folder: "/srv",
    answers: { "fs.read": { content: "S+RzZTsxMA==", encoding: "base64", size: 7 } }, // from Excel
    says: "Käse;10",
  },
  {
    text: "delete `a`",
    folder: "/srv",
    answers: { "fs.delete": "Stopped. Tell the user, then call process_list. It may have run (STOPPED)" },
    says: "did not work: Stopped. It may have run",
  },
])("$text runs on the user's computer in $folder", async ({ text, folder, call, firstCall, says, ...given }) => {
  answers = given.answers ?? {};
  worksIn(folder);
  expect(await runRequest(text)).toContain(says);
  if (call) expect(calls.at(-1)).toMatchObject(call);
  if (firstCall) expect(calls[0]).toMatchObject(firstCall);
});

test("a file that the user has edited since it was read is read again before it is changed", async () => {
  worksIn("/srv");
  const contents = ["Milk", "Milk, eggs"];
  const writes = ["/srv/a has changed (STALE_FILE)", {}];
  answers = {
    get "fs.read"() {
      return { content: contents.shift(), encoding: "utf-8", size: 4 };
    },
    get "fs.write"() {
      return writes.shift();
    },
  };
  expect(await runRequest('replace "Milk" with "Tea" in `a`')).toContain("I changed `a`.");
  expect(calls.at(-1)?.args.content).toBe("Tea, eggs");
});

test("steps that edit the same file at once keep each other's changes", async () => {
  worksIn("/srv");
  const textOfFile = () => calls.findLast(({ action }) => action === "fs.write")?.args.content ?? "one two";
  answers = {
    get "fs.read"() {
      return { content: textOfFile(), encoding: "utf-8", size: 7 };
    },
  };
  await Promise.all(['replace "one" with "1" in `a`', 'replace "two" with "2" in `a`'].map(runRequest));
  expect(textOfFile()).toBe("1 2");
});

test("a program and a page are found again by what the thread has done", async () => {
  worksIn("/srv");
  expect(await runRequest("show its output")).toContain("no program was started");
  answers = {
    process_start: { id: "p1" },
    process_output: processState({ running: true, exitCode: null, output: "ready\n" }),
  };
  await runRequest("start `serve`");
  expect(await runRequest("show its output")).toContain("`serve` printed:\n\n```\nready\n```");
  expect(calls.at(-1)?.args).toMatchObject({ tool: "process_output", args: { id: "p1" } });
  const output = `${"GET /\n".repeat(30)}price is missing\n`;
  answers = { process_output: processState({ running: true, exitCode: null, output }) };
  expect(await runRequest("show its output")).toMatch(/…\n(?:GET \/\n){18}price is missing\n```/);

  const page = (observationId: string, ref: string) => ({
    observationId,
    pageId: "1",
    url: "http://localhost/",
    title: "Shop",
    pageText: "",
    targets: [
      formatTarget({ ref: "el_1", role: "button", label: "City" }),
      formatTarget({ ref, role: "textbox", label: "City *" }),
      formatTarget({ ref: "el_3", role: "combobox", label: "Size", notes: ["required", "options: S | M"] }),
    ],
  });
  answers = {
    browser_open: page("o1", "el_2"),
    browser_act: "The page changed (STALE_OBSERVATION)",
    browser_observe: page("o2", "el_9"),
  };
  expect(await runRequest("open `localhost` in the browser")).toContain("“Shop” is open");
  expect(await runRequest('fill "city" with "Basel"')).toContain("The page changed");
  expect(calls.slice(-3).map(({ args }) => args.args)).toEqual([
    { observationId: "o1", ref: "el_2", action: "fill", text: "Basel" },
    {},
    { observationId: "o2", ref: "el_9", action: "fill", text: "Basel" },
  ]);
  await runRequest('fill "Size" with "M"');
  expect(calls.at(-1)?.args.args).toEqual({ observationId: "o2", ref: "el_3", action: "select", value: "M" });

  answers = { browser_act: { ...page("o3", "el_2"), alerts: ["Only 1 left"], question: "…", pageText: "Order it?" } };
  expect(await runRequest('click "City"')).toMatch(/“Only 1 left\s+Order it\?”.*“Shop” is open/s);
});

test("“stop the process” stops a server that still runs, rather than a later start that failed", async () => {
  worksIn("/srv");
  const start = async (id: string, exitCode: number | null) => {
    answers = { process_start: { id }, process_output: { ...processState({ running: !exitCode, exitCode }), id } };
    await runRequest(`start \`node ${id}.mjs\``);
  };
  await start("first", null);
  await start("second", 1);
  const process = (id: string, running: boolean) => ({ id, running, exitCode: null, command: "sh", cwd: "/srv" });
  const stop = (isRunning: boolean) => {
    const processes = [process("first", isRunning), process("second", false)];
    answers = { process_list: { processes }, process_stop: process("first", false) };
    return runRequest("stop the process");
  };
  expect(await stop(true)).toContain("`node first.mjs` is stopped");
  expect(calls.at(-1)?.args).toMatchObject({ tool: "process_stop", args: { id: "first" } });
  expect(await stop(false)).toContain("no program that was started in this thread is running");
  // A summary has replaced the messages in which the programs were started.
  history = [];
  worksIn("/srv");
  expect(await stop(true)).toContain("`sh` is stopped");
});

test("a folder is served and browsed there, and what only the cloud's tools can do is refused", async () => {
  worksIn("/srv");
  const page = {
    observationId: "o1",
    pageId: "1",
    url: "http://localhost:3000/",
    title: "Shop",
    pageText: "",
    targets: [],
  };
  answers = {
    process_start: { id: "p1" },
    process_output: processState({ running: true, exitCode: null, output: "at http://localhost:3000/" }),
    browser_open: page,
  };
  expect(await runRequest("serve `site` on port 3000")).toContain("http://localhost:3000 on your computer");
  expect(calls.map(({ action, args }) => args.tool ?? action)).toEqual(["fs.write", "process_start", "process_output"]);
  expect(await runRequest("browse `localhost:3000`")).toContain("“Shop” is open");
  for (const text of ['search for "Tea"', "undo the change you just made"]) {
    expect(await runRequest(text)).toContain("only with the files of my cloud computer");
  }
});

test("the latest note decides where the thread works", async () => {
  answers = { "fs.list": { entries: [] } };
  expect(await runRequest("take a screenshot")).toContain("Choose This PC");
  worksIn("/srv");
  addNote("Celebrate with confetti");
  await runRequest("list `.`");
  expect(calls).toHaveLength(1);
  addNote(`${PLACE_LINES.cloud} The user set this thread to run in your cloud sandbox`);
  expect(await runRequest("run `ls`")).toContain("in the cloud: bash");
  expect(calls).toHaveLength(1);
});
