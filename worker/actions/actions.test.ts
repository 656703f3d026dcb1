import { mkdtempSync, rmSync, symlinkSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ToolError } from "../tools/tool";
import { Actions } from "./actions";
import { Ledger } from "./ledger";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "ledger-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

test("an action that had begun before a crash is known afterwards", () => {
  const file = join(folder, "ledger.json");
  new Ledger(file).write({ actionId: "a1", thread: "t1", method: "shell.run", phase: "started", at: 1 });
  expect(new Ledger(file).find("t1", "a1")?.phase).toBe("unknown");
});

test("a record that can't be read does not count as empty, or a repeated action would happen twice", () => {
  const file = join(folder, "ledger.json");
  symlinkSync(file, file); // A symbolic link to itself cannot be read, but it could be overwritten.
  expect(() => new Ledger(file)).toThrow("ELOOP");
});

test("an action that has run does not run again because its end could not be recorded", async () => {
  const ledger = new Ledger(join(folder, "ledger.json"));
  const write = ledger.write.bind(ledger);
  vi.spyOn(ledger, "write").mockImplementation((entry) => {
    if (entry.phase === "completed") throw new Error("ENOSPC: no space left on device");
    write(entry);
  });
  const actions = new Actions({ ledger, send() {} });
  const run = vi.fn(async () => ({ sent: true }));
  const tool = { label: () => "Sending", isReadOnly: false, run };
  for (const _attempt of [1, 2]) {
    const action = { name: "send", args: {}, thread: "t1", actionId: "a1" };
    expect(await actions.run(tool, action, new AbortController().signal)).toMatchObject({ result: { sent: true } });
  }
  expect(run).toHaveBeenCalledOnce();
});

test("a bot that reuses the id of an earlier action for another one learns that nothing was done", async () => {
  const ledger = new Ledger(join(folder, "ledger.json"));
  const actions = new Actions({ ledger, send() {} });
  const run = vi.fn(async ({ to }) => ({ sentTo: to }));
  const send = (to: string) =>
    actions.run(
      { label: () => "Sending", run },
      { name: "send", args: { to }, thread: "t1", actionId: "send-1" },
      new AbortController().signal,
    );
  expect(await send("Ada")).toMatchObject({ result: { sentTo: "Ada" } });
  expect(await send("Ada")).toMatchObject({
    result: { sentTo: "Ada", repeated: expect.stringContaining("Nothing was done now") },
  });
  await expect(send("Bo")).rejects.toMatchObject({ code: "INVALID_ARGUMENTS" });
  expect(run).toHaveBeenCalledOnce();
});

test("a bot that repeats a stopped action learns how to run it again, not that the user has stopped it again", async () => {
  const actions = new Actions({ ledger: new Ledger(join(folder, "ledger.json")), send() {} });
  const start = () =>
    actions.run(
      { label: () => "Waiting", run: () => new Promise(() => {}) },
      { name: "wait", args: {}, thread: "t1", actionId: "wait-1" },
      new AbortController().signal,
    );
  const stopped = start();
  actions.abort(new ToolError("STOPPED", "The user pressed Stop"));
  expect(await stopped).toMatchObject({ code: "STOPPED" });
  expect(await start()).toMatchObject({
    code: "UNKNOWN_OUTCOME",
    message: expect.stringMatching(/To run it again.* pass another actionId/),
  });
});
