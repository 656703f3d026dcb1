import { randomBytes } from "node:crypto";
import { once } from "node:events";
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { buildIdeCommand, type IdeCommandRequest } from "@shared/code-remote/commands";
import {
  ideAgentDetailSchema,
  ideChunkSchema,
  ideCommandResultSchema,
  ideMediaHeaderSchema,
  ideRemoteStateSchema,
} from "@shared/code-remote/records";
import {
  agentFile,
  commandFile,
  joinPath,
  mediaChunkFile,
  mediaFile,
  type RemoteFile,
  resultFile,
  STATE_FILE,
  uploadFile,
} from "@shared/code-remote/remote-folder";
import { deriveIdePairingKeys, openSealedIdeFile, sealIdeMessage } from "@shared/code-remote/sealed-file";
import { timeOrderedId } from "@shared/code-remote/time-ordered-id";
import { expect, onTestFinished, test, vi } from "vitest";
import { type WebSocket, WebSocketServer } from "ws";
import { Daemon } from "../../daemon/daemon";
import { listen } from "../../daemon/server";
import { PhoneSession } from "./phone-session";

const daemonPort = vi.hoisted(() => ({ port: 0 }));
vi.mock("../daemon/daemon-manager", () => ({
  connectDaemon: async () => ({ url: `ws://127.0.0.1:${daemonPort.port}/ws`, credential: "secret" }),
}));
vi.spyOn(console, "warn").mockReturnValue();

/** Creates a simulated phone that is connected to a session through a tunnel, with a daemon and one chat. */
async function setUp({ prompt = "say: Hello", isShared = true } = {}) {
  const home = realpathSync(mkdtempSync(join(tmpdir(), "phone-session-")));
  const folder = join(home, "garden");
  const root = join(home, "files");
  mkdirSync(folder);
  const daemon = new Daemon(join(home, "code"));
  const { port, close } = await listen(daemon, "secret");
  daemonPort.port = port;
  const chat = daemon.createAgent({
    provider: "orvane-local",
    model: "local-fast",
    cwd: folder,
    initialPrompt: prompt,
  });
  const agentId = chat.record.id;

  const tunnels = new WebSocketServer({ host: "127.0.0.1", port: 0 });
  await once(tunnels, "listening");
  const psk = randomBytes(32).toString("base64url");
  const keys = await deriveIdePairingKeys(psk);
  let worker: WebSocket | undefined;
  tunnels.on("connection", (socket) => {
    worker = socket;
    socket.once("message", () => socket.send(JSON.stringify({ type: "welcome", deviceName: "desk" })));
  });
  const startSession = async () => {
    const session = await PhoneSession.start({
      ...{ tunnelId: "t", token: "t", psk, root, ledger: join(home, "commands"), onConnection: () => {} },
      apiUrl: `http://127.0.0.1:${(tunnels.address() as AddressInfo).port}`,
    });
    session.setSharedChats(isShared ? [agentId] : []);
    return session;
  };
  let session = await startSession();
  onTestFinished(async () => {
    await session.stop();
    await daemon.stop();
    close();
    tunnels.close();
    rmSync(home, { recursive: true });
  });

  async function call(method: string, args: object) {
    await vi.waitFor(() => expect(worker?.readyState).toBe(1));
    const id = crypto.randomUUID();
    const socket = worker!;
    return new Promise<{ result?: { content: string }; code?: string }>((resolve) => {
      const handleMessage = (data: unknown) => {
        const message = JSON.parse(String(data));
        if (message.id !== id) return;
        socket.off("message", handleMessage);
        resolve(message);
      };
      socket.on("message", handleMessage);
      socket.send(JSON.stringify({ type: "call", id, method, args, actionId: id }));
    });
  }
  const pathOf = ({ path }: RemoteFile) => joinPath(root, ...path);
  async function writeSealed(file: RemoteFile, record: object) {
    const content = await sealIdeMessage(keys, "p2d", file.logicalName, record);
    expect(await call("fs.write", { path: pathOf(file), content })).toHaveProperty("result");
  }
  async function readSealed(file: RemoteFile): Promise<unknown> {
    const { result } = await call("fs.read", { path: pathOf(file) });
    return result && openSealedIdeFile(keys, "d2p", file.logicalName, result.content);
  }
  async function send(request: IdeCommandRequest, isKept = false) {
    const command = buildIdeCommand(request);
    if (isKept) writeFileSync(join(home, "kept"), await sealIdeMessage(keys, "p2d", `inbox:${command.id}`, command));
    await writeSealed(commandFile(command.id), command);
    const result = await vi.waitUntil(() => readSealed(resultFile(command.id)), { interval: 50 });
    return { ...ideCommandResultSchema.parse(result), id: command.id };
  }
  /** Waits until the chat on the phone contains the text. */
  async function waitForDetail(text: string) {
    const detail = () => readSealed(agentFile(`agents/${agentId}.json`, agentId));
    await expect.poll(async () => JSON.stringify(await detail())).toContain(text);
    return ideAgentDetailSchema.parse(await detail());
  }
  return {
    ...{ home, folder, root, daemon, chat, agentId, call, read: readSealed, write: writeSealed, send, waitForDetail },
    state: async () => ideRemoteStateSchema.parse(await vi.waitUntil(() => readSealed(STATE_FILE))),
    async open(media: { readonly id: string } | undefined) {
      const id = media?.id ?? "";
      const { chunks } = ideMediaHeaderSchema.parse(await readSealed(mediaFile(id)));
      const pieces: Buffer[] = [];
      for (let chunk = 0; chunk < chunks; chunk++) {
        pieces.push(Buffer.from(ideChunkSchema.parse(await readSealed(mediaChunkFile(id, chunk))).data, "base64"));
      }
      return Buffer.concat(pieces);
    },
    restoreModes: () => session.restoreModes(),
    async restart() {
      await session.stop();
      session = await startSession();
    },
  };
}

