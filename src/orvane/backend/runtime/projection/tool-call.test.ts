import { expect, test } from "vitest";
import { toolCallOf } from "./tool-call";

const view = { threadId: "t", showsPages: false, previewAddress: (port: number) => `p${port}` };
const ids = { id: "p", messageID: "m", sessionID: "s", type: "tool" as const };

test.each([
  { output: '{"ok":false,"error":"The user has denied this"}', ok: false },
  { output: '{"ok":true,"data":{"path":"notes.txt"}}', ok: true },
  { output: "Saved", ok: true },
])("a completed call shows as failed if the connector refused it ($output)", ({ output, ok }) => {
  // Make the call so long that its displayed input is truncated.
  const args = { path: "notes.txt", content: "Tea ".repeat(2000) };
  const input = { connector: "computer", action: "fs.write", args };
  const state = { status: "completed" as const, input, output };
  expect(toolCallOf({ ...ids, tool: "zendrel_connectors_call", state }, view).ok).toBe(ok);
});

test.each([
  { result: { exitCode: 0, timedOut: false }, ok: true },
  { result: { exitCode: 1, timedOut: false }, ok: false },
  { result: { exitCode: null, timedOut: true }, ok: false },
  { result: { ok: true, data: { exitCode: 1 } }, ok: false },
])("a command that fails on the user's computer shows as failed ($result)", ({ result, ok }) => {
  const input = { connector: "my-computer", action: "shell.exec", args: { command: "npm", args: ["test"] } };
  const state = { status: "completed" as const, input, output: JSON.stringify(result) };
  expect(toolCallOf({ ...ids, tool: "zendrel_connectors_call", state }, view).ok).toBe(ok);
});

test("a command's output shows without its colors, and the address in it is found", () => {
  const output =
    "\x1b]0;npm run dev\x07\x1b[32m\x1b[1mVITE\x1b[22m ready\x1b[39m\n\x1b[36mhttp://localhost:\x1b[1m5173\x1b[22m/\x1b[39m\x1b(B";
  const state = { status: "completed" as const, input: { command: "npm run dev" }, output };
  expect(toolCallOf({ ...ids, tool: "pty_spawn", state }, view)).toMatchObject({
    output: "VITE ready\nhttp://localhost:5173/",
    preview: { url: "p5173", label: "localhost:5173" },
  });
});

test.each([
  { output: "Training\n\r 1%|#  |\r50%|## |\r100%|###|\nSaved", shown: "Training\n100%|###|\nSaved" },
  { output: "frame=1\r\x1b[Kframe=90\r", shown: "frame=90\r" },
  { output: "one\r\ntwo\r\n", shown: "one\r\ntwo\r\n" },
])("a command's progress bar shows its last state ($output)", ({ output, shown }) => {
  const state = { status: "completed" as const, input: { command: "python train.py" }, output };
  expect(toolCallOf({ ...ids, tool: "bash", state }, view).output).toBe(shown);
});

test.each([
  { command: "vite --port 3000", output: undefined, isOffered: false },
  { command: "vite --port 3000", output: "> vite --port 3000\n", isOffered: false },
  { command: "vite --port 3000", output: "> vite --port 3000\nLocal: http://localhost:3000/", isOffered: true },
  { command: "PORT=3000 node app.js", output: "Listening on port 3000", isOffered: true },
  { command: "PORT=3000 node app.js", output: "Listening on 3000", isOffered: true },
  { command: "python3 -m http.server 3000", output: undefined, isOffered: true },
])("the page of a running command is offered once its server answers ($command: $output)", (run) => {
  const state = { status: "running" as const, input: { command: run.command }, output: run.output };
  const { preview } = toolCallOf({ ...ids, tool: "bash", state }, view);
  expect(preview?.label).toBe(run.isOffered ? "localhost:3000" : undefined);
});
