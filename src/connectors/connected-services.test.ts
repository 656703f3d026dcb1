// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ConnectedServices } from "@/lib/connectors/connector-state";

const KEY = "vym-connected-apps";
const GMAIL: ConnectedServices = {
  gmail: { connected: true, accounts: [{ id: "1", status: "ACTIVE", alias: "work" }] },
};

let answers: (() => Promise<Response>)[];
let requests: string[];
let client: typeof import("./connected-services");

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  vi.resetModules();
  localStorage.clear();
  client = await import("./connected-services");
  requests = [];
  answers = [];
  vi.stubGlobal("fetch", (path: string) => {
    requests.push(path);
    return (answers.length > 1 ? answers.shift() : answers[0])?.() ?? Promise.reject(new Error("offline"));
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const answerWith = (body: object) => answers.push(async () => Response.json(body));

test("an answer is reused for 30 seconds, and a request in flight is shared even if forced", async () => {
  answerWith({ services: GMAIL, credentialStore: "ok" });
  const [first, forced] = await Promise.all([
    client.fetchConnectedServices(false, "a b"),
    client.fetchConnectedServices(true, "a b"),
  ]);
  expect(first).toEqual({ services: GMAIL, authoritative: true });
  expect(forced).toBe(first);
  vi.setSystemTime(Date.now() + 29_999);
  await client.fetchConnectedServices(false, "a b");
  expect(requests).toEqual(["/api/connectors/connected?botId=a%20b"]);
  vi.setSystemTime(Date.now() + 1);
  await client.fetchConnectedServices(false, "a b");
  await client.fetchConnectedServices();
  expect(requests.slice(1)).toEqual(["/api/connectors/connected?botId=a%20b", "/api/connectors/connected"]);
});

test("an app connected to one bot shows at once among those of all bots", async () => {
  answerWith({ services: {} });
  await client.fetchConnectedServices();
  client.cacheServices("a", { services: GMAIL, authoritative: true });
  answers = [];
  answerWith({ services: GMAIL });
  expect(await client.fetchConnectedServices()).toEqual({ services: GMAIL, authoritative: true });
});

test("what was known before is kept while the platform cannot tell, across restarts only for all bots", async () => {
  answerWith({ services: GMAIL });
  await client.fetchConnectedServices();
  await client.fetchConnectedServices(false, "a");
  expect(JSON.parse(localStorage.getItem(KEY) ?? "")).toEqual({ at: Date.now(), services: GMAIL });

  answers = [];
  answerWith({ services: {}, credentialStore: "unavailable" });
  expect(await client.fetchConnectedServices(true, "a")).toEqual({ services: GMAIL, authoritative: false });
  expect(await client.fetchConnectedServices(true, "new")).toEqual({ services: {}, authoritative: false });

  vi.resetModules();
  client = await import("./connected-services");
  answers = [];
  expect(await client.fetchConnectedServices()).toEqual({ services: GMAIL, authoritative: false });
  expect(await client.fetchConnectedServices(false, "a")).toEqual({ services: {}, authoritative: false });
});

test.each([
  [{ services: GMAIL }, { at: 0, services: GMAIL }],
  [{ at: 5, services: { ...GMAIL, slack: { connected: true, pending: "yes" } } }, undefined],
  [{ at: 5, services: { slack: { connected: true, accounts: [{ id: 1, status: "x" }] } } }, undefined],
  [{ at: 5, services: [] }, undefined],
  [[], undefined],
])("the stored copy %j reads as %j", (stored, read) => {
  localStorage.setItem(KEY, JSON.stringify(stored));
  expect(client.readStoredConnectedApps()).toEqual(read);
});