test("a chat that waits for approval is published, and the phone's answer writes the file", async () => {
  const { agentId, folder, state, send, waitForDetail } = await setUp({ prompt: "write `notes.txt`: Milk" });
  const { agent, rev } = await waitForDetail('"pending":[{');
  expect(agent).toMatchObject({ attentionReason: "permission", project: "garden", mode: { label: "Ask first" } });
  await expect.poll(async () => (await state()).agents).toEqual([agent]);
  const [{ id: requestId } = { id: "" }] = agent.pending;
  expect(await send({ kind: "permission", agentId, requestId, optionId: "forever" })).toMatchObject({ ok: false });
  expect(await send({ kind: "permission", agentId, requestId, optionId: "allow" })).toMatchObject({ ok: true });
  const done = await waitForDetail("I wrote");
  expect(readFileSync(join(folder, "notes.txt"), "utf8")).toBe("Milk\n");
  expect(done.rev).toBeGreaterThan(rev);
  expect(done.items[1]).toEqual({ k: "tool", name: "write", status: "completed", summary: "notes.txt" });
});

test("the phone answers a question, chooses the mode, queues a message with a photo and stops the turn", async () => {
  const { agentId, chat, folder, root, write, send, open, waitForDetail, restoreModes } = await setUp({
    prompt: 'ask me "Tea?" (yes, no)',
  });
  const [request] = (await waitForDetail('"questions"')).agent.pending;
  const photo = randomBytes(130_000);
  const upload = timeOrderedId();
  await write(uploadFile(upload, 0), { data: photo.subarray(0, 122_880).toString("base64") });
  await write(uploadFile(upload, 1), { data: photo.subarray(122_880).toString("base64") });
  const images = [{ upload, chunks: 2, mime: "image/png" as const }];
  expect(await send({ kind: "send", agentId, text: "", images })).toMatchObject({ ok: true, note: expect.any(String) });
  await waitForDetail("Waits for the current turn");
  await send({ kind: "answer", agentId, requestId: request!.id, answers: { Question: "yes" } });
  const { items } = await waitForDetail("photo-1.png` (127 KB)");
  expect(items).toContainEqual({ k: "assistant", text: "You answered: yes" });
  expect(readFileSync(join(folder, "photo-1.png"))).toEqual(photo);
  const [, picture = ""] = /ide-media:(\w+)/.exec(JSON.stringify(items)) ?? [];
  expect(await open({ id: picture })).toEqual(photo);
  expect(readdirSync(join(root, "upload"))).toEqual([]);

  expect(await send({ kind: "mode", agentId, modeId: "bypass" })).toMatchObject({ ok: true });
  expect(chat.record.currentModeId).toBe("bypass");
  await send({ kind: "send", agentId, text: "run `sleep 600`" });
  await waitForDetail('"running"');
  await send({ kind: "cancel", agentId });
  expect((await waitForDetail("Stopped")).agent.status).toBe("idle");

  await restoreModes();
  expect(chat.record.currentModeId).toBe("default");
  chat.setMode("bypass"); // On the computer.
  await restoreModes();
  expect(chat.record.currentModeId).toBe("bypass");
  await send({ kind: "mode", agentId, modeId: "default" });
  await restoreModes();
  expect(chat.record.currentModeId).toBe("default"); // The phone's choice is stricter.
});

