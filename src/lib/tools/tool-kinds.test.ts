import { expect, test } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { isBackgroundTaskPending } from "./background-task";
import { currentActivityLabel } from "./current-activity";
import { toolIcon } from "./tool-icon";
import { toolPlace } from "./tool-place";

test.each([
  ["mcp__github__create_issue", "generic"],
  ["mcp__tools__web_search", "search"],
  ["oc-bash", "terminal"],
  ["MORPH-EDIT", "edit"],
  ["workspace_send_message", "team"],
  ["zendrel_connectors_call", "connector"],
  ["mcp__browser__browser_open", "web"],
  ["zoravar_do", "computer"],
  ["show_user", "generic"],
])("%s gets the icon %s", (name, icon) => {
  expect(toolIcon(name)).toBe(icon);
});

test.each([
  ["browser_click", "vm", "vm"],
  ["browser_navigate", "vm", "browser"],
  ["mcp__browser__click", "cloud", "browser"],
  ["mcp__desktop__type_text", "local", "local"],
  ["click", "auto", undefined],
  ["bash", "cloud", undefined],
] as const)("%s in a thread on %s runs on %s", (name, place, shown) => {
  expect(toolPlace(name, place)).toBe(shown);
});

test.each<[ToolCall, string]>([
  [{ name: "Bash" }, "Running a command"],
  [{ name: "mcp__files__read_file: notes" }, "Reading a file"],
  [{ name: "browser_navigate" }, "Working"],
  [{ name: "bash", spoken: "checking the totals.. " }, "Checking the totals"],
  [{ name: "write", spoken: "Wrote" }, "Writing a file"],
  [{ name: "zoravar_do", spoken: "⚡ Fast mode" }, "⚡ Fast mode"],
  [{ name: "zendrel_connectors_call", spoken: "Ran on This PC" }, "Running a command"],
  [{ name: "zendrel_connectors_call", spoken: "Deleted" }, "Working"],
  [{ name: "bash", ok: true }, "Thinking"],
  [{ name: "reasoning" }, "Thinking"],
])("a bot whose last step is %j is labelled %s", (tool, label) => {
  const message: ChatMessage = { id: "1", role: "bot", at: 1, kind: "activity", tool };
  expect(currentActivityLabel(message)).toBe(label);
});

test.each([
  { input: '{"background":true}', output: "Started", pending: true },
  { input: '{"prompt":"Look", "background": true, "more":"cut of…', pending: true },
  { input: '{"prompt":"say \\"background\\":true"}', pending: false },
  { input: '{"background":true}', output: "<task_result>Done</task_result>", pending: false },
  { input: '{"background":true}', output: '<subagent id="1" state="completed">', pending: false },
  { input: '{"background":true}', ok: undefined, pending: false },
  { input: '{"background":true}', name: "bash", pending: false },
])("a task with input $input and output $output is pending: $pending", ({ pending, ...call }) => {
  expect(isBackgroundTaskPending({ name: "mcp__oc__task", ok: true, ...call })).toBe(pending);
});
