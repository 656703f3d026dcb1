import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { findSession } from "../runtime/bots/bot-record";
import { botRecordFor, findBot, prependBot, setBots } from "../runtime/bots/registry";
import { startFakePlatform } from "../runtime/fake-platform";
import { registerMarketplaceRoutes } from "./marketplace";

vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token" }));
vi.mock("../runtime/bots/load-bots", () => ({ ensureBotsLoaded: async () => [] }));

registerMarketplaceRoutes();
beforeEach(() => void vi.spyOn(console, "warn").mockReturnValue());
afterEach(() => vi.unstubAllGlobals());

async function callRoute(endpoint: string, body?: object, responses: Record<string, unknown> = {}) {
  const platform = startFakePlatform(responses);
  const [method, path] = endpoint.split(" ");
  const request = new Request(`http://localhost/api/marketplace${path}`, { method, body: JSON.stringify(body) });
  const response = await dispatchLocalRoute(request);
  return { status: response?.status, body: await response?.json(), requests: platform.requests };
}

test.each<[endpoint: string, body: object | undefined, request: string]>([
  ["GET /items?offset=60&query=%20tea%20&limit=60&source=%20", undefined, "GET /items?query=tea&limit=60&offset=60"],
  ["GET /items/office%2Finvoice", undefined, "GET /items/office%2Finvoice"],
  ["GET /items/a/file?path=b%20c", undefined, "GET /items/a/file?path=b+c"],
  ["POST /sources", { address: " a ", label: "A", gitRef: 1 }, 'POST /sources {"address":"a","label":"A"}'],
])("%s is forwarded, and keeps the platform's refusal", async (endpoint, body, request) => {
  const expected = request.replace(" /", " /marketplace/");
  expect(await callRoute(endpoint, body)).toMatchObject({ status: 404, requests: [expected] });
});

test("a source that is already gone counts as deleted", async () => {
  const { status, requests } = await callRoute("DELETE /sources/a%2Fb");
  expect({ status, requests }).toEqual({ status: 200, requests: ["DELETE /marketplace/sources/a%2Fb"] });
});

test.each<[endpoint: string, body: object | undefined, error: string]>([
  ["GET /items/a/file?path=%20", undefined, "path is required"],
  ["POST /sources", { address: " " }, "address is required"],
  ["POST /install", { botId: "b" }, "id is required"],
  ["POST /install", { id: "i", newBotName: " " }, "botId or newBotName is required"],
])("%s with %j is refused without a platform call", async (endpoint, body, error) => {
  expect(await callRoute(endpoint, body)).toEqual({ status: 400, body: { error }, requests: [] });
});

const PROJECT = { project_id: "b", name: "Bo", status: "active" };

test("a template makes a bot, whose first thread sets it up", async () => {
  setBots([]);
  const wanted = { id: "i", newBotName: "Bo", title: "tea-keeper", type: "registry:project" };
  const { body, requests } = await callRoute("POST /install", wanted, {
    "POST /projects/provision": PROJECT,
    "POST /projects/b/sessions": { session_id: "t" },
  });
  expect(body).toEqual({ botId: "b", threadId: "t" });
  expect(requests[0]).toContain('"source_item_id":"i"');
  expect(requests[1]).toContain(
    '{"name":"Set up tea keeper","initial_prompt":"You were just created from the \\"tea keeper',
  );
  const bot = findBot("b");
  expect(bot?.activeThreadId).toBe("t");
  expect(bot && findSession(bot, "t")).toMatchObject({ name: "Set up tea keeper", status: "queued" });
});

test("every other installation goes through the platform's own thread", async () => {
  setBots([]);
  prependBot(botRecordFor(PROJECT));
  const wanted = { id: "i", botId: "b", title: "a-b", type: "registry:project" };
  const path = "POST /projects/b/marketplace/install-session";
  expect(await callRoute("POST /install", wanted, { [path]: {} })).toMatchObject({
    status: 502,
    body: { error: "Orvane did not start the install session" },
  });
  const { body, requests } = await callRoute("POST /install", wanted, { [path]: { session_id: "t2" } });
  expect(body).toEqual({ botId: "b", threadId: "t2" });
  expect(requests[0]).toBe(`${path} {"id":"i"}`);
  const bot = findBot("b");
  expect(bot && findSession(bot, "t2")?.name).toBe("Add a-b");
});
