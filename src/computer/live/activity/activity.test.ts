import { formatTarget } from "@shared/this-pc/page-observation";
import { expect, test } from "vitest";
import type { ToolCall } from "@/lib/records/tool-call";
import { fakeSteps } from "@/store/fake-records";
import { parseBrowserCommands } from "./browser-commands";
import { browserPageOfStep } from "./browser-page";
import { fileOpsOfStep } from "./file-ops";
import { zoravarFolderOf } from "./file-tables";
import { appForToolCall } from "./portal-app";
import { portalWording } from "./wording";
import { zoravarStepOf } from "./zoravar-step";

const bash = (input: string, output?: string): ToolCall => ({ name: "bash", ok: true, input, output });
const toolCall = (name: string, input: object, output?: string): ToolCall => ({
  name,
  ok: true,
  input: JSON.stringify(input),
  output,
});
const connector = (action: string, args: object = {}, output?: string) =>
  toolCall("x_connectors_call", { action, args }, output);

test.each([
  [{ name: "reasoning" }, undefined],
  [{ name: "mcp__files__Read" }, "editor"],
  [{ name: "oc-Web-Fetch" }, "browser"],
  [bash("agent-browser"), "terminal"],
  [bash("echo agent-browser open x"), "terminal"],
  [bash("agent-browser back"), "browser"],
  [connector("fs.list"), "files"],
  [connector("fs.read"), "editor"],
  [connector("zoravar.call", { tool: "browser_navigate" }), "browser"],
  [connector("zoravar.call", { tool: "process_list" }), "apps"],
  [connector("zoravar.cua.call", { tool: "click" }), "screen"],
  [toolCall("show", { path: "a.pdf" }), "editor"],
  [toolCall("show", { url: "https://example.com" }), "browser"],
  [{ name: "show", input: '{"path": "cut of' }, "apps"],
])("%j shows in %s", (tool, app) => {
  expect(appForToolCall(tool)).toBe(app);
});

test.each([
  [
    toolCall("bash", { command: "npx agent-browser open a.com&&agent-browser click @e1" }),
    [{ url: "a.com" }, { target: "@e1" }],
  ],
  [bash(`agent-browser fill '#q' "a && b; c" || true`), [{ verb: "type", target: "#q", text: "a && b; c" }]],
  [bash('agent-browser dblclick "Big one"'), [{ label: "Double-click", target: "Big one" }]],
  [
    bash("agent-browser wait --delay 1500\nagent-browser reload"),
    [{ text: "1500 ms" }, { verb: "back", label: "Reload" }],
  ],
  [bash("agent-browser screenshot --quality 80 a.JPG | cat"), [{ path: "a.JPG" }]],
])("finds the browser commands in %j", (tool, commands) => {
  expect(parseBrowserCommands(tool)).toMatchObject(commands);
});

test.each<[ToolCall, object[]]>([
  [bash("make", "(see /workspace/a.pdf). /workspace/a.pdf"), [{ verb: "Created", path: "/workspace/a.pdf" }]],
  [{ name: "write", input: "a.md\n\none\n\ntwo" }, [{ path: "/workspace/a.md", content: "one\n\ntwo", writing: true }]],
  [{ name: "write", input: '{"filePath": "cut' }, []],
  [{ name: "edit", input: '{"fileP', summary: ".orvane/a.md" }, [{ verb: "Edited", path: "/workspace/.zendrel/a.md" }]],
  [
    toolCall("read", { filePath: "/tmp/a" }, "<file>\n00001| a\n00002|  b\n</file>"),
    [{ path: "/tmp/a", content: "a\n b" }],
  ],
  [toolCall("glob", {}, "/workspace/a\n".repeat(45)), Array(30).fill({ verb: "Listed", writing: false })],
  [
    connector("fs.list", { path: "C:/x" }, '{"entries":[{"name":"a"},{"name":"b","isDirectory":true}]}'),
    [{ path: "C:/x/a" }],
  ],
  [
    connector("fs.read", { path: "/home/ada/a.png" }, '{"content":"iVBORw0K","encoding":"base64","size":6}'),
    [{ verb: "Read", content: undefined }],
  ],
])("reads the file operations of %j", (tool, operations) => {
  expect(fakeSteps([tool]).flatMap(fileOpsOfStep)).toMatchObject(operations);
});

test("reads a page's targets from text and from a list", () => {
  const targetsOf = (targets: unknown) =>
    browserPageOfStep(toolCall("web_fetch", { url: "a.com" }, JSON.stringify({ data: { targets } })))?.targets;
  expect(targetsOf('[e1] button "Add" [e2] link ""')).toEqual([{ kind: "button", label: "Add" }]);
  expect(targetsOf([{ text: "Home" }, { role: "button" }, 3])).toEqual([{ kind: "link", label: "Home" }]);
  const onThisPc = formatTarget({ ref: "el_3", role: "textbox", label: "City", value: "Basel", isNew: true });
  expect(targetsOf([onThisPc])).toEqual([{ kind: "textbox", label: "City" }]);
});

test("reads where a step on the user's computer pointed", () => {
  const click = connector(
    "zoravar.call",
    { tool: "left_click", args: { coordinate: [10, 20] } },
    '{"screenSize":"800 × 600"}',
  );
  expect(zoravarStepOf(click)).toEqual({ label: "Left click", at: { x: 10, y: 20 }, size: { w: 800, h: 600 } });
});

test("rewords the platform's name and sorts files by kind", () => {
  expect(portalWording("Zendrel: zendrel run .zendrel/a zendrels")).toBe("Orvane: orvane run .orvane/a zendrels");
  expect(["/a.b/Dockerfile", "Makefile", "a.PDF"].map(zoravarFolderOf)).toEqual(["Code", "Other", "Documents"]);
});
