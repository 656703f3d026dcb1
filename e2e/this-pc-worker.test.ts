import { execFileSync } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, renameSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { STUBBORN_SCRIPT, stubbornPrograms } from "./stubborn-program";
import { WorkerProcess } from "./worker-process";

let worker: WorkerProcess;
beforeEach(() => {
  worker = new WorkerProcess("a 'quoted' $folder");
});
afterEach(() => worker.close());

const inProject = (name: string) => join(worker.project, name);

test("a thread works with the files of its folder, byte for byte", async () => {
  await worker.start();
  const bytes = Buffer.from([0, 255, 13, 10, 0xe2, 0x82]);
  const path = inProject("new/däta.bin");
  await worker.call("fs.write", { path, content: bytes.toString("base64"), encoding: "base64" });
  expect(readFileSync(path)).toEqual(bytes);
  // Binary files are returned in base64, whichever encoding was requested.
  expect((await worker.call("fs.read", { path })).result).toMatchObject({ encoding: "base64", size: 6 });
  expect((await worker.call("fs.read", { path, offset: 2, length: 2 })).result?.content).toBe("\r\n");

  writeFileSync(inProject("run.sh"), "exit 0", { mode: 0o755 });
  await worker.call("fs.write", { path: inProject("run.sh"), content: "" });
  expect((await worker.call("fs.read", { path: inProject("run.sh") })).result).toMatchObject({ content: "", size: 0 });
  expect((await worker.run("./run.sh")).result?.exitCode).toBe(0);

  const { result } = await worker.call("fs.list", { path: worker.project });
  expect(result?.entries).toMatchObject([
    { name: "new", kind: "folder", isDirectory: true },
    { name: "run.sh", kind: "file", isDirectory: false },
  ]);
  await worker.call("fs.delete", { path: inProject("new") });
  expect((await worker.call("fs.stat", { path: inProject("new") })).code).toBe("NOT_FOUND");

  renameSync(worker.project, join(worker.folder, "renamed"));
  expect((await worker.call("fs.write", { path, content: "" })).code).toBe("NOT_FOUND");
  expect(existsSync(worker.project)).toBe(false);
});

test("nothing outside the thread's approved folders can be reached", async () => {
  await worker.start();
  const outside = join(worker.folder, "outside");
  const beside = `${worker.project}2`;
  const other = join(worker.folder, "of-another-thread");
  const granted = join(worker.folder, "granted-only-by-the-platform");
  for (const folder of [outside, beside, other, granted]) {
    mkdirSync(folder);
    writeFileSync(join(folder, "secret"), "secret");
  }
  symlinkSync(outside, inProject("link"));
  symlinkSync(join(outside, "new"), inProject("dangling"));
  symlinkSync(inProject("dangling"), inProject("dangling-twice"));
  await worker.shareFolders([worker.project, other], { [worker.thread]: [worker.project, granted], another: [other] });

  const paths = [
    `${worker.project}/../outside/secret`,
    `${worker.project}/link/secret`,
    `${worker.project}/link/../outside/secret`,
    join(beside, "secret"),
    join(other, "secret"),
    join(granted, "secret"),
    inProject("dangling"),
    inProject("dangling-twice"),
    "/etc/passwd",
    "/",
  ];
  for (const path of paths) {
    // A link to an unshared file is refused as an invalid argument, with a message that names the target.
    const refusal = path.includes("dangling") ? "INVALID_ARGUMENTS" : "NOT_SHARED";
    for (const method of ["fs.read", "fs.write", "fs.stat", "fs.list", "fs.delete"]) {
      // Deleting a symbolic link does not affect its target.
      if (method === "fs.delete" && path.includes("dangling")) continue;
      const { code } = await worker.call(method, { path, content: "changed" });
      expect([method, path, code]).toEqual([method, path, refusal]);
    }
    expect((await worker.call("shell.exec", { command: "ls", cwd: path })).code).toBe(refusal);
  }
  expect(existsSync(join(outside, "new"))).toBe(false);
  expect((await worker.call("fs.read", { path: "notes.txt" })).code).toBe("INVALID_ARGUMENTS");
  const { result } = await worker.call("fs.list", { path: worker.project });
  expect(result?.entries).toMatchObject([
    { kind: "other" },
    { kind: "other" },
    { name: "link", kind: "other", size: 0 },
  ]);

  await worker.call("fs.delete", { path: inProject("link") });
  expect([existsSync(inProject("link")), readFileSync(join(outside, "secret"), "utf8")]).toEqual([false, "secret"]);
});

