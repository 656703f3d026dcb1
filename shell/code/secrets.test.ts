import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { CodeMode } from "./code-mode";
import { codeLayout } from "./layout";
import { CodeSecrets } from "./secrets";
import { SessionRequests } from "./session-requests";

const HOSTED = { access_token: "a", refresh_token: "r", expires_at: 2, user: { id: "u" } };
const SESSION = { v: 1, accessToken: "a", refreshToken: "r", expiresAt: 2000, user: { id: "u", email: "" } };

afterEach(() => vi.useRealTimers());

function setUp(stored: Record<string, string> = {}) {
  const values = new Map<unknown, string>(Object.entries(stored));
  const ask = vi.fn<() => Promise<unknown>>(async () => ({ session: HOSTED }));
  const store = {
    get: async (name: unknown) => values.get(name) ?? null,
    set: async (name: unknown, value: unknown) => void values.set(name, String(value)),
    delete: async (name: unknown) => void values.delete(name),
    names: () => [...values.keys()].map(String),
  };
  return { secrets: new CodeSecrets(store, ask), ask, store };
}

test("only allowed keys are stored and listed, but a sign-out clears every name", async () => {
  const { secrets, store } = setUp({ pat: "the page's", "code.other": "1", "code.orvane.firecrawl": "{" });
  for (const key of ["other", "orvane.pat.a.b", `orvane.pat.${"a".repeat(129)}`])
    expect(await secrets.set(key, 1)).toBe(false);
  expect(await secrets.get("orvane.firecrawl")).toBeNull();
  expect(await secrets.keys()).toEqual(["orvane.session", "orvane.firecrawl"]);
  await secrets.phoneAccess.write("key");
  expect([await secrets.phoneAccess.read(), await secrets.get("phone-access")]).toEqual(["key", null]);
  expect(await secrets.keys()).not.toContain("phone-access");
  await secrets.clearCodeSecrets();
  expect(store.names()).toEqual(["pat"]);
});

test("a session that is refused at the start leaves nothing of Code to the next user", async () => {
  const { store } = setUp({ pat: "the page's", "code.orvane.firecrawl": '"key"', "code.orvane.project": '{"id":"b"}' });
  const handlers = new Map<string, (...parameters: unknown[]) => unknown>();
  const messages = { handle: (channel: string, handler: () => unknown) => handlers.set(channel, handler), send() {} };
  const dataFolder = mkdtempSync(join(tmpdir(), "code-mode-"));
  const options = { window: { messages }, secrets: store, settings: {}, dataFolder, setBadgeCount() {} };
  new CodeMode(codeLayout(dataFolder, false), options as never);
  handlers.get("code:auth")?.("signed-out");
  await vi.waitFor(() => expect(store.names()).toEqual(["pat"]));
  rmSync(dataFolder, { recursive: true });
});

test("a missing reply keeps the last session and never reads as signed out", async () => {
  const { secrets, ask } = setUp();
  expect(await secrets.get("orvane.session")).toEqual(SESSION);
  ask.mockResolvedValue({ error: "timeout" });
  expect(await secrets.get("orvane.session")).toEqual(SESSION);
  expect(await secrets.set("orvane.session", SESSION)).toBe(true);
  expect(await secrets.refresh()).toEqual({ ok: false, kind: "network" });
  ask.mockResolvedValue({ error: "rejected" });
  expect(await secrets.signOut()).toEqual({ ok: false, kind: "rejected" });
  ask.mockResolvedValue({ session: null });
  expect(await secrets.get("orvane.session")).toBeNull();
});

test("an ask waits for the page, and times out when the page is silent or reloads", async () => {
  vi.useFakeTimers();
  const send = vi.fn();
  const requests = new SessionRequests(send);
  const replies = [requests.requestSession("get"), requests.requestSession("get"), requests.requestSession("refresh")];
  await vi.advanceTimersByTimeAsync(5000);
  expect(send).not.toHaveBeenCalled();
  requests.bridgeReady.open();
  await vi.advanceTimersByTimeAsync(0);
  requests.reply(1, { session: null });
  await vi.advanceTimersByTimeAsync(10_000);
  requests.reply(2, { session: "too late" });
  requests.handleDocumentGone();
  expect(await Promise.all(replies)).toEqual([{ session: null }, { error: "timeout" }, { error: "timeout" }]);
});
