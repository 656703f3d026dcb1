import { execFileSync } from "node:child_process";
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { CallParameters, PermissionResponse, TimelineMessage } from "@shared/code/daemon-protocol";
import { expect, onTestFinished, test, vi } from "vitest";
import { WebSocket as NodeWebSocket } from "ws";
import { DaemonClient } from "../client/daemon-client";
import { addEntries, NO_ROWS } from "../client/timeline-rows";
import { Daemon } from "./daemon";
import { listen } from "./server";

async function setUp() {
  const root = realpathSync(mkdtempSync(join(tmpdir(), "code-daemon-")));
  const folder = join(root, "project");
  mkdirSync(folder);
  const daemon = new Daemon(join(root, "home"));
  const server = await listen(daemon, "secret");
  const clientWith = (credential: string | null) =>
    new DaemonClient({
      url: `ws://127.0.0.1:${server.port}/ws`,
      credential,
      webSocketFactory: (url, protocols) => new NodeWebSocket(url, protocols) as unknown as WebSocket,
    });
  const client = clientWith("secret");
  await client.connect();
  onTestFinished(async () => {
    await daemon.stop();
    client.close();
    server.close();
    rmSync(root, { recursive: true });
  });

  /** Runs one turn and gives the same response to each permission request. */
  async function runTurn(
    initialPrompt: string,
    options: Partial<CallParameters<"createAgent">> = {},
    response: PermissionResponse = { behavior: "allow" },
  ) {
    const { id } = await client.createAgent({
      provider: "orvane-local",
      model: "local-fast",
      cwd: folder,
      initialPrompt,
      ...options,
    });
    const asked: string[] = [];
    for (;;) {
      const result = await client.waitForFinish(id, 15_000);
      if (result.status !== "permission") return { id, asked, ...result };
      const request = (await client.fetchAgent(id))!.pendingPermissions[0]!;
      asked.push(request.name);
      await client.respondToPermission(id, request.id, response);
    }
  }
  return { root, folder, client, clientWith, runTurn };
}

test("a chat and a message that are sent again after a lost response exist once", async () => {
  const { folder, client, runTurn } = await setUp();
  const id = crypto.randomUUID();
  for (const _ of ["sent", "again"])
    expect(await runTurn("say: One", { id })).toMatchObject({ id, lastMessage: "One" });
  for (const _ of ["sent", "again"]) {
    await client.sendAgentMessage(id, "say: Two", { id: "two" });
    expect(await client.waitForFinish(id, 15_000)).toMatchObject({ lastMessage: "Two" });
  }
  const { entries } = await client.fetchAgentTimeline(id);
  expect(entries.flatMap(({ item }) => (item.type === "user_message" ? item.text : []))).toEqual([
    "say: One",
    "say: Two",
  ]);
  expect((await client.fetchAgents()).entries).toHaveLength(1);
  await expect(client.createAgent({ id: "../state", provider: "orvane-local", cwd: folder })).rejects.toThrow();
});

test.each([null, "wrong"])("refuses a caller whose credential is %s", async (credential) => {
  const { clientWith } = await setUp();
  await expect(clientWith(credential).connect()).rejects.toThrow("not connected");
});

test.each([
  { modeId: "default", asked: ["write", "edit", "shell"] },
  { modeId: "acceptEdits", asked: ["shell"] },
  { modeId: "plan", asked: ["plan", "shell"] },
  { modeId: "bypass", asked: [] },
])("mode $modeId asks for $asked", async ({ modeId, asked }) => {
  const { runTurn } = await setUp();
  const result = await runTurn(
    'write `a/b.txt`: one\nreplace "one" with "$&two" in `a/b.txt`\nsearch for "two"\nrun `ls a`',
    { modeId },
  );
  expect(result).toMatchObject({ asked, status: "idle" });
  expect(result.lastMessage).toContain("a/b.txt:1: $&two");
});

test("the reply names the lines that were not understood, except greetings", async () => {
  const { runTurn } = await setUp();
  const { lastMessage } = await runTurn("Hello,\nlist `.`\ncommit everything");
  expect(lastMessage).toMatch(/^The folder is empty\.\s+I skipped “commit everything”\. Say “help”/);
});

