import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { startFakePlatform } from "../runtime/fake-platform";
import { registerConnectedServicesRoute } from "./connected-services";
import { registerConnectorRoutes } from "./connectors";
import { registerImageServiceRoutes } from "./image-service";

vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token", currentIdentity: () => ({}) }));

const CONNECTION = "11111111-2222-3333-4444-555555555555";
const logs: unknown[] = [];
registerConnectedServicesRoute();
registerConnectorRoutes();
registerImageServiceRoutes();
for (const method of ["info", "warn", "error"] as const) {
  vi.spyOn(console, method).mockImplementation((...words) => void logs.push(...words.map(String)));
}

/** Fake projects with one bot each. The registry of bots is shared by all tests, so every test uses the same two. */
const PROJECTS = {
  "GET /projects": [
    { project_id: "juno", name: "Juno", status: "active", last_opened_at: "2026-02-01T00:00:00Z" },
    { project_id: "milo", name: "Milo", status: "active", last_opened_at: "2026-01-01T00:00:00Z" },
  ],
};

beforeEach(() => vi.useFakeTimers({ toFake: ["Date"] }));
afterEach(() => {
  vi.setSystemTime(Date.now() + 3_600_000); // lets all started connections expire
  vi.unstubAllGlobals();
});

async function callRoute(endpoint: string, json?: object) {
  const [method = "", path = ""] = endpoint.split(" ");
  const response = await dispatchLocalRoute(
    new Request(`http://localhost${path}`, { method, ...(json && { body: JSON.stringify(json) }) }),
  );
  return { status: response?.status, body: await response?.json() };
}

function startBackend(responses: Record<string, unknown>) {
  return startFakePlatform({ ...PROJECTS, ...responses });
}

test("the catalogue prefers the project's own cards, reads at most six pages and falls back to the discovery list", async () => {
  const page = (number: number) => ({
    apps: [
      { slug: "notion", name: "Notion", description: " Pages ", authType: "oauth" },
      { slug: `app-${number}`, name: `App ${number}`, categories: ["One", "Two", "Three"], imgSrc: "logo.png" },
    ],
    hasMore: true,
    nextCursor: String(number + 1),
  });
  const apps = "GET /connectors/projects/juno/pipedream/apps?limit=100";
  const pages = Object.fromEntries(Array.from({ length: 9 }, (_, n) => [n ? `${apps}&cursor=${n}` : apps, page(n)]));
  const platform = startBackend({
    ...pages,
    "GET /connectors/projects/juno/catalog": {
      connectors: [
        { slug: "notion", name: "Notion", provider: "pipedream", actions: [{}], requestAuthType: "none" },
        { slug: "quarnel", name: "Quarnel", provider: "channel", platform: "quarnel" },
        { slug: 7 },
      ],
    },
  });
  const { body } = await callRoute("GET /api/connectors/catalog?botId=juno");
  expect(body).toMatchObject({ source: "orvane", configured: true, mode: "managed", isPartial: true });
  expect(body.cards.map(({ slug }: { slug: string }) => slug)).toEqual(
    "notion app-0 app-1 app-2 app-3 app-4 app-5".split(" "),
  );
  expect(body.cards.slice(0, 2)).toEqual([
    { slug: "notion", label: "Notion", blurb: "1 action · pipedream", logo: null, noAuth: true, domain: null },
    { slug: "app-0", label: "App 0", blurb: "One · Two", logo: "logo.png", noAuth: false, domain: null },
  ]);
  expect(platform.requests.some((sent) => sent.includes("discover"))).toBe(false);
  platform.responses[`${apps}&q=app+8`] = { apps: [{ slug: "app-8", name: "App 8" }] };
  expect((await callRoute("GET /api/connectors/catalog?botId=juno&q=app%208")).body.cards).toMatchObject([
    { slug: "app-8" },
  ]);

  startBackend({
    "GET /connectors/projects/milo/discover/connectors": { items: [{ name: "Tea & Co.", icon: "tea.png" }] },
  });
  expect((await callRoute("GET /api/connectors/catalog?botId=milo")).body.cards).toEqual([
    { slug: "tea-co-", label: "Tea & Co.", blurb: "Connect this app", logo: "tea.png", domain: null },
  ]);
  expect((await callRoute("GET /api/connectors/catalog?botId=nobody")).body.cards).toEqual([]);
});

