import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { startFakePlatform } from "../runtime/fake-platform";
import { registerChannelRoutes } from "./channels";
import { registerCommitRoutes } from "./commits";
import { registerModelRoutes } from "./models";
import { registerSecretRoutes } from "./secrets";
import { registerShareRoutes } from "./shares";

const bot = vi.hoisted(() => ({
  project: { project_id: "b", name: "Bo" },
  activeThreadId: "theirs",
  sessions: [{ session_id: "theirs", status: "running", is_owner: false }],
}));
vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token" }));
vi.mock("../runtime/bots/load-bots", () => ({ loadBot: async () => bot }));
vi.mock("../runtime/bots/registry", () => ({ requireBot: () => bot }));

registerChannelRoutes();
registerCommitRoutes();
registerModelRoutes();
registerSecretRoutes();
registerShareRoutes();
beforeEach(() => {
  vi.spyOn(console, "info").mockReturnValue();
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => vi.unstubAllGlobals());

/**
 * Sends a request to a route with fake platform responses. `endpoint` and the keys of `responses` are "METHOD /path",
 * relative to the bot or its project.
 */
async function callRoute(endpoint: string, body?: object, responses: Record<string, unknown> = {}) {
  const entries = Object.entries(responses).map(([key, value]) => [key.replace(" ", " /projects/b"), value]);
  const platform = startFakePlatform(Object.fromEntries(entries));
  const [method, path] = endpoint.split(" ");
  const request = new Request(`http://localhost/api/bots/b${path}`, { method, body: body && JSON.stringify(body) });
  const response = await dispatchLocalRoute(request);
  const requests = platform.requests.map((made) => made.replace("/projects/b", ""));
  return { status: response?.status, body: await response?.json(), requests };
}

test.each<[endpoint: string, body: object | undefined, error: string]>([
  ["POST /secrets", { name: "MY-KEY", value: "v" }, "Name it like an env var"],
  ["POST /secrets", { name: "A".repeat(65), value: "v" }, "Name it like an env var"],
  ["POST /secrets", { name: "zendrel_token", value: "v" }, "reserved"],
  ["POST /secrets", { name: "KEY" }, "Paste the value"],
  ["DELETE /channels/telegram", undefined, "isn't available here yet"],
  ["POST /channels/sonvik/connect", { apiKey: " " }, "Paste your Sonvik API key"],
  ["POST /voice/player", {}, "A thread is needed"],
  ["POST /voice/live", { threadId: "t" }, "A thread and an offer are needed"],
  ["POST /threads/t/shares", { port: 0 }, "port must be 1–65535"],
  ["GET /commits/xyz1234/diff", undefined, "Not a commit"],
])("%s with %j is refused without a platform call", async (endpoint, body, error) => {
  const expected = { status: 400, body: { error: expect.stringContaining(error) }, requests: [] };
  expect(await callRoute(endpoint, body)).toEqual(expected);
});

test.each<[endpoint: string, body: object | undefined, request: string]>([
  [
    "POST /secrets",
    { name: " key ", value: "v", replace: true },
    'POST /secrets {"name":"KEY","value":"v","strategy":"runtime","consumer":"sandbox"}',
  ],
  [
    "POST /secrets",
    { name: "KEY", value: "v", personal: true, replace: true },
    'PUT /secrets/KEY/personal {"value":"v","active":true}',
  ],
  ["POST /voice/player", { threadId: "t" }, 'POST /channels/sonvik/player {"session_id":"t"}'],
  ["POST /voice/live/a%2Fb/turns", { turns: "x" }, 'POST /channels/sonvik/live/a%2Fb/turns {"turns":[]}'],
  ["GET /commits?limit=500&skip=-5", undefined, "GET /commits?limit=100&skip=0"],
  ["GET /commits?limit=0", undefined, "GET /commits?limit=40&skip=0"],
  ["POST /threads/t/shares", {}, 'POST /sessions/t/public-shares {"label":"Conversation","mode":"view"}'],
  [
    "POST /threads/t/shares",
    { port: "3000", path: "x", interactive: true },
    'POST /sessions/t/public-shares {"preview":{"port":3000,"path":"/","label":"localhost:3000"},"mode":"interactive"}',
  ],
])("%s with %j is forwarded, and keeps the platform's refusal", async (endpoint, body, request) => {
  expect(await callRoute(endpoint, body)).toMatchObject({ status: 404, requests: [request] });
});

test.each([
  { secret: { configured: true }, personal: false, status: 409 },
  { secret: { configured: false }, personal: false, status: 201 },
  { secret: { configured: true }, personal: true, status: 201 },
  { secret: { mine: { active: true } }, personal: true, status: 409 },
])("a new secret replaces no value without consent ($secret, personal: $personal)", async (given) => {
  const { secret, personal, status } = given;
  const write = personal ? "PUT /secrets/KEY/personal" : "POST /secrets";
  const responses = { "GET /secrets": { items: [{ name: "KEY", ...secret }] }, [write]: {} };
  expect(await callRoute("POST /secrets", { name: "KEY", value: "v", personal }, responses)).toMatchObject({ status });
});

const SUBSCRIPTION = { "GET /model-picker": { models: { "claude-subscription/x": {} } } };

test.each([
  {
    endpoint: "GET /secrets",
    responses: {
      "GET /secrets": {
        items: [
          { name: "S", system: true },
          { name: "K", updated_at: "1", mine: { active: true, updated_at: "2" } },
        ],
      },
    },
    body: { managed: 1, secrets: [{ name: "K", updatedAt: "2", blockedReason: null }] },
  },
  {
    endpoint: "GET /channels",
    responses: {
      "GET /channels/slack/mode": { oauth_available: false },
      "GET /channels/inkbox/installation": { handle: "bo", email: "bo@example.com" },
    },
    body: {
      channels: [
        { id: "slack", installed: false, unavailableReason: expect.stringContaining("isn't configured") },
        { id: "inkbox", installed: true, detail: "@bo · bo@example.com" },
        { id: "sonvik", installed: false, detail: null },
      ],
    },
  },
  {
    endpoint: "GET /commits?limit=1",
    responses: { "GET /commits?limit=1&skip=0": [{ hash: "0123456789", message: "One\nTwo", author_name: "Abbott" }] },
    body: { hasMore: true, commits: [{ short: "0123456", subject: "One", byAgent: true }] },
  },
  {
    endpoint: "GET /threads/t/shares",
    responses: { "GET /sessions/t/public-shares": [{ share_id: "old", revoked_at: "1" }, { share_id: "talk" }] },
    body: { shares: [{ id: "talk", label: "Conversation", previewUrl: null }] },
  },
  {
    endpoint: "GET /models",
    responses: SUBSCRIPTION,
    body: { claude: { connected: true, ownSession: false, signedIn: null } },
  },
  { endpoint: "GET /models?threadId=unknown", responses: SUBSCRIPTION, body: { claude: { ownSession: true } } },
])("$endpoint reshapes the platform's response", async ({ endpoint, responses, body }) => {
  expect(await callRoute(endpoint, undefined, responses)).toMatchObject({ status: 200, body });
});

test("a channel that can't be read says why, and fails the list only if none can be read", async () => {
  const responses = { "GET /channels/inkbox/installation": 403, "GET /channels/sonvik/installation": {} };
  expect(await callRoute("GET /channels", undefined, responses)).toMatchObject({
    status: 200,
    body: { channels: [{}, { installed: false, unavailableReason: "Refused: 403" }, { installed: true }] },
  });
  const refusals = ["slack", "inkbox", "sonvik"].map((id) => [`GET /channels/${id}/installation`, 503]);
  expect(await callRoute("GET /channels", undefined, Object.fromEntries(refusals))).toMatchObject({ status: 503 });
});

test.each([
  { answer: { sdp: "answer", settings: { voice: "call" } }, installation: {}, settings: { voice: "call" } },
  { answer: { sdp: "answer" }, installation: { settings: { voice: "saved" } }, settings: { voice: "saved" } },
  { answer: { sdp: "answer" }, installation: 500, settings: null },
])("a live call starts with the settings $settings", async ({ answer, installation, settings }) => {
  const responses = { "POST /channels/sonvik/live": answer, "GET /channels/sonvik/installation": installation };
  const { body, requests } = await callRoute("POST /voice/live", { threadId: "t", sdp: "offer" }, responses);
  expect(body).toEqual({ sdp: "answer", settings });
  expect(requests).toContain('POST /channels/sonvik/live {"session_id":"t","sdp":"offer","instructions":""}');
});

test.each([
  ["/secrets/key?personal=1", "/secrets/KEY/personal"],
  ["/channels/sonvik", "/channels/sonvik/installation"],
  ["/threads/t/shares/s", "/sessions/t/public-shares/s"],
])("deleting %s succeeds if another device has already done it", async (path, deleted) => {
  expect(await callRoute(`DELETE ${path}`)).toMatchObject({ status: 200, requests: [`DELETE ${deleted}`] });
});
