import { expect, test } from "vitest";
import { stepFromToolCall } from "./tool-call-step";

const shell = (command: string) => ({ detail: { type: "shell", command } });
const tool = (name: string, input: object = {}) => ({ name: `mcp__${name}`, detail: { type: "other", input } });

test.each([
  [{ detail: { type: "read", filePath: "C:\\a\\home.json" } }, "Read home.json", "read"],
  [{ detail: { type: "edit", input: { file_path: "/a/toolu_1.txt" } } }, "Read a tool's result", "write"],
  [{ detail: { type: "patch", path: "a/b.css" } }, "Edited b.css", "write"],
  [{ name: "delete", detail: { type: "other", path: "a/b.css" } }, "delete b.css", "other"],
  [{ detail: { type: "search", query: "x".repeat(60) } }, `Searched for ${"x".repeat(40)}`, "read"],
  [{ detail: { type: "fetch", url: `HTTPS://a.b/${"x".repeat(60)}` } }, `Opened a.b/${"x".repeat(44)}`, "web"],
  [shell("cat a.md b.md c.md"), "Read a.md and 2 more", "run"],
  [shell("cat a.md > b.md"), "Read a.md and 1 more", "run"],
  [shell("echo x > b.txt"), "Wrote b.txt", "run"],
  [shell("ls"), "Looked at the files", "run"],
  [shell("make"), "Ran a command", "run"],
  [tool("orvane-design__canvas_view", { board: "Home" }), "Looked at Home", "web"],
  [tool("orvane__orvane_canvas_view"), "Looked at a board", "web"],
  [tool("orvane__orvane_canvas_list"), "Looked over the boards", "web"],
  [tool("x__orvane_connectors_search", { query: "mail" }), "Looked for a connector: mail", "web"],
  [
    tool("orvane__orvane_connector_call", { connector: "zendrel_quarnel", action: "generate_image" }),
    "Used Quarnel · generate image",
    "web",
  ],
  [tool("orvane__orvane_notes"), "Used Notes", "web"],
  [tool("my_server__look-up"), "Used Look up (My server)", "web"],
  [{}, "Worked", "other"],
])("%j is %j", (call, label, kind) => {
  expect(stepFromToolCall(call)).toMatchObject({ label, kind, status: "completed" });
});

test("a step names the file that it reads, unless it replaces all of it", () => {
  const steps = ["read", "edit", "write"].map((type) =>
    stepFromToolCall({ detail: { type, input: { path: "a/b.json" } } }),
  );
  expect(steps.map(({ readsFile }) => readsFile)).toEqual(["b.json", "b.json", undefined]);
});