test("a catalogue without one of its lists says so, and without all of them it is an error", async () => {
  const list = "GET /connectors/projects/milo/catalog";
  const apps = "GET /connectors/projects/milo/pipedream/apps?limit=100";
  startBackend({ [list]: { connectors: [{ slug: "notion", name: "Notion" }] }, [apps]: 503 });
  expect((await callRoute("GET /api/connectors/catalog?botId=milo")).body).toMatchObject({
    cards: [{ slug: "notion" }],
    error: "Some apps are missing: Refused: 503",
  });
  startBackend({ [list]: 503, [apps]: 503 });
  expect(await callRoute("GET /api/connectors/catalog?botId=milo")).toMatchObject({ status: 503 });
});

test("a started connection stays pending until the platform says that it is finished, or 15 minutes pass", async () => {
  const connectors = "/connectors/projects/juno/connectors";
  const platform = startBackend({
    [`POST ${connectors}`]: 409,
    [`POST ${connectors}/google_sheets/connect`]: { connect_link_url: "https://sign.in/1" },
    [`POST ${connectors}/google_sheets/connect/finalize`]: { connected: false },
    "GET /projects/juno/connections": {
      connections: [
        { connection_id: CONNECTION, connector_alias: "google_sheets", status: "active", label: "work" },
        { connection_id: "x", connector_alias: "slack", status: "revoked" },
      ],
    },
    [`GET ${connectors}`]: { connectors: [{ slug: "google_sheets", secretSet: true }, { slug: "tools" }] },
  });
  const authorize = { botId: "juno", alias: " private " };
  expect(await callRoute("POST /api/connectors/google_sheets/authorize", authorize)).toEqual({
    status: 200,
    body: { url: "https://sign.in/1" },
  });
  expect(platform.requests.find((sent) => sent.startsWith(`POST ${connectors} `))).toContain('"name":"Google Sheets"');
  expect(platform.requests.at(-1)).toBe(`POST ${connectors}/google_sheets/connect {"alias":"private"}`);

  const readService = async (slug = "google_sheets") =>
    (await callRoute(`GET /api/connectors?services=${slug}&botId=juno`)).body.services[slug];
  const accounts = [
    { id: "project:juno", alias: "Juno", status: "ACTIVE" },
    { id: CONNECTION, alias: "work · Juno", status: "ACTIVE" },
  ];
  expect(await readService()).toEqual({ connected: true, pending: true, status: "ACTIVE", accounts });
  expect(await readService("slack")).toEqual({
    connected: false,
    pending: false,
    status: "not_connected",
    accounts: [],
  });
  platform.responses[`POST ${connectors}/google_sheets/connect/finalize`] = { connected: true };
  expect(await readService()).toMatchObject({ connected: true, pending: false });

  platform.responses[`POST ${connectors}/slack/connect`] = {};
  const { body } = await callRoute("POST /api/connectors/slack/authorize", authorize);
  expect(body.url).toMatch(/\/projects\/juno\/connectors\?connect=slack$/);
  expect(await readService("slack")).toMatchObject({ connected: false, pending: true, status: "INITIATED" });
  expect((await callRoute("GET /api/connectors?services=slack&botId=milo")).body.services.slack.pending).toBe(false);
  vi.setSystemTime(Date.now() + 15 * 60_000 + 1);
  expect(await readService("slack")).toMatchObject({ pending: false, status: "not_connected" });
});