test("an approved folder that a bot has replaced by a link leads nowhere, and the app's own data stays closed", async () => {
  await worker.start();
  const part = inProject("part");
  mkdirSync(part);
  await worker.shareFolders([worker.folder, part], { [worker.thread]: [worker.folder] });
  const settings = join(worker.dataFolder, "local-computer.json");
  expect((await worker.call("fs.write", { path: settings, content: "{}" })).code).toBe("NOT_SHARED");

  await worker.shareFolders([part], { [worker.thread]: [part] });
  expect((await worker.call("fs.list", { path: part })).result).toBeDefined();
  execFileSync("sh", ["-c", 'rmdir "$0" && ln -s /etc "$0"', part]);
  expect((await worker.call("fs.read", { path: join(part, "passwd") })).code).toBe("NOT_SHARED");
});

test("a command gets the user's environment, without the app's settings and secrets", async () => {
  await worker.start({ ORVANE_AUTH_SERVICE_KEY: "hidden", NODE_ENV: "production", MY_NAME: "Ada" });
  const { result } = await worker.run("sh", ["-c", 'env; cat <&2; echo oops >&2; exit 3 # "$0" \' `']);
  expect(result).toMatchObject({ stderr: "oops\n", exitCode: 3, truncated: false });
  expect(result?.stdout).toContain("MY_NAME=Ada");
  expect(result?.stdout).not.toMatch(/hidden|^NODE_ENV=|^npm_/m);
  expect(await worker.run("no-such-program")).toMatchObject({ code: "NOT_FOUND" });

  const { result: much } = await worker.run("sh", ["-c", "yes é | head -c 2000000; echo end"]);
  expect(much).toMatchObject({ truncated: true });
  expect(String(much?.stdout)).toMatch(/^é?\né\n.*end\n$/s);
});

test("an SSH agent that the user's shell starts outlives the worker", async () => {
  const shell = join(worker.folder, "shell");
  writeFileSync(shell, `#!/bin/sh\nsleep 60 > /dev/null &\necho $! > '${worker.folder}/pids'\nenv\n`, { mode: 0o700 });
  await worker.start({ SHELL: shell });
  await worker.run("true");
  await worker.quit();
  const agents = stubbornPrograms(worker.folder);
  for (const pid of agents) process.kill(pid);
  expect(agents).toHaveLength(1);
});

test.runIf(process.platform === "linux")(
  "an app in which a bot has opened a document for the user stays open when the bot's programs end",
  async () => {
    await worker.start({ GIO_LAUNCHED_DESKTOP_FILE: "/orvane.desktop" });
    await startStubborn();
    const launch = "GIO_LAUNCHED_DESKTOP_FILE=/writer.desktop setsid sleep 60 > /dev/null 2>&1 & echo $! > ../pids";
    await worker.run("sh", ["-c", launch]);
    worker.send({ type: "halt", reason: "Stopped by Ada" });
    await worker.waitForMessage("halted", ({ halted }) => halted);
    await worker.quit();
    const apps = stubbornPrograms(worker.folder);
    for (const pid of apps) process.kill(pid);
    expect(apps).toHaveLength(1);
    expect(runningStubbornPrograms()).toEqual([]);
  },
);

test("a long-running program is started, read, awaited and stopped", async () => {
  await worker.start();
  const script = "echo starting; sleep 0.2; echo Ready at http://localhost:4999/app.; read never < /dev/zero; sleep 99";
  const { result } = await worker.call("process_start", { command: "sh", args: ["-c", script], cwd: worker.project });
  const id = result?.id;
  const ready = (await worker.call("process_output", { id, until: "^Ready" })).result;
  expect(ready).toMatchObject({ running: true, urls: ["http://localhost:4999/app"] });
  const later = (await worker.call("process_output", { id, since: ready?.next })).result;
  expect(later?.output).toBe("");
  expect((await worker.call("process_output", { id, until: "(" })).code).toBe("INVALID_ARGUMENTS");
  expect((await worker.call("process_output", { id }, { thread: "another" })).code).toBe("NOT_FOUND");
  expect((await worker.call("process_stop", { id })).result).toMatchObject({ running: false });
  expect((await worker.call("process_list", {})).result?.processes).toMatchObject([{ id, running: false }]);
});

test("a command outlives a lost connection, and its output comes over the next one", async () => {
  await worker.start();
  const running = worker.run("sh", ["-c", "touch started; until [ -e go ]; do sleep 0.02; done; echo done"]);
  await expect.poll(() => existsSync(inProject("started"))).toBe(true);
  worker.tunnel.interrupt();
  writeFileSync(inProject("go"), "");
  expect((await running).result).toMatchObject({ stdout: "done\n" });
});