test("pictures are published, also those with spaces in their names, but not those inside code", async () => {
  const { agentId, folder, send, open, waitForDetail } = await setUp();
  writeFileSync(join(folder, "sales chart.svg"), "<svg/>");
  const text = "say: `![C](sales%20chart.svg)` ![A](<sales chart.svg>) ![B](sales%20chart.svg)";
  await send({ kind: "send", agentId, text });
  const detail = JSON.stringify(await waitForDetail("![B](ide-media:"));
  expect(detail).toContain("`![C](sales%20chart.svg)`");
  expect(await open({ id: /!\[A\]\(ide-media:(\w+)\)/.exec(detail)?.[1] ?? "" })).toEqual(Buffer.from("<svg/>"));
});

test("opens files of the chat's folder only, self-contained", async () => {
  const { agentId, home, folder, send, open } = await setUp();
  writeFileSync(join(home, "secret.txt"), "secret");
  symlinkSync(home, join(folder, "out"));
  mkdirSync(join(folder, "site"));
  writeFileSync(join(folder, "site/dot.png"), "dot");
  writeFileSync(join(folder, "site/look.css"), "b { background: url(dot.png) }");
  writeFileSync(join(folder, ".env"), "key");
  writeFileSync(join(folder, "data.bin"), Buffer.from([0, 1]));
  writeFileSync(join(folder, "large.txt"), "x".repeat(9_000_000));
  writeFileSync(
    join(folder, "site/page.html"),
    '<link rel="stylesheet" href="look.css"><img src="/site/dot.png"><img src="../../secret.txt"><img src="/out/secret.txt"><img src="/.env"><script src="/.env"></script>',
  );
  const sendOpenCommand = (path: string) => send({ kind: "open", agentId, path });
  for (const path of ["../secret.txt", "out/secret.txt", join(home, "secret.txt")]) {
    expect(await sendOpenCommand(path)).toMatchObject({ ok: false, error: "That file is outside the chat's folder." });
  }
  expect(await sendOpenCommand("missing.txt")).toMatchObject({
    ok: false,
    error: expect.stringContaining("no such file"),
  });
  expect(await sendOpenCommand("site")).toMatchObject({ ok: false });
  expect(await sendOpenCommand("data.bin")).toMatchObject({
    ok: false,
    error: expect.stringContaining("pictures and text"),
  });
  expect(await sendOpenCommand("large.txt")).toMatchObject({ ok: false, error: expect.stringContaining("too large") });
  writeFileSync(join(folder, "excel.csv"), Buffer.from("Müller;1", "latin1"));
  expect((await open((await sendOpenCommand("excel.csv")).media)).toString()).toBe("Müller;1");
  writeFileSync(join(folder, "site/app.html"), '<div id="app"></div><script type="module" src="app.js"></script>');
  expect((await sendOpenCommand("site/app.html")).media).toMatchObject({ mime: "text/plain" }); // blank as a page
  const { media } = await sendOpenCommand(join(folder, "site/page.html"));
  expect(media).toMatchObject({ name: "page.html", mime: "text/html" });
  const html = (await open(media)).toString();
  const dot = `data:image/png;base64,${btoa("dot")}`;
  expect(html).toContain(`<style>b { background: url("${dot}") }</style>`);
  expect(html).toContain(`<img src="${dot}">`);
  expect(html).not.toContain(btoa("secret"));
  // Files with secrets must not be inlined, because the page's scripts could read them and send them elsewhere.
  expect(html).toContain('<img src="/.env"><script src="/.env"></script>');
});

