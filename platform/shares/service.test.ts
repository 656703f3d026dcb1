import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer, type IncomingMessage, request } from "node:http";
import { type AddressInfo, connect } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import type { RuntimeMessage } from "@shared/runtime/messages";
import { listenOnLoopback } from "@shared/start/listen";
import { type Context, Hono } from "hono";
import { getCookie } from "hono/cookie";
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { WebSocket, WebSocketServer } from "ws";
import type { ThreadComputer } from "../computer/thread-computer";
import type { Thread } from "../projects/service";
import { type OpenCollection, openCollection } from "../records/collection";
import { serveHosts } from "../server/hosts";
import { openShares } from "./service";

const SHARES = "/v1/projects/p/sessions/s/public-shares";
const THREAD: Thread = {
  ownerId: "ada",
  projectId: "p",
  botName: "<b>Bo",
  title: "Tea",
  computerId: "c",
  conversationId: "s",
};

const REPLY = {
  info: { id: "m", sessionID: "s", role: "assistant", time: { created: 0 } },
  parts: [
    {
      ...{ id: "t", messageID: "m", sessionID: "s", type: "text" },
      text: "It runs at http://localhost:3000/ and is made with https://orvane.example/",
    },
    {
      ...{ id: "c", messageID: "m", sessionID: "s", type: "tool", tool: "bash" },
      state: { status: "completed", input: { command: "login --password hunter2" } },
    },
  ],
} as RuntimeMessage;

/** The bot's site. It echoes the request, redirects to `?to=`, never ends `/stream`, and echoes socket messages. */
const site = createServer(({ method, url = "" }, response) => {
  const location = new URL(url, "http://site").searchParams.get("to");
  if (location) response.writeHead(302, { location }).end();
  else if (url === "/stream") response.write("open");
  else response.end(`${method} ${url}`);
}).listen(0, "127.0.0.1");
new WebSocketServer({ server: site }).on("connection", (socket) => socket.on("message", (data) => socket.send(data)));

let thread: Thread | undefined;
let isAwake = true;
const computer = {
  get awake() {
    return isAwake && { machine: { connect: async () => connect((site.address() as AddressInfo).port, "127.0.0.1") } };
  },
  resetIdleTimeout() {},
  keepAwake: (work: () => unknown) => work(),
} as unknown as ThreadComputer;

const folder = mkdtempSync(join(tmpdir(), "shares-"));
const records: OpenCollection = (name, schema) => openCollection(folder, name, schema);
let hosts = startService();
const server = await listenOnLoopback(0, (listener) => serveHosts(listener, () => hosts));

function startService() {
  const signIns = { userIdOf: async (context: Context) => getCookie(context, "orvane-web") };
  const service = openShares(
    { records },
    signIns,
    { findThread: () => thread },
    { byId: () => computer },
    { history: () => [REPLY] },
  );
  const { openApi = new Hono(), api = new Hono(), pages = new Hono() } = service;
  const app = new Hono().route("/v1", openApi).route("/v1", api).route("/", pages);
  return { page: () => new Response(), platform: app.fetch, services: [service] };
}

beforeEach(() => {
  thread = THREAD;
  isAwake = true;
});
afterAll(() => {
  server.close();
  site.closeAllConnections();
  site.close();
  rmSync(folder, { recursive: true });
});

function call(path: string, init?: RequestInit): Promise<Response> {
  return fetch(`http://127.0.0.1:${server.port}${path}`, { redirect: "manual", ...init });
}

function post(body: object): Promise<Response> {
  return call(SHARES, { method: "POST", headers: { "content-type": "application/json" }, body: JSON.stringify(body) });
}

async function shareSite(fields: object = {}, path = "/") {
  const { share } = await (await post({ preview: { port: 3000, path }, ...fields })).json();
  const address = new URL((await call(share.proxy_path)).headers.get("location") ?? "");
  const headers = { host: address.host };
  return {
    id: String(share.share_id),
    address,
    openSocket: () => new WebSocket(`ws://127.0.0.1:${server.port}/`, { headers }),
    visit: (path: string, method = "GET") =>
      new Promise<IncomingMessage>((resolve) =>
        request({ host: "127.0.0.1", port: server.port, path, method, headers }, resolve).end(),
      ),
  };
}

test("a site is served on its own host, read-only unless interactive, also after a restart", async () => {
  const { id, address, visit, openSocket } = await shareSite({}, "/../docs?page=1");
  expect(address.href).toMatch(/^http:\/\/s-[0-9a-f]{32}\.localhost:\d+\/docs\?page=1$/);
  hosts = startService();
  expect(await text(await visit("/../v1/projects"))).toBe("GET /v1/projects");
  expect((await visit("/", "POST")).statusCode).toBe(405);
  expect(String(await once(openSocket(), "error"))).toContain("405");
  expect(await text(await (await shareSite({ mode: "interactive" })).visit("/", "POST"))).toBe("POST /");
  expect((await call(`/share/${id}`)).status).toBe(404);
  expect((await post({ preview: { port: 8000 } })).status).toBe(400);
  isAwake = false;
  expect((await visit("/")).statusCode).toBe(503);
});

test.each([
  { to: "/next", location: "/next" },
  { to: "https://example.com/", location: "https://example.com/" },
  { to: "http://localhost:3000/next", location: "SITE/next" },
  { to: "http://localhost:4000/", location: undefined },
  { to: "http://p3000-secret.localhost:4870/", location: undefined },
])("a redirect to $to becomes $location", async ({ to, location }) => {
  const { address, visit } = await shareSite();
  expect((await visit(`/?to=${to}`)).headers.location).toBe(location?.replace("SITE", address.origin));
});

test.each(["revoked", "deleted", "expired"])("a %s share answers 410 and closes its connections", async (end) => {
  const expiresAt = Date.now() + 60_000;
  const expires_at = end === "expired" ? new Date(expiresAt).toISOString() : undefined;
  const { id, visit, openSocket } = await shareSite({ mode: "interactive", expires_at });
  const socket = openSocket();
  await once(socket, "open");
  socket.send("ping");
  expect(String(await once(socket, "message"))).toContain("ping");
  const stream = await visit("/stream");
  const closed = Promise.all([once(socket, "close"), text(stream).catch(() => "cut")]);
  if (end === "revoked") await call(`${SHARES}/${id}`, { method: "DELETE" });
  if (end === "deleted") thread = undefined;
  if (end === "expired") vi.useFakeTimers({ now: expiresAt, toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  await closed;
  expect((await visit("/")).statusCode).toBe(410);
});

test("a conversation is readable through its share, or by its signed-in owner", async () => {
  const { share } = await (await post({})).json();
  const page = await (await call(`/share/${share.share_id}`)).text();
  expect(page).toContain("A conversation with &lt;b&gt;Bo");
  expect(page.match(/(?<=<a href=")http[^"]*/g)).toEqual(["https://orvane.example/"]); // not the reader's own localhost
  expect(page).toContain("<code>login --password «redacted 7 chars»</code>");
  await call(`${SHARES}/${share.share_id}`, { method: "DELETE" });
  expect((await call(`/share/${share.share_id}`)).status).toBe(410);

  const statusFor = async (user: string) =>
    (await call("/projects/p/sessions/s", { headers: { cookie: `orvane-web=${user}` } })).status;
  expect(await Promise.all(["", "eve", "ada"].map(statusFor))).toEqual([302, 404, 200]);
});
