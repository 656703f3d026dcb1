import { mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { realpath, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { expect, onTestFinished, test, vi } from "vitest";
import { createFileTools } from "./file-tools";

vi.mock("node:fs/promises", { spy: true });

test("a bot does not overwrite a file that the user has changed since the bot saw it or asked for permission", async () => {
  const folder = mkdtempSync(join(tmpdir(), "orvane-files-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, "notes.txt");
  const resolveAllowedPath = async (path: string) => path;
  const { tools } = createFileTools({ resolveAllowedPath, resolveAllowedEntry: resolveAllowedPath });
  const call = (name: string, args: object = {}, thread = "thread-1", waitedMs = 0) =>
    tools[name]?.run({ path, ...args }, { thread, signal: new AbortController().signal, waitedMs });
  const write = (content: string, thread?: string, waitedMs?: number) =>
    call("fs.write", { content }, thread, waitedMs);

  writeFileSync(path, "Milk");
  await call("fs.read");
  writeFileSync(path, "Milk, eggs");
  await expect(write("Tea")).rejects.toMatchObject({ code: "STALE_FILE" });
  expect(readFileSync(path, "utf8")).toBe("Milk, eggs");

  await call("fs.read");
  await write("Tea, eggs");
  await write("Tea");
  // The first thread has not seen what the second one wrote, but nothing is lost if it writes the same content.
  await write("Bread", "thread-2");
  await write("Bread");
  writeFileSync(path, "Bread, jam");
  await expect(write("Tea")).rejects.toMatchObject({ code: "STALE_FILE" });
  await expect(write("Tea", "thread-3", 60_000)).rejects.toMatchObject({ code: "STALE_FILE" });
  // Of threads that write at the same moment, only one can have seen the file's latest content.
  const threads = Array.from({ length: 8 }, (_, index) => `thread-${index}`);
  await Promise.all(threads.map((thread) => call("fs.read", {}, thread)));
  const writes = await Promise.allSettled(threads.map((thread) => write(`Milk for ${thread}`, thread)));
  expect(writes.filter(({ status }) => status === "fulfilled")).toHaveLength(1);
  rmSync(path);
  await write("Tea");
  expect(readFileSync(path, "utf8")).toBe("Tea");
});

test("a bot does not overwrite a file that another bot has created under the same name while both work", async () => {
  const folder = mkdtempSync(join(tmpdir(), "orvane-files-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const resolveAllowedPath = async (path: string) => path;
  const { receive, tools } = createFileTools({ resolveAllowedPath, resolveAllowedEntry: resolveAllowedPath });
  const path = join(folder, "plan.md");
  const call = (name: string, threadId: string, args: object = {}) =>
    tools[name]?.run({ path, ...args }, { thread: threadId, signal: new AbortController().signal });
  const beginRun = async (threadId: string, runId: string) => {
    await sleep(20); // Files' times can be a few milliseconds behind the clock.
    receive?.({ type: "run", threadId, runId });
    await sleep(20);
  };

  await beginRun("thread-1", "run-1");
  await beginRun("thread-2", "run-1");
  await call("fs.write", "thread-1", { content: "First plan" });
  await beginRun("thread-2", "run-1"); // The user's message to a working bot continues its run.
  await expect(call("fs.write", "thread-2", { content: "Second plan" })).rejects.toMatchObject({ code: "STALE_FILE" });
  expect(readFileSync(path, "utf8")).toBe("First plan");
  await call("fs.read", "thread-2");
  await call("fs.write", "thread-2", { content: "Both plans" });

  // A later request may be to replace the file, and a bot may replace what its own commands have created.
  await beginRun("thread-3", "run-1");
  await call("fs.write", "thread-3", { content: "Third plan" });
  await beginRun("thread-4", "run-1");
  writeFileSync(path, "Generated");
  await sleep(20);
  await call("fs.write", "thread-4", { content: "Fourth plan" });
  expect(readFileSync(path, "utf8")).toBe("Fourth plan");
});

test("a bot does not overwrite the user's changes after a restart of the app", async () => {
  const folder = mkdtempSync(join(tmpdir(), "orvane-files-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, "notes.txt");
  const resolveAllowedPath = async (path: string) => path;
  const start = (profileRoot = folder) => {
    const { receive, forgetThread, tools } = createFileTools({
      resolveAllowedPath,
      resolveAllowedEntry: resolveAllowedPath,
    });
    const settings = { tunnelId: "", token: "", apiUrl: "", folders: [], bundledBrowsers: null, driverDir: null };
    receive?.({ type: "start", ...settings, profileRoot, browserRoot: folder, ledgerFile: "" });
    const write = (content: string) =>
      tools["fs.write"]?.run({ path, content }, { thread: "thread-1", signal: new AbortController().signal });
    return { write, forgetThread };
  };
  await start().write("Milk");
  await start().write("Tea"); // Allowed, because nobody has changed the file since.
  writeFileSync(path, "Tea, eggs");
  const { write, forgetThread } = start();
  await expect(write("Bread")).rejects.toMatchObject({ code: "STALE_FILE" });
  expect(readFileSync(path, "utf8")).toBe("Tea, eggs");
  await forgetThread?.("thread-1");
  await start().write("Bread");
  // Bots can write files even if the hashes cannot be stored.
  await start("/dev/null").write("Bread, jam");
});

test("a bot does not overwrite the user's changes in a file that it has read under another path", async () => {
  const folder = mkdtempSync(join(tmpdir(), "orvane-files-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [path, link] = [join(folder, "notes.txt"), join(folder, "link.txt")];
  const resolvePath = (path: string) => realpath(path);
  const { tools } = createFileTools({ resolveAllowedPath: resolvePath, resolveAllowedEntry: resolvePath });
  const call = { thread: "thread-1", signal: new AbortController().signal };
  writeFileSync(path, "Milk");
  symlinkSync(path, link);
  await tools["fs.read"]?.run({ path: link }, call);
  writeFileSync(path, "Milk, eggs");
  await expect(tools["fs.write"]?.run({ path, content: "Tea" }, call)).rejects.toMatchObject({ code: "STALE_FILE" });
  expect(readFileSync(path, "utf8")).toBe("Milk, eggs");
});

test("if a folder can't be deleted completely, the bot does not learn that nothing was deleted", async () => {
  const folder = mkdtempSync(join(tmpdir(), "orvane-files-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  mkdirSync(join(folder, "build"));
  writeFileSync(join(folder, "notes.txt"), "");
  const resolveAllowedPath = async (path: string) => path;
  const { tools } = createFileTools({ resolveAllowedPath, resolveAllowedEntry: resolveAllowedPath });
  for (const [name, effect] of [
    ["build", "unknown"],
    ["notes.txt", "none"],
  ] as const) {
    vi.mocked(rm).mockRejectedValueOnce(Object.assign(new Error("EACCES"), { code: "EACCES" }));
    const call = { thread: "thread-1", signal: new AbortController().signal };
    await expect(tools["fs.delete"]?.run({ path: join(folder, name) }, call)).rejects.toMatchObject({ effect });
  }
});
