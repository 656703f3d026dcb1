import { expect, test } from "vitest";
import { toolCallSummary } from "@/lib/tools/tool-label";
import { describeToolCall } from "./describe-tool-call";
import { localServerFromText } from "./local-server";
import { shownContentText } from "./shown-content";
import { codeModeCallsOf } from "./sub-calls";
import { toolDisplayName } from "./tool-names";
import { jsonInputText } from "./tool-texts";

const connectorCall = "zendrel_connectors_call";

test.each([
  { tool: "mcp__oc-Read", input: { filePath: "/workspace/a/b.md" }, expected: "Read: a/b.md" },
  { tool: "grep", input: { pattern: "tea", path: "./notes" }, expected: 'Searched: "tea" in notes' },
  { tool: "bash", input: { command: "ls\n  -la" }, expected: "Ran command: ls -la" },
  { tool: "bash", input: { command: "ls" }, title: "Lists files", expected: "Ran command: Lists files" },
  { tool: "bash", input: { command: "A=1 timeout 9 Zendrel skills list" }, expected: "Used Orvane: skills list" },
  { tool: "skill", input: { name: "zendrel-web-research" }, expected: "Skill: Orvane web research" },
  { tool: "files__move-file", input: { command: "mv" }, expected: "Move file: mv" },
  { tool: "todowrite", input: {}, expected: "Updated plan" },
  {
    tool: connectorCall,
    input: { connector: "zendrel-mail", action: "send" },
    expected: "Used a connector: mail · send",
  },
  {
    tool: connectorCall,
    input: { alias: "my-computer", tool: "zoravar.cua.call", args: { tool: "click", args: { x: 3, y: 0 } } },
    expected: "Clicked: at 3, 0",
  },
  {
    tool: connectorCall,
    input: { action: "fs.read", args: { path: "C:\\notes\\tea.md" } },
    expected: "Read file: tea.md",
  },
  { tool: connectorCall, input: { action: "zoravar.cua.list_apps" }, expected: "Checked running apps" },
])("$tool with $input is described as $expected", ({ tool, input, title, expected }) => {
  const description = describeToolCall(tool, { status: "completed", input, title });
  expect([description.label, toolCallSummary(description)].filter(Boolean).join(": ")).toBe(expected);
});

test.each([
  { command: "npm run dev", local: { port: 5173, path: "/" } },
  { command: "python app.py > log 2>&1 &\nsleep 2; curl -s localhost:5000", local: { port: 5000, path: "/" } },
  { command: "cat log 2>&1 && grep -c '?a=1&b=2' log", local: undefined },
  { command: "ARGS=$(cat start.json)\nzendrel connectors call my-computer.zoravar.cua.call $ARGS", local: undefined },
])("$command starts a server of the bot's computer: $local", ({ command, local }) => {
  const state = { status: "completed" as const, input: { command }, output: "Local: http://localhost:5173/" };
  expect(describeToolCall("bash", state).local).toEqual(local);
});

test("a screenshot is found in the call's output", () => {
  const output = "Saved /workspace/.orvane/screens/screen-1.a_b.jpg";
  const input = { action: "zoravar.cua.screenshot" };
  const { screen } = describeToolCall(connectorCall, { status: "completed", input, output });
  expect(screen).toBe("/api/computer-screens/screen-1.a_b.jpg");
});

test("an HTML page is embedded only if the feature is enabled", () => {
  const state = {
    status: "completed" as const,
    input: { type: "html", content: "<b>", height: "tall" },
    metadata: { html: "<b>!" },
  };
  expect(describeToolCall("show", state).input).toBeUndefined();
  expect(JSON.parse(describeToolCall("show", state, true).input ?? "")).toEqual({
    livePage: true,
    type: "html",
    content: "<b>!",
  });
});

test.each([
  ["Ready on http://localhost:3000/app?x=1 (ctrl-c)", { port: 3000, path: "/app?x=1" }],
  ["python -m http.server 8080", { port: 8080, path: "/" }],
  ["vite --port=5173 and 0.0.0.0:4000", { port: 4000, path: "/" }],
  ["API_URL=http://localhost:4000 vite\nLocal: http://localhost:5173/", { port: 5173, path: "/" }],
  ["API_URL='http://localhost:4000' python -m http.server 8080", { port: 8080, path: "/" }],
  ["serve --address=localhost:3000", { port: 3000, path: "/" }],
  ["next dev --port 70000", null],
  ["", null],
])("the server in %j is %j", (text, server) => {
  expect(localServerFromText(text)).toEqual(server);
});

test.each([
  [{ path: "report #2 (1).pdf" }, "[report #2 (1).pdf](/workspace/report%20%232%20%281%29.pdf)"],
  [{ path: "/workspace/__init__.py" }, "[`__init__.py`](/workspace/__init__.py)"],
  [{ path: "posts.$id.tsx" }, "[`posts.$id.tsx`](/workspace/posts.%24id.tsx)"],
  [{ path: "./chart.png", title: "A[b]\nchart" }, "![A b chart](/workspace/chart.png)"],
  [{ url: "https://x.example/a%20b.JPG?c" }, "![a b.JPG](https://x.example/a%20b.JPG?c)"],
  [{ url: "https://x.example/", type: "PDF" }, "[Open](https://x.example/)"],
  [{ url: "https://x.example/page" }, null],
  [{ url: "http://x.example/a.png" }, null],
])("showing %j gives %j", (input, shown) => {
  expect(shownContentText(input)).toBe(shown);
});

test("a script's sub-calls are limited in number and length", () => {
  const calls = Array.from({ length: 60 }, (_, index) => ({ tool: `orvane.read${index}`, status: "completed" }));
  const shown = codeModeCallsOf("execute", {
    calls: [{ tool: "" }, { tool: "a", input: { b: "c".repeat(200) } }, ...calls],
  });
  expect(shown).toHaveLength(49);
  expect(shown?.[0]?.input).toHaveLength(160);
  expect(shown?.[1]).toEqual({ name: "read0", ok: true });
  expect(codeModeCallsOf("bash", { calls })).toBeUndefined();
});

test("a long input is truncated to an exact prefix of its JSON", () => {
  const input = { a: '"'.repeat(5000), b: "x".repeat(1_000_000) };
  expect(jsonInputText(input)).toBe(`${JSON.stringify(input).slice(0, 4000)}…`);
  expect(jsonInputText(undefined)).toBeUndefined();
  expect(toolDisplayName("__")).toBe("__");
});
