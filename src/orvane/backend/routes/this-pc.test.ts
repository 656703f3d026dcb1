import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { setBots } from "../runtime/bots/registry";
import { startFakePlatform } from "../runtime/fake-platform";
import { readBotPrefs } from "../runtime/preferences/bot-preferences";
import { type FakeComputer, startFakeComputer } from "../runtime/this-pc/fake-computer";
import { registerThisPcRoutes } from "./this-pc";
import { registerUnsupportedFeatureRoutes } from "./unsupported-features";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann" }),
  getToken: async () => "token",
}));
vi.mock("../runtime/bots/load-bots", async () => {
  const { findBotByThread, requireBot } = await import("../runtime/bots/registry");
  return {
    ensureBotsLoaded: async () => [],
    loadBot: async (id: string) => requireBot(id),
    loadBotOfThread: async (id: string) => findBotByThread(id),
  };
});

const bot = createBotRecord({ project_id: "b", name: "Ada" });
bot.sessions = [{ session_id: "t", status: "running" }];
let computer: FakeComputer;
// The routes subscribe only once, to the first fake computer, so all tests share it.
vi.useFakeTimers();
const first = startFakeComputer();
registerThisPcRoutes();
registerUnsupportedFeatureRoutes();
vi.useRealTimers();

beforeEach(() => {
  for (const level of ["info", "warn"] as const) vi.spyOn(console, level).mockReturnValue();
  setBots([bot]);
  startFakePlatform({});
  computer = startFakeComputer();
});
afterEach(() => vi.unstubAllGlobals());

async function callRoute(request: string, body?: object) {
  const [method = "", path = ""] = request.split(" ");
  const response = await dispatchLocalRoute(
    new Request(`http://localhost/api/${path}`, { method, ...(body && { body: JSON.stringify(body) }) }),
  );
  return response && { status: response.status, body: await response.json() };
}

test.each([
  { request: "POST local-computer/connect", error: "Connecting a computer needs Orvane Zoravar" },
  { request: "POST local-computer/folder", error: "Choosing a folder needs Orvane Zoravar" },
  { request: "POST local-computer/share-folder", error: "This PC threads need Orvane Zoravar" },
  { request: "POST local-computer/stop", error: "Needs Orvane Zoravar" },
  { request: "POST local-computer/resume", error: "Needs Orvane Zoravar" },
  { request: "POST local-computer/asks/x", error: "That request is no longer waiting" },
])("in a plain browser, $request says: $error", async ({ request, error }) => {
  vi.stubGlobal("vyr", undefined);
  expect(await callRoute(request)).toEqual({ status: 409, body: { error } });
  expect((await callRoute("GET local-computer"))?.body).toEqual({ available: false, state: null });
});

test.each([
  { body: { botId: "b", folder: "/srv/app" }, status: 200, answer: { status: "approved", asked: false } },
  { body: { botId: "b", folder: "gone" }, status: 200, answer: { status: "missing" } },
  { body: { botId: "b", folder: `/${"a".repeat(4096)}` }, status: 400, answer: { error: "No folder to share" } },
  { body: { botId: "b", folder: "/a\0" }, status: 400, answer: { error: "No folder to share" } },
  { body: { botId: "x", folder: "/srv/app" }, status: 404, answer: { error: "No such bot" } },
])("sharing a folder answers $status with $answer", async ({ body, status, answer }) => {
  expect(await callRoute("POST local-computer/share-folder", body)).toMatchObject({ status, body: answer });
});

test("“Ask before each action” shows what the next turn does, also without a policy, but not if it can't be read", async () => {
  const policies = "/connectors/projects/b/connectors/my-computer/policies";
  startFakePlatform({ [`GET ${policies}`]: 503 });
  expect(await callRoute("GET bots/b/computer-approvals")).toMatchObject({ status: 503 });
  startFakePlatform({});
  const isAsked = async () => (await callRoute("GET bots/b/computer-approvals"))?.body;
  expect(await isAsked()).toEqual({ ask: false, projectRuleAsks: false });
  expect((await callRoute("POST bots/b/computer-approvals", { ask: true }))?.status).toBe(200);
  expect(await isAsked()).toMatchObject({ ask: true });
  const effective = [{ source: "project", action: "require_approval" }];
  startFakePlatform({ [`GET ${policies}`]: { policies: [], effective }, [`PUT ${policies}`]: {} });
  const asked = await callRoute("POST bots/b/computer-approvals", { ask: true });
  expect(asked?.body).toEqual({ ask: true, projectRuleAsks: true });
  expect(readBotPrefs("b").computerAutoRun).toBe(false);
});

test("two threads that connect this computer at the same time ask for one pairing", async () => {
  const platform = startFakePlatform({ "POST /tunnel/connections": 503 });
  Object.assign(computer.state, { paired: false, deviceId: null });
  const connectComputer = async () => (await callRoute("POST local-computer/connect"))?.status;
  expect(await Promise.all([connectComputer(), connectComputer()])).toEqual([503, 503]);
  expect(platform.requests).toHaveLength(1);
  expect(await connectComputer()).toBe(503);
  expect(platform.requests).toHaveLength(2);
});

test("Stop and Resume are for the whole computer", async () => {
  await callRoute("POST local-computer/stop");
  await callRoute("POST local-computer/resume");
  expect(computer.calls).toEqual([["halt", "Stopped in Orvane Zoravar"], ["resume"]]);
});

test("a screenshot of no known thread is refused, and nothing is uploaded", async () => {
  const uploaded: string[] = [];
  vi.stubGlobal("fetch", async (url: string) => {
    uploaded.push(new URL(url).pathname);
    return Response.json({ message: "No such computer" }, { status: 404 });
  });
  first.emit("onDeliver", { requestId: "1", image: btoa("picture"), mime: "image/jpeg", thread: "" });
  first.emit("onDeliver", { requestId: "2", image: btoa("picture"), mime: "image/jpeg", thread: "gone" });
  const delivered = () => first.calls.flatMap(([member, answer]) => (member === "delivered" ? answer : []));
  await vi.waitFor(() => expect(delivered()).toHaveLength(2));
  expect(delivered()).toEqual([
    { requestId: "1", error: expect.stringContaining('pass "thread"') },
    { requestId: "2", error: 'no running thread with id "gone" on this device' },
  ]);
  expect(uploaded).toEqual([]);
  expect((await callRoute("GET computer-screens/screen-1.jpg?thread=gone"))?.status).toBe(404);
});
