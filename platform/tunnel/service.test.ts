import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { listenOnLoopback } from "@shared/start/listen";
import type { MessageToWorker } from "@shared/this-pc/tunnel-protocol";
import { Hono } from "hono";
import { HTTPException } from "hono/http-exception";
import { afterAll, afterEach, beforeEach, expect, test, vi } from "vitest";
import { WebSocket } from "ws";
import type { SignedIn } from "../accounts/signed-in";
import type { User } from "../accounts/users";
import type { CallControl } from "../connectors/bot-connectors";
import { openCollection } from "../records/collection";
import { serveHosts } from "../server/hosts";
import { openTunnelService } from "./service";

type Call = Extract<MessageToWorker, { type: "call" }>;
type Outcome = { readonly result: unknown } | { readonly code: string; readonly message: string };

const folder = mkdtempSync(join(tmpdir(), "tunnel-"));
const setAt = new Date().toISOString();
let execution: object;
let tunnelIds: string[];
let isSharedInRoom = false;
const service = openTunnelService(
  { records: (name, schema) => openCollection(folder, name, schema) },
  { tunnelIdsOf: () => tunnelIds, metadataOf: () => ({ execution }), isSharedInRoom: () => isSharedInRoom },
);
const site = new Hono<SignedIn>().use((context, next) => {
  context.set("user", { userId: context.req.header("authorization") ?? "" } as User);
  return next();
});
if (service.api) site.route("/v1", service.api);
site.onError((error, context) =>
  context.json({ message: error.message }, error instanceof HTTPException ? error.status : 500),
);
const server = await listenOnLoopback(0, (listener) =>
  serveHosts(listener, () => ({ page: () => new Response(), platform: site.fetch, services: [service] })),
);
const workers: WebSocket[] = [];

beforeEach(() => {
  tunnelIds = [];
});
afterEach(() => {
  for (const worker of workers.splice(0)) worker.terminate();
});
afterAll(() => {
  service.stop?.();
  server.close();
  rmSync(folder, { recursive: true });
});

async function request(method: string, path: string, json?: object, userId = "ada") {
  const headers = { authorization: userId, "content-type": "application/json" };
  const body = json && JSON.stringify(json);
  const response = await fetch(`http://127.0.0.1:${server.port}/v1/tunnel/${path}`, {
    method,
    headers,
    ...(body && { body }),
  });
  return { status: response.status, body: await response.json() };
}

async function connect(tunnelId: string, token: string, instance: string = randomUUID()) {
  const socket = new WebSocket(`ws://127.0.0.1:${server.port}/v1/tunnel`);
  workers.push(socket);
  const messages: MessageToWorker[] = [];
  let answer: (call: Call) => Outcome | undefined = ({ method }) => ({ result: { method } });
  socket.on("message", (data) => {
    const message: MessageToWorker = JSON.parse(String(data));
    messages.push(message);
    const outcome = message.type === "call" ? answer(message) : undefined;
    if (outcome && message.type === "call") {
      socket.send(JSON.stringify({ type: "code" in outcome ? "error" : "result", id: message.id, ...outcome }));
    }
  });
  await once(socket, "open");
  socket.send(JSON.stringify({ type: "hello", tunnelId, token, platform: "linux", instance }));
  return {
    socket,
    messages,
    respond: (respond: typeof answer) => {
      answer = respond;
    },
    calls: () => messages.filter((message) => message.type === "call"),
    requests: () => messages.flatMap((message) => (message.type === "permission-request" ? message.request : [])),
  };
}

function waitForWelcome({ messages }: Awaited<ReturnType<typeof connect>>): Promise<void> {
  return vi.waitFor(() => expect(messages).toContainEqual({ type: "welcome", deviceName: "Desk" }));
}

/** Pairs a computer that shares `/srv/app` with a thread. */
async function pairComputer(userId = "ada") {
  const wanted = { name: "Desk", capabilities: ["filesystem", "shell"] };
  const { body } = await request("POST", "connections", wanted, userId);
  const { tunnelId, setupToken } = body;
  await request(
    "POST",
    `permissions/${tunnelId}`,
    { capability: "filesystem", scope: { paths: ["/srv/app"] } },
    userId,
  );
  await request("POST", `permissions/${tunnelId}`, { capability: "shell", scope: { workingDir: "/srv/app" } }, userId);
  tunnelIds = [tunnelId];
  execution = { target: "computer", tunnelId, computerName: "Desk", setAt, source: "zoravar" };
  const worker = await connect(tunnelId, setupToken);
  await waitForWelcome(worker);
  return { tunnelId: String(tunnelId), token: String(setupToken), worker };
}

function callConnector(
  computer: string,
  action: string,
  args: object,
  control: Partial<CallControl> = {},
  ownerId = "ada",
) {
  const call = { connector: "my-computer", action, args: { computer, ...args } };
  const { signal = new AbortController().signal, allow = async () => {} } = control;
  return service.connector({ projectId: "p", sessionId: "s", ownerId }, call, { signal, allow });
}

