import { EventEmitter } from "node:events";
import { existsSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { inspectRoutes } from "hono/dev";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { z } from "zod";
import { openApp, type PlatformApp } from "./app";
import { openCollection } from "./records/collection";

/** Public routes. All others must reject requests without a sign-in. */
const PUBLIC = [
  "GET /",
  "GET /auth",
  "GET /docs",
  "GET /download",
  "GET /legal",
  "GET /phone-app",
  "GET /pictures/samples/:file{[\\w-]+\\.png}",
  "GET /recipes",
  "GET /recipes/:slug",
  "GET /recipes/:slug/recipe.md",
  "GET /recipes/catalog.json",
  "GET /settings/billing",
  "GET /zoravar/updates/:name",
  "POST /auth/sign-in",
  "POST /auth/sign-up",
  "POST /pictures/uploads",
  "POST /sign-in/code",
  "POST /sign-in/password",
  "POST /sign-in/refresh",
  "POST /sign-in/sign-out",
  "POST /sign-in/verify",
  "POST /v1/access/check-email",
  // A stand-in for an external service, which accepts any API key.
  "GET /model-router/credits",
  "GET /model-router/keys",
  "POST /model-router/v1/systemone",
];

/** Routes whose path contains an unguessable secret, which is the only credential. */
const SECRET_ADDRESSES = [
  "GET /connect/:secret",
  "GET /invite/:secret",
  "GET /outbox/:secret{[0-9a-f]{32}}",
  "GET /outbox/:secret{[0-9a-f]{32}}/push",
  "GET /pictures/uploads/:name",
  "GET /share/:shareId",
  "GET /v1/sites/:token{[0-9a-f]+}/*",
  "POST /connect/:secret",
  "POST /invite/:secret",
  "POST /v1/webhooks/:key",
];

/** Routes that look up the id in the path only among the caller's own records. */
const AMONG_OWN = [
  "DELETE /v1/me/skill-library/:name",
  "DELETE /v1/push/devices/:token",
  "GET /v1/usage/session-costs/:sessionId",
  "POST /settings/api-keys/:tokenId/revoke",
  "POST /v1/me/room-runs/:threadId/interrupt",
  "POST /v1/me/room-runs/:threadId/messages",
  "POST /v1/me/skill-library/:name",
  "PUT /v1/me/client-state/:key{[a-z][a-z0-9-]*}",
];

/** The routes outside its project that a project-scoped token may call. */
const OPEN_TO_PROJECT_TOKENS = ["GET /v1/accounts", "GET /v1/accounts/me", "GET /v1/projects", "POST /v1/p/auth"];

const ORIGIN = "http://127.0.0.1:4870";
const folder = mkdtempSync(join(tmpdir(), "orvane-app-"));
let platform: PlatformApp;
/** Every route that the platform serves, as "METHOD /path". */
let routes: string[];
let owner: string;
let stranger: string;
let otherProjectToken: string;
/** The web site's cookies by the API token of the same user. */
const webCookies = new Map<string, string>();
const webProofs = new Map<string, string>();
/** The values of the path parameters. They belong to the owner's records, which are all named "planted". */
let ids: Readonly<Record<string, string>>;

beforeAll(async () => {
  platform = await openApp({ folder, address: ORIGIN, pageAddress: "http://localhost:4870", hasFaults: false });
  const served = inspectRoutes(platform.app).filter(({ method, isMiddleware }) => method !== "ALL" || !isMiddleware);
  routes = [...new Set(served.map(({ method, path }) => `${method} ${path}`))].sort();
  owner = await signUp("owner@orvane.local");
  stranger = await signUp("stranger@orvane.local");

  const create = async (path: string, body: object) => (await send(owner, "POST", `/v1${path}`, body)).json();
  const { project_id: projectId } = await create("/projects/provision", { name: "planted bot" });
  const { project_id: otherId } = await create("/projects/provision", { name: "Other" });
  const { session_id: sessionId } = await create(`/projects/${projectId}/sessions`, { name: "planted thread" });
  const started = await create(`/projects/${projectId}/sessions/${sessionId}/start?wait_ms=30000`, {});
  const [account] = await (await send(owner, "GET", "/v1/accounts")).json();
  const invitation = await create(`/accounts/${account.account_id}/members`, { email: "planted@orvane.local" });
  const { token_id: tokenId } = await create("/accounts/tokens", { name: "planted token" });
  const { tunnelId } = await create("/tunnel/connections", { name: "planted computer", capabilities: ["filesystem"] });
  const { user_id: userId } = await (await send(owner, "GET", "/v1/accounts/me")).json();
  await create("/me/skill-library/notes", { body: "planted skill", base_version: 0 });
  await send(owner, "PUT", "/v1/me/client-state/notes", { value: "planted document", base_version: 0 });
  otherProjectToken = (await create("/accounts/tokens", { name: "Other", project_id: otherId })).token;
  ids = {
    ...{ projectId, sessionId, tokenId, tunnelId, userId },
    computerId: started.sandbox.external_id,
    accountId: account.account_id,
    inviteId: invitation.invite_id,
    port: "3000",
    name: "notes",
    key: "notes",
  };
  for (const [name, id] of Object.entries(ids)) expect(id, name).toBeTruthy();
});

afterAll(async () => {
  await platform?.stop();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

/** Signs up on the web site and signs in to the API. Returns the API token. */
async function signUp(email: string): Promise<string> {
  const password = "a long password";
  await submit("/auth/sign-up", { email });
  const response = await submit("/auth/sign-up", { email, password, code: await mailedCode() });
  const { access_token: token } = await (await send("", "POST", "/sign-in/password", { email, password })).json();
  webCookies.set(token, cookieOf(response));
  webProofs.set(token, /orvane-web-proof", "([\w-]+)"/.exec(await response.text())?.[1] ?? "");
  return token;
}

function submit(path: string, form: Record<string, string>): Promise<Response> {
  const body = new URLSearchParams(form);
  return Promise.resolve(platform.app.request(ORIGIN + path, { method: "POST", body, headers: { origin: ORIGIN } }));
}

function cookieOf(response: Response): string {
  return /orvane-web=([^;]+)/.exec(response.headers.get("set-cookie") ?? "")?.[1] ?? "";
}

async function mailedCode(): Promise<string> {
  const outbox = await platform.app.request(ORIGIN + platform.outboxPath, { headers: { accept: "application/json" } });
  return (await outbox.json())[0].code;
}

/** Sends a request with the credentials of both the API and the web site. */
async function send(token: string, method: string, path: string, body: object = {}): Promise<Response> {
  const proof = webProofs.get(token);
  const isForm = proof !== undefined && !path.startsWith("/v1/");
  const init = {
    method,
    headers: {
      ...(token && { authorization: `Bearer ${token}`, cookie: `orvane-web=${webCookies.get(token) ?? token}` }),
      apikey: platform.signInKey,
      ...(!isForm && { "content-type": "application/json" }),
      origin: ORIGIN,
    },
    ...(method !== "GET" && {
      body: isForm ? new URLSearchParams({ "orvane-web-proof": proof }) : JSON.stringify(body),
    }),
  };
  return platform.app.request(ORIGIN + path, init, { outgoing: new EventEmitter() });
}

test("only the public routes and the secret addresses answer without a sign-in", async () => {
  const open = await filterRoutes(routes, async (route) => !asksToSignIn(await request("", route)));
  expect(open.sort()).toEqual([...PUBLIC, ...SECRET_ADDRESSES].sort());
  for (const route of SECRET_ADDRESSES) expect([404, 410], route).toContain((await request("", route)).status);
});

test.each([
  {
    caller: "another account",
    token: () => stranger,
    // Routes without an id return the caller's own records.
    reachable: (route: string) => !route.includes(":") || AMONG_OWN.includes(route),
  },
  {
    caller: "a token for another project",
    token: () => otherProjectToken,
    reachable: (route: string) => OPEN_TO_PROJECT_TOKENS.includes(route),
  },
])("$caller reaches nothing that belongs to a project or its owner", async ({ token, reachable }) => {
  const closed = routes.filter((route) => !PUBLIC.includes(route) && !SECRET_ADDRESSES.includes(route));
  const answered = await filterRoutes(closed, async (route) => {
    const response = await request(token(), route);
    expect(await response.text(), route).not.toContain("planted");
    return ![403, 404].includes(response.status) && !asksToSignIn(response);
  });
  expect(answered).toEqual(closed.filter(reachable));
  for (const path of ["projects", "accounts/tokens", "me/skill-library/notes", "me/client-state"])
    expect(await (await send(owner, "GET", `/v1/${path}`)).text(), path).toContain("planted");
});

test.each(["/sign-in/verify", "/auth/sign-in", "/v1/projects/provision", "/v1/p/planted/8000/session/s/prompt"])(
  "%s takes no endless request",
  async (path) => {
    const headers = { authorization: `Bearer ${owner}`, "content-length": String(10 ** 9) };
    const response = await platform.app.request(ORIGIN + path, { method: "POST", headers, body: "{}" });
    expect(response.status).toBe(413);
  },
);

test("a large form that needs no sign-in, and JSON with too many levels or keys, are refused before they are parsed", async () => {
  const headers = { authorization: `Bearer ${owner}`, "content-type": "application/json" };
  const deep = `{"text":"\\"]","parts":${"[".repeat(5_000_000)}${"]".repeat(5_000_000)}}`;
  const wide = `{"base_version":0,"value":{${Array.from({ length: 600_000 }, (_, index) => `"${index}":0`)}}}`;
  const post = async (path: string, body: string, method = "POST") =>
    (await platform.app.request(ORIGIN + path, { method, headers, body })).status;
  expect(await post("/auth/sign-in", "a=1&".repeat(100_000))).toBe(413);
  const email = `${"a".repeat(10_000)}@orvane.local`;
  expect((await submit("/auth/sign-up", { email })).status).toBe(400);
  expect((await send("", "POST", "/sign-in/code", { email, createsUser: true })).status).toBe(400);
  for (const body of [deep, wide]) expect(await post("/v1/me/client-state/notes", body, "PUT")).toBe(400);
  expect(await post(`/v1/p/${ids.computerId}/8000/zendrel/pty`, deep)).toBe(400);
});

test("nobody gets an account or a session for an address without its mailed code", async () => {
  const email = "invited@orvane.local";
  const password = "a long password";
  const checkEmail = async () => (await send("", "POST", "/v1/access/check-email", { email })).json();
  expect(cookieOf(await submit("/auth/sign-up", { email, password }))).toBe("");
  expect(cookieOf(await submit("/auth/sign-up", { email, password, code: "no code" }))).toBe("");
  expect((await send("", "POST", "/sign-in/code", { email, createsUser: true })).status).toBe(200);
  expect(await checkEmail()).toEqual({ mode: "signup" });
  expect((await send("", "POST", "/sign-in/verify", { email, code: await mailedCode() })).status).toBe(200);
  expect(await checkEmail()).toEqual({ mode: "signin" });
});

test("the web site's cookie, which every server on this computer can receive, opens nothing in the API", async () => {
  const cookie = webCookies.get(owner) ?? "";
  const settings = await platform.app.request(`${ORIGIN}/settings/profile`, {
    headers: { cookie: `orvane-web=${cookie}` },
  });
  expect(await settings.text()).toContain("owner@orvane.local");
  // These pages must forbid framing: a server on another port could otherwise trick the user into clicking their
  // buttons.
  for (const path of ["/settings/profile", "/auth", platform.outboxPath]) {
    const { headers } = await platform.app.request(ORIGIN + path, { headers: { cookie: `orvane-web=${cookie}` } });
    expect(headers.get("content-security-policy"), path).toBe("frame-ancestors 'none'");
  }
  expect((await send(cookie, "GET", "/v1/accounts/me")).status).toBe(401);
  // The cookie cannot create an API key either: that needs the proof, which only the web site's own pages can read.
  const headers = { cookie: `orvane-web=${cookie}`, origin: ORIGIN };
  const body = new URLSearchParams({ name: "stolen" });
  const made = await platform.app.request(`${ORIGIN}/settings/api-keys`, { method: "POST", headers, body });
  expect(made.headers.get("location")).toBe("/auth");
});

test("a removed member is out at once, with their group chats and with requests that were on their way", async () => {
  const member = await signUp("member@orvane.local");
  const { user_id: userId } = await (await send(member, "GET", "/v1/accounts/me")).json();
  const people = `/v1/accounts/${ids.accountId}/members`;
  const { invite_id: inviteId } = await (
    await send(owner, "POST", people, { email: "member@orvane.local", role: "admin" })
  ).json();
  expect((await send(member, "POST", `/v1/account-invites/${inviteId}/accept`)).status).toBe(200);

  const bots: { project_id: string; name: string }[] = await (await send(member, "GET", "/v1/projects")).json();
  const members = bots.slice(0, 2).map(({ project_id, name }) => ({ bot_id: project_id, name }));
  const { run } = await (
    await send(member, "POST", "/v1/me/room-runs/chat/messages", {
      room: { id: "room", name: "Lab" },
      members,
      message: { id: "message", text: "think for 60 seconds", at: Date.now() },
      responders: members.map(({ bot_id }) => bot_id),
    })
  ).json();
  const computerIds = await Promise.all(
    members.map(async ({ bot_id }) => {
      const session = `/v1/projects/${bot_id}/sessions/${run.seats[bot_id]}`;
      return (await (await send(member, "POST", `${session}/start?wait_ms=30000`)).json()).sandbox.external_id;
    }),
  );
  const readStates = () =>
    Promise.all(computerIds.map(async (id) => (await send(member, "GET", `/v1/p/${id}/8000/zendrel/health`)).status));
  expect(await readStates()).toEqual([200, 200]);

  const early = await send(member, "POST", people, { email: "second@orvane.local", role: "admin" });
  expect(early.status).toBe(201);
  const invitation = new TextEncoder().encode(JSON.stringify({ email: "friend@orvane.local", role: "admin" }));
  const body = new TransformStream<Uint8Array, Uint8Array>();
  const writer = body.writable.getWriter();
  const late = platform.app.request(ORIGIN + people, {
    method: "POST",
    headers: {
      authorization: `Bearer ${member}`,
      "content-type": "application/json",
      "content-length": String(invitation.length),
    },
    body: body.readable,
    duplex: "half",
  } as RequestInit);
  await writer.write(invitation.slice(0, 5));

  expect((await send(owner, "DELETE", `${people}/${userId}`)).status).toBe(200);
  await writer.write(invitation.slice(5));
  await writer.close();
  expect((await late).status).toBe(404);
  const second = await signUp("second@orvane.local");
  const acceptance = `/v1/account-invites/${(await early.json()).invite_id}/accept`;
  expect((await send(second, "POST", acceptance)).status).toBe(404);
  await vi.waitFor(async () => {
    const { speaking } = (await (await send(member, "GET", "/v1/me/room-runs?threads=chat")).json()).runs[0];
    expect(speaking).toBeNull();
  }, 10_000);
  expect(await readStates()).toEqual([503, 503]);
}, 60_000);

async function filterRoutes(all: readonly string[], isWanted: (route: string) => Promise<boolean>): Promise<string[]> {
  const selected: string[] = [];
  for (const route of all) if (await isWanted(route)) selected.push(route);
  return selected;
}

function asksToSignIn({ status, headers }: Response): boolean {
  return status === 401 || headers.get("location") === "/auth";
}

/** A request body that is valid for every route that validates the body before checking access. */
const BODY = {
  email: "new@orvane.local",
  role: "member",
  capabilities: [],
  capability: "filesystem",
  scope: { paths: ["/"] },
  method: "fs.read",
  params: { path: "/a" },
  body: "A skill",
  value: "A document",
  base_version: 0,
};

function request(token: string, route: string): Promise<Response> {
  const [method = "", path = ""] = route.split(" ");
  const filled = path
    .replace(/:(\w+)(?:\{(?:[^{}]|\{\d+\})*\})?/g, (_, name: string) => ids[name] ?? "0".repeat(32))
    .replace("*", "");
  return send(token, method === "ALL" ? "GET" : method, filled, BODY);
}

test("deleting a bot deletes its rooms with their messages, its secrets, accounts of apps, routines and sites", async () => {
  const post = async (path: string, body: object) => (await send(owner, "POST", `/v1/projects/${path}`, body)).json();
  const { project_id: projectId } = await post("provision", { name: "Host" });
  await send(owner, "PATCH", `/v1/projects/${projectId}/features`, { feature: "agent_rooms", enabled: true });
  const { room_id: roomId } = await post(`${projectId}/rooms`, { name: "launch" });
  await post(`${projectId}/rooms/${roomId}/messages`, { text: "The price is 40" });
  const messages = join(folder, "cloud-rooms", `${roomId}.jsonl`);
  await post(`${projectId}/secrets`, { name: "BANK_TOKEN", value: "1234" });
  const connector = { slug: "crm", name: "CRM", provider: "mcp", url: "https://crm.example" };
  await send(owner, "POST", `/v1/connectors/projects/${projectId}/connectors`, connector);
  await post(`${projectId}/channels/sonvik/connect`, { api_key: "a key with 16 characters" });
  await post(`${projectId}/triggers`, { slug: "builds", name: "Builds", type: "webhook" });
  await post(`${projectId}/apps`, { slug: "site", source: { type: "tar", url: "" } });
  const recordsOfBot = () =>
    ["secrets", "channels", "connectors", "triggers", "deployed-apps"].filter((name) =>
      openCollection(join(folder, "records"), name, z.object({ projectId: z.string() }))
        .values()
        .some((record) => record.projectId === projectId),
    );
  expect(existsSync(messages)).toBe(true);
  expect(recordsOfBot()).toHaveLength(5);
  await send(owner, "DELETE", `/v1/projects/${projectId}`);
  expect(existsSync(messages)).toBe(false);
  expect(recordsOfBot()).toEqual([]);
});