test("a search lists at most 100 results and says that there are more", async () => {
  const { runTurn } = await setUp();
  const { lastMessage } = await runTurn('run `yes needle | head -n 101 > hay`\nsearch for "needle"', {
    modeId: "bypass",
  });
  expect(lastMessage).toContain("hay:100: needle\n… and more\n");
});

test("chats that edit the same file at once keep each other's changes", async () => {
  const { runTurn, folder } = await setUp();
  const file = join(folder, "list.txt");
  const numbers = Array.from({ length: 8 }, (_, index) => index);
  writeFileSync(file, numbers.map((number) => `old ${number}\n`).join(""));
  const edit = (number: number) => `replace "old ${number}" with "new ${number}" in \`list.txt\``;
  await Promise.all(numbers.map((number) => runTurn(edit(number), { modeId: "acceptEdits" })));
  expect(readFileSync(file, "utf8")).toBe(numbers.map((number) => `new ${number}\n`).join(""));
});

test("a file of Git, which can name commands, needs its own permission, also through a link", async () => {
  const { runTurn, folder } = await setUp();
  const command = "[core] fsmonitor = ./run";
  mkdirSync(join(folder, ".git"));
  writeFileSync(join(folder, ".git/config"), "");
  symlinkSync(".git/config", join(folder, "notes"));
  const allowAlways: PermissionResponse = { behavior: "allow", updatedPermissions: [{}] };
  const turn = `write \`a\`: 1\nwrite \`notes\`: ${command}\nwrite \`.git/config\`: ${command}\nwrite \`.git/info/x\`: 1`;
  expect((await runTurn(turn, { modeId: "acceptEdits" }, allowAlways)).asked).toEqual(["write", "write"]);
});