test("opens pages that this computer serves, also after redirects, and no others", async () => {
  const { agentId, send, open } = await setUp();
  // A server of another program, which the page must not be able to read.
  const otherServer = createServer((_, response) => response.setHeader("content-type", "text/css").end("secret{}"));
  await new Promise<void>((resolve) => otherServer.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void otherServer.close());
  const other = `http://127.0.0.1:${(otherServer.address() as AddressInfo).port}/x.css`;
  const server = createServer(({ url }, response) => {
    const location = { "/away": "http://192.0.2.1/", "/moved": "/page", "/to-other": other }[url ?? ""];
    if (location) return response.writeHead(302, { location }).end();
    const type = url === "/page" ? "text/html; charset=utf-8" : "text/css";
    const links = ["a.css", other, "/to-other"].map((href) => `<link rel=stylesheet href="${href}">`).join("");
    response.setHeader("content-type", type).end(url === "/page" ? links : "b{}");
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  const page = (url: string) => send({ kind: "page", agentId, url });
  for (const url of [
    "http://192.0.2.1/",
    `http://127.0.0.1:${port}/away`,
    "file:///etc/hosts",
    "http://localhost.example",
  ]) {
    expect(await page(url)).toMatchObject({ ok: false, error: "Only pages that this computer serves can be opened." });
  }
  const { media } = await page(`http://garden.localhost:${port}/moved`);
  const html = (await open(media)).toString();
  expect(html).toContain("<style>b{}</style>");
  expect(html).not.toContain("secret");
});

test("a command acts once, also if its file is copied back after a restart", async () => {
  const { agentId, home, root, chat, send, restart } = await setUp();
  writeFileSync(join(home, "commands"), timeOrderedId().slice(0, 9)); // Simulates a record that a crash has truncated.
  const { id } = await send({ kind: "send", agentId, text: "say: Once" }, true);
  const countUserMessages = () => chat.timeline.entries().filter(({ item }) => item.type === "user_message").length;
  expect(countUserMessages()).toBe(2);
  const copy = join(root, "inbox", `${id}.json`);
  expect(existsSync(copy)).toBe(false);
  copyFileSync(join(home, "kept"), copy);
  await restart();
  await expect.poll(() => existsSync(copy)).toBe(false);
  // Commands run in order, so a copied command would have run by now.
  await send({ kind: "mode", agentId, modeId: "plan" });
  expect(countUserMessages()).toBe(2);
});

test("a command that arrives while the daemon can't be reached waits for it", async () => {
  vi.useFakeTimers({ toFake: ["setInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const { agentId, root, send, restart } = await setUp();
  const { port } = daemonPort;
  daemonPort.port = 1;
  await restart();
  const sent = send({ kind: "mode", agentId, modeId: "plan" });
  await vi.waitUntil(() => existsSync(join(root, "inbox")) && readdirSync(join(root, "inbox")).length > 0);
  vi.advanceTimersByTime(30_000);
  daemonPort.port = port;
  expect(await sent).toMatchObject({ ok: true });
});

test("a message that was sealed with an old pairing code is refused, so that the phone keeps it", async () => {
  const { agentId, root, call } = await setUp();
  const command = buildIdeCommand({ kind: "send", agentId, text: "say: Hello" });
  const { path, logicalName } = commandFile(command.id);
  const oldKeys = await deriveIdePairingKeys(randomBytes(32).toString("base64url"));
  const content = await sealIdeMessage(oldKeys, "p2d", logicalName, command);
  const response = await call("fs.write", { path: joinPath(root, ...path), content });
  expect(response).toMatchObject({ type: "error", message: expect.stringContaining("new pairing code") });
});

test("nothing but the shared chats and the remote folder can be reached", async () => {
  const { agentId, root, home, call, send, state } = await setUp({ isShared: false });
  expect((await state()).agents).toEqual([]);
  const refused = { ok: false, error: "This chat is not shared with the phone." };
  expect(await send({ kind: "send", agentId, text: "run `ls`" })).toMatchObject(refused);
  const paths = [home, `${root}/../commands`, `${root}/inbox/../../commands`, `${root}/inbox/${timeOrderedId()}.json`];
  for (const path of paths) expect(await call("fs.read", { path })).toMatchObject({ code: "NOT_SHARED" });
  for (const path of [...paths.slice(0, 3), `${root}/state.json`]) {
    expect(await call("fs.write", { path, content: "" })).toMatchObject({ code: "NOT_SHARED" });
  }
  expect(await call("shell.exec", { command: "ls", cwd: root })).toMatchObject({ code: "NOT_SHARED" });
});