test("an inventory that the platform did not answer is not an empty one", async () => {
  startBackend({ "GET /projects/juno/connections": { connections: [] }, "GET /projects/milo/connections": 503 });
  const readConnected = (query: string) => callRoute(`GET /api/connectors/connected${query}`);
  expect((await readConnected("?botId=juno")).body).toEqual({ services: {}, credentialStore: "ok" });
  expect((await readConnected("")).body).toEqual({ services: {}, credentialStore: "unavailable" });
  expect((await callRoute("GET /api/connectors?botId=milo")).status).toBe(503);
  expect((await readConnected("?botId=nobody")).body).toEqual({ services: {}, credentialStore: "ok" });
});

test.each([
  { account: CONNECTION, bot: "", juno: 404, milo: {}, status: 200 },
  { account: CONNECTION, bot: "", juno: 500, milo: {}, status: 200 },
  { account: CONNECTION, bot: "", juno: 404, milo: 404, status: 200 }, // the account was already removed
  { account: CONNECTION, bot: "", juno: 404, milo: 500, status: 500 },
  { account: CONNECTION, bot: "?botId=juno", juno: 500, milo: {}, status: 500 },
])("revoking an account where Juno answers $juno and Milo $milo ends in $status", async (row) => {
  const revokeEndpoint = (project: string) => `PUT /projects/${project}/connections/${CONNECTION}/revoke`;
  startBackend({ [revokeEndpoint("juno")]: row.juno, [revokeEndpoint("milo")]: row.milo });
  expect((await callRoute(`DELETE /api/connectors/notion/accounts/${row.account}${row.bot}`)).status).toBe(row.status);
});

test("a project's own credential is deleted only there, and another account everywhere", async () => {
  const platform = startBackend({});
  await callRoute("DELETE /api/connectors/notion/accounts/project%3Amilo");
  expect(platform.requests).toEqual(["DELETE /connectors/projects/milo/connectors/notion/credential"]);
  await callRoute("DELETE /api/connectors/notion/accounts/ca_1");
  expect(platform.requests.slice(1).map((sent) => sent.split("/")[3])).toEqual(["juno", "milo"]);
});

test("the image service's key goes to the platform and nowhere else", async () => {
  const channel = "/projects/juno/channels/quarnel";
  const platform = startBackend({
    [`POST ${channel}/connect`]: ({ api_key }: { api_key?: string }) =>
      api_key === "qn_live_1" ? { plan: "Pro" } : 400,
    [`GET ${channel}/installation`]: 404,
    [`DELETE ${channel}/installation`]: 500,
  });
  const connectQuarnel = (botId: string, apiKey: string) => callRoute("POST /api/quarnel/connect", { botId, apiKey });
  expect(await connectQuarnel("juno", " qn_live_1 ")).toEqual({ status: 200, body: { installation: { plan: "Pro" } } });
  expect((await connectQuarnel("juno", "qn_live_wrong")).status).toBe(400);
  expect(await connectQuarnel("juno", "  ")).toEqual({ status: 400, body: { error: "Paste your Quarnel API key" } });
  expect((await connectQuarnel("", "qn_live_1")).status).toBe(404);
  expect(logs.join("\n")).toContain("[orvane quarnel] Juno: connected");
  expect(logs.join("\n")).not.toContain("qn_live_");

  expect((await callRoute("GET /api/quarnel?botId=juno")).body).toEqual({ available: true, installation: null });
  expect((await callRoute("GET /api/quarnel")).body).toEqual({ available: false, installation: null });
  expect((await callRoute("DELETE /api/quarnel?botId=juno")).status).toBe(500);
  platform.responses[`DELETE ${channel}/installation`] = 404;
  expect((await callRoute("DELETE /api/quarnel?botId=juno")).status).toBe(200);
});

test.each([
  [{ botId: "nobody" }, 404],
  [{ botId: "milo" }, 502],
])("a connection that cannot start for %j answers %i", async (body, status) => {
  startBackend({ "POST /connectors/projects/milo/connectors/notion/connect": 502 });
  expect((await callRoute("POST /api/connectors/notion/authorize", body)).status).toBe(status);
});