test("a permission request that shows only the start of a new text says so", async () => {
  const { client, folder } = await setUp();
  const initialPrompt = `write \`a\`: ${"x".repeat(30_000)}`;
  const { id } = await client.createAgent({
    provider: "orvane-local",
    model: "local-fast",
    cwd: folder,
    initialPrompt,
  });
  await client.waitForFinish(id, 15_000);
  expect((await client.fetchAgent(id))?.pendingPermissions[0]?.description).toMatch(/x\n… \(cut/);
});

test("a chat whose folder was moved says so, does not create it again, and continues once the folder is opened", async () => {
  const { client, folder, root, runTurn } = await setUp();
  const { id } = await runTurn("say: One");
  const gone = { error: expect.stringContaining(`no folder ${folder}`) };
  await client.sendAgentMessage(id, "write `notes.txt`: Milk");
  expect(await client.waitForFinish(id, 15_000)).toMatchObject({ status: "permission" });
  renameSync(folder, join(root, "moved"));
  const request = (await client.fetchAgent(id))!.pendingPermissions[0]!;
  await client.respondToPermission(id, request.id, { behavior: "allow" });
  expect(await client.waitForFinish(id, 15_000)).toMatchObject(gone);
  await client.sendAgentMessage(id, "write `notes.txt`: Milk");
  expect(await client.waitForFinish(id, 15_000)).toMatchObject(gone);
  expect(existsSync(folder)).toBe(false);

  const moved = join(root, "moved");
  const { workspace } = await client.openProject(moved);
  expect(workspace).toMatchObject({ id: (await client.fetchAgent(id))?.workspaceId, folder: moved, name: "moved" });
  await client.sendAgentMessage(id, "list `.`");
  expect(await client.waitForFinish(id, 15_000)).toMatchObject({ status: "idle" });

  // A new folder can get the inode number of a deleted one, but is another project.
  rmSync(moved, { recursive: true });
  mkdirSync(folder);
  expect((await client.openProject(folder)).workspace.id).not.toBe(workspace.id);
});

test.each([
  { modeId: "default", text: "write `notes.txt`: Tea" },
  { modeId: "plan", text: "write `notes.txt`: Tea" },
  { modeId: "acceptEdits", text: "plan: list `.`; write `notes.txt`: Tea" },
])("a file that the user saves while a request is open is not overwritten ($modeId, $text)", async (turn) => {
  const { client, folder, runTurn } = await setUp();
  const notes = join(folder, "notes.txt");
  writeFileSync(notes, "Milk");
  const { id } = await runTurn("say: One", { modeId: turn.modeId });
  await client.sendAgentMessage(id, turn.text);
  expect(await client.waitForFinish(id, 15_000)).toMatchObject({ status: "permission" });
  writeFileSync(notes, "Milk, eggs");
  const request = (await client.fetchAgent(id))!.pendingPermissions[0]!;
  await client.respondToPermission(id, request.id, { behavior: "allow" });
  expect(await client.waitForFinish(id, 15_000)).toMatchObject({ error: expect.stringContaining("has changed") });
  expect(readFileSync(notes, "utf8")).toBe("Milk, eggs");
});

test("a path on the network is not even looked up outside the project's folder", async () => {
  const { runTurn, root, folder } = await setUp();
  writeFileSync(join(folder, "notes"), "Milk");
  symlinkSync(folder, join(root, "link"));
  // On Windows, a path that starts with two slashes refers to another computer. Only a lookup can follow the link.
  expect(await runTurn(`read \`/${folder}/notes\``)).toMatchObject({ lastMessage: expect.stringContaining("Milk") });
  expect(await runTurn(`read \`/${root}/link/notes\``)).toMatchObject({
    error: expect.stringContaining("it is outside"),
  });
});

test.skipIf(process.platform === "win32")(
  "reading a picture or a named pipe fails, instead of showing its bytes or blocking the chat",
  async () => {
    const { runTurn, folder } = await setUp();
    execFileSync("mkfifo", [join(folder, "pipe")]);
    expect(await runTurn("read `pipe`")).toMatchObject({ error: "Read pipe failed: it is not a regular file" });
    writeFileSync(join(folder, "logo.png"), "\x89PNG\0", "latin1");
    expect(await runTurn("read `logo.png`")).toMatchObject({ error: "Read logo.png failed: it is no text file" });
  },
);

test("only the pictures of a chat's own folder can be read, also through a link", async () => {
  const { root, folder, client, runTurn } = await setUp();
  const { id } = await runTurn("say: Hello");
  writeFileSync(join(folder, "a.svg"), "<svg/>");
  for (const path of [join(root, "private.svg"), join(folder, "key.txt")]) writeFileSync(path, "secret");
  symlinkSync("../private.svg", join(folder, "private.svg"));
  symlinkSync("key.txt", join(folder, "key.svg"));
  expect(await client.fetchPicture(id, "a.svg")).toEqual({ dataUrl: "data:image/svg+xml;base64,PHN2Zy8+" });
  for (const path of ["../private.svg", "private.svg", "key.svg", "key.txt"])
    await expect(client.fetchPicture(id, path)).rejects.toThrow(/outside the project's folder|not a picture/);
});

test("a rejected plan does nothing, even unattended; a question gets its answer; the chat keeps both", async () => {
  const { client, runTurn, folder } = await setUp();
  const steps = async (id: string) =>
    (await client.fetchAgentTimeline(id)).entries.flatMap(({ item }) => (item.type === "tool_call" ? item : []));
  const rejected = await runTurn("plan: run `touch x`; list `.`", { modeId: "bypass" }, { behavior: "deny" });
  expect(rejected.asked).toEqual(["plan"]);
  expect(existsSync(join(folder, "x"))).toBe(false);
  expect(await steps(rejected.id)).toMatchObject([
    { status: "canceled", detail: { output: "1. run `touch x`\n2. list `.`" } },
  ]);
  const answered = await runTurn(
    'ask me "Tea?" (yes, no)',
    {},
    { behavior: "allow", updatedInput: { answers: { Question: "yes" } } },
  );
  expect(answered.lastMessage).toBe("You answered: yes");
  expect(await steps(answered.id)).toMatchObject([{ status: "completed", detail: { query: "Tea?", output: "yes" } }]);
});

test("“Always allow” covers that command only, and is on disk with the chat", async () => {
  const { runTurn, root } = await setUp();
  const always: PermissionResponse = { behavior: "allow", updatedPermissions: [{}] };
  const { id, asked } = await runTurn("run `true`\nrun `true`\nrun `true; ls`", {}, always);
  expect(asked).toEqual(["shell", "shell"]);
  const restarted = new Daemon(join(root, "home"));
  expect(restarted.overview().workspaces[0]?.allowed).toHaveLength(2);
  expect(restarted.chat(id).timeline.lastReply()).toContain("The command finished.");
});

test("“Always allow” for a file change covers that kind of change of that path only", async () => {
  const { runTurn } = await setUp();
  const always: PermissionResponse = { behavior: "allow", updatedPermissions: [{}] };
  const turn = "write `a`: 1\nwrite `b`: 1\ndelete `a`\nwrite `a`: 2\ndelete `a`\ndelete `b`";
  expect((await runTurn(turn, {}, always)).asked).toEqual(["write", "write", "delete", "delete"]);
});

test.each([
  "read `../secret`",
  "read `out/secret`",
  "write `out/new`: x",
  "write `dangling`: x",
  "delete `out/secret`",
  "delete `.`",
  "list `/`",
])("%s does not leave the folder", async (prompt) => {
  const { runTurn, root, folder } = await setUp();
  writeFileSync(join(root, "secret"), "kept");
  symlinkSync(root, join(folder, "out"));
  symlinkSync(join(root, "new"), join(folder, "dangling"));
  expect((await runTurn(prompt, { modeId: "bypass" })).status).toBe("error");
  expect([readFileSync(join(root, "secret"), "utf8"), existsSync(join(root, "new")), existsSync(folder)]).toEqual([
    "kept",
    false,
    true,
  ]);
});

test("subscribers see a turn fail or get canceled, and a busy chat takes no message", async () => {
  const { client, folder } = await setUp();
  const { id } = await client.createAgent({ provider: "local-plain", cwd: folder });
  await expect(client.setAgentMode(id, "bypass")).rejects.toThrow("no mode");
  const messages: TimelineMessage[] = [];
  await client.subscribeAgentTimeline(id, (message) => messages.push(message));
  await client.sendAgentMessage(id, "run `ls`");
  await expect(client.sendAgentMessage(id, "say: hi")).rejects.toThrow("still working");
  expect(await client.waitForFinish(id, 15_000)).toMatchObject({ status: "permission" });
  await client.cancelAgent(id);
  await client.sendAgentMessage(id, 'fail with "Out of tea"');
  expect(await client.waitForFinish(id, 15_000)).toMatchObject({ status: "error", error: "Out of tea" });
  const events = messages.map(({ type }) => type).filter((type) => type !== "timeline");
  expect(events).toEqual(["permission_requested", "permission_resolved", "turn_canceled", "turn_failed"]);
});

test("a command's output comes while it runs, and a stop keeps it", async () => {
  const { client, folder } = await setUp();
  const { id } = await client.createAgent({ provider: "orvane-local", cwd: folder, modeId: "bypass" });
  const rows = async () => addEntries(NO_ROWS, (await client.fetchAgentTimeline(id)).entries).rows;
  const command = async () => (await rows()).find(({ item }) => item.type === "tool_call")?.item;
  await client.sendAgentMessage(id, "run `echo one; sleep 0.5; echo two; sleep 600`");
  await expect.poll(command).toMatchObject({ status: "running", detail: { output: "one\ntwo\n" } });
  await client.cancelAgent(id);
  expect(await command()).toMatchObject({ status: "canceled", detail: { output: "one\ntwo\n" } });
});

test("a stopped command has time to delete its lock file, as Git does", async () => {
  const { client, folder } = await setUp();
  const { id } = await client.createAgent({ provider: "orvane-local", cwd: folder, modeId: "bypass" });
  const hasLock = () => existsSync(join(folder, "lock"));
  await client.sendAgentMessage(id, "run `(trap 'sleep 0.1; rm lock' TERM; touch lock; sleep 600); true`");
  await expect.poll(hasLock).toBe(true);
  await client.cancelAgent(id);
  expect(hasLock()).toBe(false);
});

test.each([
  { command: "seq 40000; exit 1", status: "failed" },
  { command: "seq 40000; sleep 600", status: "canceled" },
])("the end of a long output stays visible when its command has $status", async ({ command, status }) => {
  const { client, folder } = await setUp();
  const { id } = await client.createAgent({
    provider: "orvane-local",
    cwd: folder,
    modeId: "bypass",
    model: "local-fast",
  });
  const step = async () => {
    const { rows } = addEntries(NO_ROWS, (await client.fetchAgentTimeline(id)).entries);
    return rows.flatMap(({ item }) => (item.type === "tool_call" ? item : []))[0];
  };
  await client.sendAgentMessage(id, `run \`${command}\``);
  await expect.poll(async () => (await step())?.detail.output).toContain("…");
  if (status === "canceled") await client.cancelAgent(id);
  const { lastMessage } = await client.waitForFinish(id, 15_000);
  expect(await step()).toMatchObject({ status, detail: { output: expect.stringMatching(/^…\n\d+\n[^…]+\n40000\n$/) } });
  if (status === "failed") expect(lastMessage).toMatch(/exit code 1[\s\S]+\n40000\n/);
});

test("a command that reads keys from its standard error ends, as Vim does when Git starts it", async () => {
  const { runTurn } = await setUp();
  expect((await runTurn("run `cat <&2; echo ended`", { modeId: "bypass" })).lastMessage).toContain("ended");
});

test("the reply says that a server ends with the command that started it in the background", async () => {
  const { runTurn } = await setUp();
  const { lastMessage } = await runTurn("run `sleep 600 &`\nrun `true`", { modeId: "bypass" });
  expect(lastMessage).toMatch(/left running was ended[\s\S]+The command finished\.$/);
});

test("a failed command whose output is one long line shows the end of that line", async () => {
  const { runTurn } = await setUp();
  const { lastMessage } = await runTurn("run `printf %030000d 7; echo; exit 1`", { modeId: "bypass" });
  expect(lastMessage).toMatch(/exit code 1[\s\S]+0007\n/);
});

test.each([
  { updates: 3, shown: "3\r\nSaved" },
  { updates: 40_000, shown: "…\nSaved" },
])("the reply shows what a command printed after $updates updates of a progress bar", async ({ updates, shown }) => {
  const { runTurn } = await setUp();
  const { lastMessage } = await runTurn(`run \`printf '%s\\r' $(seq ${updates}); echo; echo Saved\``, {
    modeId: "bypass",
  });
  expect(lastMessage).toBe(`The command finished.\n\n\`\`\`\n${shown}\n\`\`\``);
});

test("a message with files can wait for the running turn, and is sent by the next daemon at the latest", async () => {
  const { client, folder, root } = await setUp();
  writeFileSync(join(folder, "photo-1.jpg"), "x".repeat(3000));
  const { id } = await client.createAgent({ provider: "local-plain", cwd: folder, initialPrompt: "run `ls`" });
  const queueMessage = (text: string, files?: string[]) => client.sendAgentMessage(id, text, { mayWait: true, files });
  expect(await queueMessage("See the attached photo.", ["photo-1.jpg"])).toEqual({ isWaiting: true });
  await client.cancelAgent(id);
  const reply = async () => (await client.waitForFinish(id, 15_000)).lastMessage;
  await expect.poll(reply).toBe("You sent me:\n\n- `photo-1.jpg` (3 KB)");

  await client.sendAgentMessage(id, "run `ls`");
  await queueMessage("say: Later");
  const restarted = new Daemon(join(root, "home"));
  await restarted.chat(id).waitForFinish(15_000);
  expect(restarted.chat(id).timeline.lastReply()).toBe("Later");
  expect(restarted.chat(id).record.queue).toEqual([]);
});

test("invalid records in the stored state and in a chat do not hide the others, and the state is kept", async () => {
  const { folder, root, runTurn } = await setUp();
  const { id } = await runTurn("say: Hi");
  const home = join(root, "home");
  const state = JSON.parse(readFileSync(join(home, "state.json"), "utf8"));
  const [chat] = state.agents;
  state.agents.push({ ...chat, id: "later", status: "paused" }, { ...chat, id: "homeless", workspaceId: "gone" });
  writeFileSync(join(home, "state.json"), JSON.stringify(state));

  appendFileSync(join(home, "chats", `${id}.jsonl`), "\nnull\n{}");

  const restarted = new Daemon(home);
  expect(restarted.timeline(id).lastReply()).toBe("Hi");
  const { workspaces, agents } = restarted.overview();
  expect([workspaces.map((workspace) => workspace.folder), agents.map((agent) => agent.id)]).toEqual([[folder], [id]]);
  const [copy] = readdirSync(home).filter((name) => name.includes("damaged"));
  expect(readFileSync(join(home, copy!), "utf8")).toContain("paused");
});

test("on a full disk a turn ends with the reason, and the chat works again once there is room", async () => {
  const { client, folder, root } = await setUp();
  const { id } = await client.createAgent({ provider: "orvane-local", cwd: folder, initialPrompt: "run `ls`" });
  await client.waitForFinish(id, 15_000);
  const timeline = join(root, "home/chats", `${id}.jsonl`);
  const draft = join(root, "home/state.json.new");
  renameSync(timeline, `${timeline}.aside`);
  symlinkSync("/dev/full", timeline);
  mkdirSync(draft);
  await expect(client.sendAgentMessage(id, "say: Later", { mayWait: true })).rejects.toThrow("Make room");
  const [request] = (await client.fetchAgent(id))!.pendingPermissions;
  await client.respondToPermission(id, request!.id, { behavior: "allow" });
  expect(await client.waitForFinish(id, 15_000)).toMatchObject({
    status: "error",
    error: expect.stringContaining("space"),
  });
  await expect(client.sendAgentMessage(id, "say: Lost", { id: "lost" })).rejects.toThrow("space");

  rmSync(draft, { recursive: true });
  renameSync(`${timeline}.aside`, timeline);
  await client.sendAgentMessage(id, "say: Back", { id: "lost" });
  expect(await client.waitForFinish(id, 15_000)).toMatchObject({ status: "idle", lastMessage: "Back" });
});

test("a new chat that could not be stored starts with its message when it is sent again", async () => {
  const { client, folder, root } = await setUp();
  const id = crypto.randomUUID();
  const timeline = join(root, "home/chats", `${id}.jsonl`);
  const createChat = () => client.createAgent({ id, provider: "orvane-local", cwd: folder, initialPrompt: "say: Hi" });
  mkdirSync(timeline);
  await expect(createChat()).rejects.toThrow("EISDIR");
  rmSync(timeline, { recursive: true });
  await createChat();
  expect(await client.waitForFinish(id, 15_000)).toMatchObject({ status: "idle", lastMessage: "Hi" });
});

test("commands do not see the app's settings, which hold secrets", async () => {
  vi.stubEnv("ORVANE_MOBBIN_API_SECRET", "key");
  onTestFinished(() => void vi.unstubAllEnvs());
  const { runTurn } = await setUp();
  expect((await runTurn('run `echo "[$ORVANE_MOBBIN_API_SECRET]"`')).lastMessage).toContain("[]");
});

test("a chat calls its tool server under the server's name", async () => {
  const { runTurn, client } = await setUp();
  const server = createServer(({ headers }, response) =>
    response.end(JSON.stringify({ result: { content: [{ text: headers.authorization }] } })),
  );
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  const design = {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    headers: { authorization: "Bearer key" },
  };
  const { id, lastMessage } = await runTurn("call `canvas_list`", { mcpServers: { "orvane-design": design } });
  expect(lastMessage).toContain("Bearer key");
  expect((await client.fetchAgentTimeline(id)).entries[1]?.item).toMatchObject({
    name: "mcp__orvane-design__canvas_list",
  });
});

test("a tool's arguments can't make its permission request look like a plan or a question", async () => {
  const { client, folder } = await setUp();
  const args = { plan: "List the files", questions: [{ header: "", question: "Go on?", options: [] }], force: true };
  const { id } = await client.createAgent({
    ...{ provider: "orvane-local", cwd: folder, mcpServers: { tools: { url: "http://127.0.0.1:1" } } },
    initialPrompt: `call \`deploy\` with ${JSON.stringify(args)}`,
  });
  expect(await client.waitForFinish(id, 15_000)).toMatchObject({ status: "permission" });
  const [request] = (await client.fetchAgent(id))!.pendingPermissions;
  expect(request).toMatchObject({ kind: "tool", detail: { input: args } });
  expect(request?.input).toEqual({});
});
