// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { normalizeAppConfig } from "@/lib/deployments/app-config";
import { dispatchLocalRoute } from "../router/router";
import { startFakePlatform } from "../runtime/fake-platform";
import { registerAppRoutes } from "./apps";

const bots = vi.hoisted(() =>
  ["b", "c", "d"].map((id) => ({ project: { project_id: id, name: "Sales Bot" }, activeThreadId: "t" })),
);
vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token", currentIdentity: () => ({}) }));
vi.mock("../runtime/bots/load-bots", () => ({ loadBot: async () => bots[0], ensureBotsLoaded: async () => [] }));
vi.mock("../runtime/bots/registry", () => ({ listBots: () => bots }));

registerAppRoutes();
beforeEach(() => {
  vi.spyOn(console, "info").mockReturnValue();
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => vi.unstubAllGlobals());

const APPS = "/projects/b/apps";
const SITE = {
  slug: "site",
  name: "Site",
  latest_deployment: { status: "failed", error: "No disk", urls: ["http://s/"] },
};

async function callRoute(endpoint: string, body?: object, responses: Record<string, unknown> = {}) {
  const platform = startFakePlatform(responses);
  const [method, path] = endpoint.split(" ");
  const request = new Request(`http://localhost/api${path}`, { method, body: body && JSON.stringify(body) });
  const response = await dispatchLocalRoute(request);
  return { status: response?.status, body: await response?.json(), requests: platform.requests };
}

test.each([
  { folder: { path: "/workspace/site/dist/" }, path: "site/dist", slug: "dist", name: "site/dist" },
  { folder: {}, path: "", slug: "sales-bot", name: "Sales Bot" },
  { folder: { path: "_build" }, path: "_build", slug: "app-_build", name: "_build" },
  { folder: { path: "Ääh", name: " Shop " }, path: "Ääh", slug: "h", name: "Shop" },
  { folder: { path: "日本" }, path: "日本", slug: "site", name: "日本" },
])("deploys $folder as the new app $slug", async ({ folder, path, slug, name }) => {
  const { status, body, requests } = await callRoute("POST /bots/b/deploy", folder, {
    [`POST ${APPS}/archives/from-session`]: { source_ref: "a1" },
    [`GET ${APPS}`]: [],
    [`POST ${APPS}`]: {},
    [`POST ${APPS}/${slug}/deploy`]: { status: "active", deployment: { urls: ["http://s/"], created_at: "2026" } },
  });
  const source = { type: "tar", url: "a1" };
  expect(requests).toEqual([
    `GET ${APPS}`,
    `POST ${APPS}/archives/from-session ${JSON.stringify({ slug, session_id: "t", path })}`,
    `POST ${APPS} ${JSON.stringify({ slug, name, source, enabled: true })}`,
    `POST ${APPS}/${slug}/deploy {}`,
  ]);
  const app = { slug, name, status: "active", url: "http://s/", error: null, deployedAt: "2026" };
  expect({ status, body }).toEqual({ status: 201, body: { app } });
});

test("closing the page needs a confirmation while it packs the folder, but not once the platform deploys it", async () => {
  const asksBeforeClosing = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  const asked: boolean[] = [];
  const noteAnswer = (response: object) => () => {
    asked.push(asksBeforeClosing());
    return response;
  };
  await callRoute(
    "POST /bots/b/deploy",
    { path: "site" },
    {
      [`POST ${APPS}/archives/from-session`]: noteAnswer({ source_ref: "a1" }),
      [`GET ${APPS}`]: [],
      [`POST ${APPS}`]: {},
      [`POST ${APPS}/site/deploy`]: noteAnswer({ status: "active", deployment: {} }),
    },
  );
  expect(asked).toEqual([true, false]);
});

test("deploying a known app changes its source, and reports a failure with the platform's reason", async () => {
  const { status, body, requests } = await callRoute(
    "POST /bots/b/deploy",
    { path: "site" },
    {
      [`POST ${APPS}/archives/from-session`]: { source_ref: "a2" },
      [`GET ${APPS}`]: { apps: [SITE] },
      [`PATCH ${APPS}/site`]: {},
      [`POST ${APPS}/site/deploy`]: 500,
    },
  );
  expect(requests[2]).toBe(`PATCH ${APPS}/site {"source":{"type":"tar","url":"a2"},"enabled":true}`);
  expect({ status, body }).toEqual({ status: 502, body: { error: "Deploy failed: Refused: 500" } });
});

test.each([
  { path: "shop/dist", known: "blog/dist", slug: "shop-dist" },
  { path: "dist", known: "blog/dist", slug: "dist-2" },
  { path: "blog/dist", known: "dist", slug: "blog-dist" },
  // The user has renamed the app.
  { path: "blog/dist", known: "My blog", slug: "dist" },
  { path: "blog/dist", known: "My blog", folder: "/workspace/blog/dist", slug: "dist" },
  { path: "shop/dist", known: "My blog", folder: "/workspace/blog/dist", slug: "shop-dist" },
  { path: "", known: "My blog", folder: "/workspace", slug: "dist" },
])("$path deploys as $slug if the app dist is named $known, from $folder", async ({ path, known, folder, slug }) => {
  const { body } = await callRoute(
    "POST /bots/b/deploy",
    { path },
    {
      [`POST ${APPS}/archives/from-session`]: { source_ref: "a1" },
      [`GET ${APPS}`]: [{ slug: "dist", name: known, source: { type: "tar", url: "a0", path: folder } }],
      [`POST ${APPS}`]: {},
      [`PATCH ${APPS}/dist`]: {},
      [`POST ${APPS}/${slug}/deploy`]: { status: "active", deployment: {} },
    },
  );
  expect(body).toMatchObject({ app: { slug } });
});

test.each([
  { platform: 504, latest: undefined, app: { status: "deploying", url: null } },
  { platform: 502, latest: { status: "building", created_at: "2" }, app: { status: "building" } },
  { platform: 500, latest: { status: "active", created_at: "2", live_url: "http://s/" }, app: { url: "http://s/" } },
])("a deployment whose response is lost ($platform) is not reported as failed", async ({ platform, latest, app }) => {
  const lists = [[], latest ? [{ ...SITE, latest_deployment: latest }] : 500];
  const { status, body } = await callRoute(
    "POST /bots/b/deploy",
    { path: "site" },
    {
      [`POST ${APPS}/archives/from-session`]: { source_ref: "a1" },
      [`GET ${APPS}`]: () => lists.shift(),
      [`POST ${APPS}`]: {},
      [`POST ${APPS}/site/deploy`]: platform,
    },
  );
  expect({ status, body }).toMatchObject({ status: 201, body: { app } });
});

test.each([
  { platform: 504, status: 504, error: "may still be running" },
  { platform: 502, status: 502, error: "Deploy failed: No disk" },
  { platform: 500, status: 502, error: "Deploy failed: Refused: 500" },
  { platform: 404, status: 404, error: "Deploy failed: Refused: 404" },
])("a redeploy that fails with $platform answers $status", async ({ platform, status, error }) => {
  const responses = { [`POST ${APPS}/site/deploy`]: platform, [`GET ${APPS}`]: [SITE] };
  expect(await callRoute("POST /bots/b/apps/site/redeploy", {}, responses)).toMatchObject({
    status,
    body: { error: expect.stringContaining(error) },
  });
});

const CONFIG = normalizeAppConfig(SITE);

test.each<[endpoint: string, body: object | undefined, error: string]>([
  ["POST /bots/b/apps/My%20App/stop", {}, "not a valid app name"],
  ["DELETE /bots/b/apps/..%2F..%2Fsecrets", undefined, "not a valid app name"],
  ["POST /bots/b/deploy", { slug: "../secrets" }, "not a valid app name"],
  ["PATCH /bots/b/apps/site/config", { config: { ...CONFIG, env: [{ key: "A" }] } }, "not a complete app config"],
  ["PATCH /bots/b/apps/site/config", { config: { ...CONFIG, name: " " } }, "Give the app a name."],
])("%s with %j is refused without a platform call", async (endpoint, body, error) => {
  const expected = { status: 400, body: { error: expect.stringContaining(error) }, requests: [] };
  expect(await callRoute(endpoint, body)).toEqual(expected);
});

test("lists the apps of all bots beside the errors of some", async () => {
  const { body } = await callRoute("GET /deployments", undefined, {
    [`GET ${APPS}`]: [SITE],
    "GET /projects/c/apps": 500,
  });
  const row = { slug: "site", name: "Site", status: "failed", url: "http://s/", error: "No disk", deployedAt: null };
  expect(body).toEqual({
    apps: [{ ...row, botId: "b", botName: "Sales Bot" }],
    errors: [{ botId: "c", botName: "Sales Bot", error: "Refused: 500" }],
  });
});

test("reads the log from either place, and saves a configuration", async () => {
  const lines = [{ at: null, kind: null, text: "Built" }];
  for (const answer of [{ data: ["Built"] }, { logs: ["Built"] }]) {
    const { body } = await callRoute("GET /bots/b/apps/site/logs", undefined, { [`GET ${APPS}/site/logs`]: answer });
    expect(body.lines).toEqual(lines);
  }
  const saved = await callRoute("PATCH /bots/b/apps/site/config", { config: CONFIG }, { [`PATCH ${APPS}/site`]: {} });
  expect(saved.body).toEqual({ config: CONFIG });
});