test("a repeated action acts once, also after a crash", async () => {
  await worker.start();
  const append = ["-c", "echo once >> log; sleep 0.3; cat log"];
  const responses = await Promise.all([1, 2].map(() => worker.run("sh", append, { actionId: "a" })));
  for (const { result } of responses) expect(result?.stdout).toBe("once\n");
  const cutOff = ["-c", "echo cut off >> log; sleep 99"];
  worker.run("sh", cutOff, { actionId: "b" });
  await expect.poll(() => readFileSync(inProject("log"), "utf8")).toBe("once\ncut off\n");
  await worker.kill();

  await worker.start();
  expect(await worker.run("sh", append, { actionId: "a" })).toMatchObject({ code: "ALREADY_DONE" });
  expect(await worker.run("sh", cutOff, { actionId: "b" })).toMatchObject({ code: "UNKNOWN_OUTCOME" });
  expect(readFileSync(inProject("log"), "utf8")).toBe("once\ncut off\n");
  const { result } = await worker.call("action_log", {});
  expect(result?.actions).toMatchObject([
    { actionId: "a", status: "completed" },
    { actionId: "b", status: "unknown" },
  ]);
  // A rejected action had no effect, so it can be retried once its folder is shared.
  await worker.shareFolders([worker.project], {});
  const write = () => worker.call("fs.write", { path: inProject("x"), content: "" }, { actionId: "c" });
  expect((await write()).code).toBe("NOT_SHARED");
  await worker.shareFolders([worker.project], { [worker.thread]: [worker.project] });
  expect((await write()).result).toMatchObject({ outcome: { status: "succeeded" } });
});

const runningStubbornPrograms = () => stubbornPrograms(worker.project);

async function startStubborn(): Promise<void> {
  worker.call("process_start", { command: "sh", args: ["-c", STUBBORN_SCRIPT], cwd: worker.project });
  await expect.poll(() => runningStubbornPrograms().length).toBe(2);
}

test("Stop ends whole process trees, and the thread works again with its user's next message", async () => {
  await worker.start();
  await startStubborn();
  const running = worker.run("sh", ["-c", 'trap "" TERM; while :; do sleep 0.1; done']);
  await worker.waitForMessage("action", ({ method, phase }) => method === "shell.exec" && phase === "started");
  worker.send({ type: "halt", reason: "Stopped by Ada", thread: "another" });
  await worker.waitForMessage("halted", ({ thread }) => thread === "another");
  expect(runningStubbornPrograms()).toHaveLength(2);

  worker.send({ type: "halt", reason: "Stopped by Ada", thread: worker.thread });
  const halted = await worker.waitForMessage("halted", ({ thread }) => thread === worker.thread);
  expect(halted).toMatchObject({ scope: "thread", survivors: [], releasedInputs: true });
  expect(runningStubbornPrograms()).toEqual([]);
  expect((await running).code).toBe("STOPPED");
  expect((await worker.run("true")).message).toContain("Stopped by Ada");
  const late = worker.call("fs.write", { path: inProject("late"), content: "" });
  worker.tunnel.cancel();
  await worker.waitForMessage("action", ({ method, phase }) => method === "fs.write" && phase === "waiting");
  worker.send({ type: "run", threadId: worker.thread, runId: "2" });
  expect((await late).code).toBe("CANCELLED");
  expect(existsSync(inProject("late"))).toBe(false);
  await worker.resume();
  expect((await worker.run("true")).result?.exitCode).toBe(0);

  // Stopping a thread only ends the programs of its latest run. Those of earlier runs, such as a development server,
  // keep running.
  await startStubborn();
  worker.send({ type: "run", threadId: worker.thread, runId: "3" });
  worker.send({ type: "halt", reason: "Stopped by Ada", thread: worker.thread });
  await worker.waitForMessage("halted", ({ scope }) => scope === "thread");
  expect(runningStubbornPrograms()).toHaveLength(2);

  worker.send({ type: "halt", reason: "Everything" });
  await worker.waitForMessage("halted", ({ scope, halted }) => scope === "device" && halted);
  expect(runningStubbornPrograms()).toEqual([]);
  worker.send({ type: "run", threadId: worker.thread, runId: "4" });
  expect((await worker.run("true")).code).toBe("STOPPED");
  await worker.resume();
  expect((await worker.run("true")).result?.exitCode).toBe(0);
});

test("what a killed worker left running is ended by the next one, and a quit ends everything", async () => {
  await worker.start();
  await startStubborn();
  await worker.kill();
  expect(runningStubbornPrograms()).toHaveLength(2);
  await worker.start();
  expect(runningStubbornPrograms()).toEqual([]);
  await startStubborn();
  await worker.quit();
  expect(runningStubbornPrograms()).toEqual([]);
});
