import { expect, test } from "vitest";
import { toolCallOf } from "./tool-call";

const view = { threadId: "t", showsPages: false, previewAddress: () => null };

test.each([
  { output: '{"ok":false,"error":"The user has denied this"}', ok: false },
  { output: '{"ok":true,"data":{"path":"notes.txt"}}', ok: true },
  { output: "Deleted", ok: true },
])("a connector can refuse a call that the runtime calls completed ($output)", ({ output, ok }) => {
  const input = { connector: "computer", action: "fs.delete", args: { path: "notes.txt" } };
  const part = {
    ...{ id: "p", messageID: "m", sessionID: "s", type: "tool" as const },
    tool: "zendrel_connectors_call",
    state: { status: "completed" as const, input, output },
  };
  expect(toolCallOf(part, view).ok).toBe(ok);
});