test("a computer is live while its worker is connected, and only its owner sees it", async () => {
  const { tunnelId, token, worker } = await pairComputer();
  expect(tunnelId).toMatch(/^[0-9a-f-]{36}$/);
  expect(readFileSync(join(folder, "tunnels.jsonl"), "utf8")).not.toContain(token);
  const path = `connections/${tunnelId}`;
  expect((await request("GET", path)).body).toMatchObject({ isLive: true, status: "online" });
  for (const [method, other] of [
    ["GET", path],
    ["GET", `permissions/${tunnelId}`],
    ["POST", `rpc/${tunnelId}`],
  ] as const) {
    const body = method === "POST" ? { method: "fs.read", params: { path: "/srv/app/a" } } : undefined;
    expect((await request(method, other, body, "eve")).status).toBe(404);
  }

  const newer = await connect(tunnelId, token);
  expect((await once(worker.socket, "close"))[0]).toBe(4409);
  const stranger = await connect(tunnelId, "guess");
  expect((await once(stranger.socket, "close"))[0]).toBe(4401);
  expect((await request("GET", path)).body.isLive).toBe(true);
  newer.socket.close();
  await vi.waitFor(async () => expect((await request("GET", path)).body.isLive).toBe(false));

  const unused = (await request("POST", "connections", { name: "Laptop", capabilities: [] })).body.tunnelId;
  const params = { path: "/srv/app/a" };
  expect((await request("POST", `rpc/${unused}`, { method: "fs.read", params })).status).toBe(502);
});

test.each([
  { path: "/srv/app/notes.txt", status: 200 },
  { path: "/srv/app2/notes.txt", status: 403 },
  { path: "/srv/app/../secret", status: 403 },
  { path: "srv/app/notes.txt", status: 403 },
  {
    path: "/srv/app/notes.txt",
    outcome: { code: "NOT_FOUND", message: "There is no such file" },
    status: 500,
    message: "not found",
  },
  { path: "/srv/app/link", outcome: { code: "NOT_SHARED", message: "Outside" }, status: 403 },
  { path: "/srv/app/notes.txt", method: "shell.exec", status: 400 },
])(
  "the user's own apps reach shared files only: $path → $status",
  async ({ path, method = "fs.read", outcome, status, message }) => {
    const { tunnelId, worker } = await pairComputer();
    worker.respond(() => outcome ?? { result: { content: "hi" } });
    const response = await request("POST", `rpc/${tunnelId}`, {
      method,
      params: { path, command: "ls", cwd: "/srv/app" },
    });
    expect(response.status).toBe(status);
    if (message) expect(response.body.message).toBe(message);
    if (status === 200) expect(response.body.result.content).toBe("hi");
  },
);

test("web pages can't connect, and a large message of a stranger ends the connection unread", async () => {
  const ofPage = new WebSocket(`ws://127.0.0.1:${server.port}/v1/tunnel`, { origin: "https://example.com" });
  expect(String(await once(ofPage, "error"))).toContain("403");
  const socket = new WebSocket(`ws://127.0.0.1:${server.port}/v1/tunnel`);
  await once(socket, "open");
  const start = performance.now();
  socket.send(" ".repeat(20_000));
  await once(socket, "close");
  // The message must close the connection, not the ten-second limit for connections that send nothing.
  expect(performance.now() - start).toBeLessThan(5000);
});

test("a bot's call needs its thread, its connector and its user's computer", async () => {
  const { tunnelId, worker } = await pairComputer();
  const readRemoteFile = (ownerId?: string) => callConnector(tunnelId, "fs.read", { path: "/srv/app/a" }, {}, ownerId);
  expect(await readRemoteFile()).toEqual({ method: "fs.read" });
  expect(worker.calls()).toMatchObject([{ thread: "s", args: { path: "/srv/app/a", encoding: "utf-8" } }]);
  await expect(readRemoteFile("bob")).rejects.toThrow("can't use that computer");
  const browse = (args: object) => callConnector(tunnelId, "zoravar.cua.call", { tool: "browser_open", args });
  await expect(browse({ thread: "other" })).rejects.toThrow('Pass "thread": "s"');
  await browse({ thread: "s", actionId: "once" });
  expect(worker.calls().at(-1)).toMatchObject({ actionId: "once", args: { tool: "browser_open" } });
  await expect(callConnector(tunnelId, "zoravar.cua.call", { tool: "click", args: { thread: "s" } })).rejects.toThrow(
    "doesn't offer",
  );

  await expect(callConnector(tunnelId, "fs.read", { path: "notes.txt" })).rejects.toThrow("not an absolute path");

  // The worker needs to know how long the call waited for permission: it rejects the write if the user has saved the
  // file since the request.
  const allowLater = () => new Promise<void>((allow) => setTimeout(allow, 50));
  await callConnector(tunnelId, "fs.write", { path: "/srv/app/a", content: "" }, { allow: allowLater });
  expect(worker.calls().at(-1)?.waitedMs).toBeGreaterThan(40);

  // The thread may be shared with other people or moved to another computer while the user decides.
  const shareThread = async () => {
    isSharedInRoom = true;
  };
  await expect(callConnector(tunnelId, "fs.read", { path: "/srv/app/a" }, { allow: shareThread })).rejects.toThrow(
    "with other people",
  );
  isSharedInRoom = false;
  const moveThreadToCloud = async () => {
    execution = { target: "cloud", setAt, source: "web" };
  };
  await expect(
    callConnector(tunnelId, "fs.read", { path: "/srv/app/a" }, { allow: moveThreadToCloud }),
  ).rejects.toThrow("doesn't work on Desk");
  tunnelIds = [];
  await expect(readRemoteFile()).rejects.toThrow("can't use that computer");
  expect(worker.calls()).toHaveLength(3);
});

