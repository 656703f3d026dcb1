import { execFileSync } from "node:child_process";
import fs, { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test, vi } from "vitest";
import type { Computer } from "../computer/computer";
import { ComputerError } from "../computer/computer-error";
import { startComputers } from "../computer/start-for-tests";
import { openCollection } from "../records/collection";
import { openWorkspaces } from "./workspaces";

const MEMORY = ".zendrel/memory/MEMORY.md";

const folder = mkdtempSync(join(tmpdir(), "orvane-workspaces-"));
const { computers, stop } = await startComputers();
const startService = () => openWorkspaces({ folder, records: (name, schema) => openCollection(folder, name, schema) });
let workspaces = startService();

afterAll(async () => {
  await workspaces.stop();
  await stop();
  rmSync(folder, { recursive: true, force: true });
});

async function runTurn(computer: Computer, command: string): Promise<void> {
  const turn = workspaces.forTurn(computer);
  await turn.prepare();
  await turn.beforeTool();
  expect(await computer.run(command)).toMatchObject({ exitCode: 0 });
  turn.finish(command);
}

async function restart(): Promise<void> {
  await workspaces.stop();
  workspaces = startService();
}

/** Returns the commits, oldest first. */
function commitsOf(projectId: string) {
  return workspaces.readRepository({ projectId, ownerId: "ada" }, async (repository) => {
    const commits = (await repository.log(100)).toReversed();
    return Promise.all(commits.map(async (commit) => ({ ...commit, files: await repository.diff(commit) })));
  });
}

async function memoryOf(computer: Computer): Promise<string | undefined> {
  await workspaces.refresh(computer);
  return computer.files.read(MEMORY).then(String, () => undefined);
}

test("each turn that changes files leaves one commit, and git can apply its patch", async () => {
  const [one, other] = [computers.create("ada", "patches"), computers.create("ada", "patches")];
  await runTurn(
    one,
    `mkdir -p a/b; seq 3000 >a/b/long; printf 'no end' >'sp ace "é"'; : >empty; printf 'x\\r\\n' >crlf`,
  );
  await runTurn(one, "touch empty; cat crlf");
  await runTurn(other, "echo other >other.txt");
  await restart();
  await runTurn(one, `seq 5000 8000 | head -c -1 >a/b/long; echo ' now' >>sp*; chmod +x crlf; rm empty`);
  await runTurn(one, "cp a/b/long long; rm -r a; echo file >a; rm crlf; mkdir crlf; echo folder >crlf/in");

  const commits = await commitsOf("patches");
  expect(commits.map(({ author }) => author.name)).toEqual(["Agent", "Agent", "Agent", "Agent"]);
  const clone = mkdtempSync(join(folder, "clone-"));
  const git = (args: string[], input = "") => String(execFileSync("git", args, { cwd: clone, input, stdio: "pipe" }));
  git(["init"]);
  for (const { files, tree } of commits) {
    git(["apply", "--index"], files.map(({ patch }) => patch).join(""));
    expect(git(["write-tree"]).trim()).toBe(tree);
  }
  expect(readFileSync(join(clone, "long"))).toEqual(await one.files.read("long"));
  expect(git(["ls-files", "-z"]).split("\0")).toEqual(["a", "crlf/in", "long", "other.txt", 'sp ace "é"', ""]);
  git(["--git-dir", join(folder, "repositories/patches/ada/git"), "fsck", "--strict"]);
}, 60_000);

test("a turn does not wait until very many earlier changes are committed", async () => {
  const computer = computers.create("ada", "many-files");
  const { inspect } = computer.files;
  let finishScan = () => {};
  const scanned = new Promise<void>((resolve) => {
    finishScan = resolve;
  });
  vi.spyOn(computer.files, "inspect").mockImplementation((path) => scanned.then(() => inspect(path)));
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const isReady = workspaces.forTurn(computer).beforeTool();
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  await isReady;
  finishScan();
});

test("the files of a turn are stored concurrently, also those with the same content", async () => {
  const computer = computers.create("ada", "at-once");
  const { writeFile } = fs.promises;
  let startSecond = () => {};
  const second = new Promise<void>((resolve) => {
    startSecond = resolve;
  });
  const spy = vi.spyOn(fs.promises, "writeFile").mockImplementation(async (...file) => {
    if (spy.mock.calls.length > 1) startSecond();
    await second;
    await writeFile(...file);
  });
  await runTurn(computer, "for i in $(seq 100); do echo $((i % 5)) >$i; done");
  await restart();
  spy.mockRestore();
  const [commit] = await commitsOf("at-once");
  expect(commit?.files).toHaveLength(100);
});

test("a write that a full disk cuts off does not damage the history of a bot's files", async () => {
  const computer = computers.create("ada", "full-disk");
  await runTurn(computer, "mkdir a; echo one >a/one");
  await restart();
  const { writeFile } = fs.promises;
  const spy = vi.spyOn(fs.promises, "writeFile").mockImplementation(async (file, content) => {
    await writeFile(file, String(content).slice(0, 5));
    throw new Error("The disk is full");
  });
  const errors = vi.spyOn(console, "error").mockReturnValue();
  await runTurn(computer, "echo two >a/two");
  await restart();
  expect(errors).toHaveBeenCalled();
  errors.mockRestore();
  spy.mockRestore();
  await runTurn(computer, "echo three >a/three");
  await restart();
  const files = (await commitsOf("full-disk")).flatMap((commit) => commit.files.map(({ path }) => path));
  expect(files).toEqual(["a/one", "a/two", "a/three"]);
});

test("a power failure right after a commit does not damage the history of a bot's files", async () => {
  const computer = computers.create("ada", "power-failure");
  const spy = vi.spyOn(fs.promises, "writeFile");
  await runTurn(computer, "echo one >one");
  await restart();
  // A power failure leaves new files empty if they were not flushed to the disk.
  for (const [file, , options] of spy.mock.calls) {
    if (!Object(options).flush) fs.truncateSync(String(file).replace(/\.lock$/, ""));
  }
  spy.mockRestore();
  await runTurn(computer, "echo two >two");
  await restart();
  const files = (await commitsOf("power-failure")).flatMap((commit) => commit.files.map(({ path }) => path));
  expect(files).toEqual(["one", "two"]);
});

test("ignored files, packages, large files and links are left out, and a user's change is not the agent's", async () => {
  const computer = computers.create("ada", "left-out");
  await computer.files.write("upload.txt", "one\n");
  await runTurn(
    computer,
    `echo two >>upload.txt; mkdir -p node_modules .git out sub; echo '*.log\nout/' >.gitignore; echo '!kept.log' >sub/.gitignore
     touch node_modules/a .git/config out/a a.log sub/b.log sub/kept.log 'back\\slash'
     head -c 1048577 /dev/zero >large; printf '\\0' >binary; ln -s /etc/passwd link; mkfifo pipe`,
  );
  const [byUser, byAgent] = await commitsOf("left-out");
  expect(byUser).toMatchObject({ author: { name: "User" }, files: [{ path: "upload.txt", status: "added" }] });
  expect(byAgent?.files).toMatchObject([
    { path: ".gitignore" },
    { path: "binary", patch: expect.stringContaining("Binary files") },
    { path: "sub/.gitignore" },
    { path: "sub/kept.log" },
    { path: "upload.txt", patch: expect.stringContaining(" one\n+two\n") },
  ]);
});

test("the files of a folder that can't be read do not count as deleted", async () => {
  const computer = computers.create("ada", "unreadable");
  await runTurn(computer, "mkdir private; echo kept >private/kept; echo gone >gone");
  expect(await commitsOf("unreadable")).toHaveLength(1);
  const { inspect } = computer.files;
  const inspection = vi.spyOn(computer.files, "inspect").mockImplementation(async (path) => {
    if (path === "./private/") throw new ComputerError(403, "That is not allowed");
    return inspect(path);
  });
  await runTurn(computer, "rm gone");
  expect(await commitsOf("unreadable")).toHaveLength(2);
  inspection.mockRestore();
  await runTurn(computer, "echo new >private/new");
  const changes = (await commitsOf("unreadable")).map(({ files }) =>
    files.map(({ path, status }) => `${status} ${path}`),
  );
  expect(changes).toEqual([["added gone", "added private/kept"], ["deleted gone"], ["added private/new"]]);
});

test("the computers of a bot share its memory, and no line is lost if two change it", async () => {
  const [one, other] = [computers.create("ada", "memory"), computers.create("ada", "memory")];
  await runTurn(one, `mkdir -p .zendrel/memory; echo tea >${MEMORY}`);
  expect(await memoryOf(other)).toBe("tea\n");
  expect(await memoryOf(computers.create("ada", "another-bot"))).toBeUndefined();

  await other.files.write(MEMORY, "tea\nmilk\n");
  await runTurn(one, `echo sugar >>${MEMORY}`);
  workspaces.noteUserActivity(other);
  expect(await memoryOf(computers.create("ada", "memory"))).toBe("tea\nsugar\nmilk\n");

  await workspaces.release(other);
  await computers.remove(other.id);
  await restart();
  const third = computers.create("ada", "memory");
  expect(await memoryOf(third)).toBe("tea\nsugar\nmilk\n");
  await runTurn(one, `rm ${MEMORY}`);
  expect(await memoryOf(third)).toBeUndefined();
});

test("a .gitignore rule that is too costly to match is skipped, and the others hold", async () => {
  const computer = computers.create("ada", "costly-rules");
  const deep = `${"a/".repeat(12)}b`;
  await computer.files.write(".gitignore", ["x".repeat(40_000), `${"**/a/".repeat(10)}b`, "**/out/**"].join("\n"));
  await runTurn(computer, `mkdir -p out $(dirname ${deep}); touch out/a ${deep}`);
  expect((await commitsOf("costly-rules")).at(-1)?.files).toMatchObject([{ path: deep }]);
});

test("a command cannot fill the platform's memory with its files", { timeout: 60_000 }, async () => {
  const [one, other] = [computers.create("ada", "large"), computers.create("ada", "large")];
  await runTurn(
    one,
    `truncate -s 100M huge; mkdir -p .zendrel/memory; cd .zendrel/memory
     for n in $(seq 20); do head -c 1M /dev/zero | tr '\\0' x >$n; done`,
  );
  await expect(one.files.read("huge").then(() => "read")).rejects.toMatchObject({ status: 413 });
  await expect(commitsOf("large").then(() => "shown")).rejects.toMatchObject({ status: 413 });
  await workspaces.refresh(other);
  await workspaces.refresh(one);
  expect((await other.files.list(".zendrel/memory")).length).toBeLessThan(20);
  expect(await one.files.list(".zendrel/memory")).toHaveLength(20);
});