test("a call outside the shared folders waits for the user, also when their page reloads", async () => {
  const { tunnelId, worker } = await pairComputer();
  const denied = callConnector(tunnelId, "fs.read", { path: "/other/a" });
  denied.catch(() => {});
  const allowed = callConnector(tunnelId, "shell.exec", { command: "ls", args: ["my files"], cwd: "/work" });
  await vi.waitFor(() => expect(worker.requests()).toHaveLength(2));
  const [files, command] = worker.requests();
  expect(files).toMatchObject({ sessionId: "s", capability: "filesystem", requestedScope: { paths: ["/other"] } });
  expect(command).toMatchObject({ requestedScope: { workingDir: "/work", commands: ['ls "my files"'] } });
  worker.socket.send(JSON.stringify({ type: "announce" }));
  await vi.waitFor(() => expect(worker.requests().slice(2)).toEqual([files, command]));

  const sendDecision = (id: string | undefined, decision: string, userId?: string) =>
    request("POST", `permission-requests/${id}/${decision}`, { scope: command?.requestedScope }, userId);
  expect((await sendDecision(files?.requestId, "approve", "eve")).status).toBe(404);
  await sendDecision(files?.requestId, "deny");
  await expect(denied).rejects.toThrow("You did not allow this");
  expect(worker.calls()).toEqual([]);
  await sendDecision(command?.requestId, "approve");
  await allowed;
  expect((await sendDecision(command?.requestId, "approve")).status).toBe(404);
  expect((await request("GET", `permissions/${tunnelId}`)).body.at(-1)).toEqual({
    capability: "shell",
    scope: { workingDir: "/work" },
    status: "active",
  });
});

test("the user is also asked for a folder that only the worker refuses, and Stop ends the wait", async () => {
  const { tunnelId, worker } = await pairComputer();
  let isShared = false;
  worker.respond(() => (isShared ? { result: "here" } : { code: "NOT_SHARED", message: "Another thread's folder" }));
  const stop = new AbortController();
  const stopped = callConnector(tunnelId, "fs.list", { path: "/srv/app" }, { signal: stop.signal });
  await vi.waitFor(() => expect(worker.requests()).toHaveLength(1));
  stop.abort(new Error("Stopped"));
  await expect(stopped).rejects.toThrow("Stopped");

  const asked = callConnector(tunnelId, "fs.list", { path: "/srv/app" });
  await vi.waitFor(() => expect(worker.requests()).toHaveLength(2));
  const [{ requestId, requestedScope } = { requestId: "", requestedScope: {} }] = worker.requests();
  expect((await request("POST", `permission-requests/${requestId}/approve`, { scope: requestedScope })).status).toBe(
    200,
  );
  const refusals = worker.calls().length;
  await vi.waitFor(() => expect(worker.calls().length).toBeGreaterThan(refusals));
  isShared = true; // The worker learns of the permission later than the platform.
  expect(await asked).toBe("here");
});

test("a stopped turn cancels its call; the others survive a lost connection, but not a new worker", async () => {
  const { tunnelId, token } = await pairComputer();
  const worker = await connect(tunnelId, token, "one");
  await waitForWelcome(worker);
  worker.respond(() => undefined);
  const stop = new AbortController();
  const readRemoteFile = (path: string, signal?: AbortSignal) =>
    callConnector(tunnelId, "fs.read", { path }, signal && { signal });
  const stopped = readRemoteFile("/srv/app/a", stop.signal);
  const slow = readRemoteFile("/srv/app/b");
  await vi.waitFor(() => expect(worker.calls()).toHaveLength(2));
  stop.abort();
  await expect(stopped).rejects.toThrow("Stopped");
  await vi.waitFor(() => expect(worker.messages).toContainEqual({ type: "cancel", id: worker.calls()[0]?.id }));

  worker.socket.terminate();
  await vi.waitFor(async () => expect((await request("GET", `connections/${tunnelId}`)).body.isLive).toBe(false));
  const early = readRemoteFile("/srv/app/c");
  const again = await connect(tunnelId, token, "one");
  again.respond(({ args }) => ({ result: args }));
  again.socket.send(JSON.stringify({ type: "result", id: worker.calls()[1]?.id, result: "done" }));
  expect(await slow).toBe("done");
  expect(await early).toMatchObject({ path: "/srv/app/c" });

  again.respond(() => undefined);
  const lost = readRemoteFile("/srv/app/d");
  lost.catch(() => {});
  await vi.waitFor(() => expect(again.calls()).toHaveLength(2));
  await connect(tunnelId, token, "two");
  await expect(lost).rejects.toThrow("may have run");
});
