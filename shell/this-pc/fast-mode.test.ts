import { once } from "node:events";
import { createServer, type IncomingMessage, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { modelRouter } from "@shared/this-pc/model-router";
import type { ToWorker } from "@shared/this-pc/worker-messages";
import { afterEach, beforeEach, describe, expect, test } from "vitest";
import { FastMode, testFastKey } from "./fast-mode";

const KEY = "sk-or-0123456789abcdef";

let server: Server;
let respond: (request: IncomingMessage) => { status: number; body: unknown };
let address: string;

beforeEach(async () => {
  server = createServer((request, response) => {
    const { status, body } = respond(request);
    response.writeHead(status).end(typeof body === "string" ? body : JSON.stringify(body));
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterEach(() => server.close());

const decision = { answers: { ready: { noul: 0.97 } }, model: "small", usage: { cost: 0.0002 } };

test.each([
  { status: 200, body: decision, expected: { ok: true, model: "small", cost: 0.0002 } },
  { status: 200, body: { answers: { ready: { noul: 1 } } }, expected: { ok: true, cost: 0 } },
  {
    status: 401,
    body: { error: { message: "No such key" } },
    expected: { ok: false, error: "OpenRouter rejected this key (401: No such key)." },
  },
  { status: 403, body: "no JSON", expected: { ok: false, error: "OpenRouter rejected this key (403)." } },
  {
    status: 402,
    body: {},
    expected: {
      ok: false,
      error: expect.stringMatching(/^This OpenRouter account has no credits\. Add some at http.+\.$/),
    },
  },
  { status: 404, body: {}, expected: { ok: false, error: "OpenRouter answered 404." } },
  {
    status: 200,
    body: { answers: { ready: {} } },
    expected: { ok: false, error: "OpenRouter answered, but not with a decision." },
  },
])("reports a router that answers $status", async ({ status, body, expected }) => {
  respond = () => ({ status, body });
  expect(await testFastKey(KEY, modelRouter(address))).toMatchObject(expected);
});

test("asks at the second address if the router lacks the first, and says when none can be reached", async () => {
  respond = ({ url, headers }) =>
    url === "/alpha/decisions" && headers.authorization === `Bearer ${KEY}`
      ? { status: 200, body: decision }
      : { status: 404, body: {} };
  expect(await testFastKey(KEY, modelRouter(`${address}//`))).toMatchObject({ ok: true });
  const closed = { ...modelRouter(address), apiUrl: "http://127.0.0.1:1" };
  expect(await testFastKey(KEY, closed)).toMatchObject({
    ok: false,
    error: expect.stringContaining("Could not reach OpenRouter ("),
  });
});

describe("the key", () => {
  const stored = new Map<string, string>();
  const sent: ToWorker[] = [];
  let isEnabled = true;
  const fastMode = new FastMode({
    secretName: () => "key",
    secrets: {
      get: async (name) => stored.get(String(name)) ?? null,
      set: async (name, value) => void stored.set(String(name), String(value)),
      delete: async (name) => void stored.delete(String(name)),
      names: () => [...stored.keys()],
    },
    router: async () => modelRouter(address),
    isEnabled: () => isEnabled,
    send: (message) => sent.push(message),
    onChange() {},
    isPackaged: true,
  });

  test("is stored trimmed, and reaches the worker only while fast mode is on", async () => {
    expect(await fastMode.testKey()).toEqual({ ok: false, error: "No key to test yet." });
    await expect(fastMode.setKey("   ")).rejects.toThrow(
      "That does not look like an OpenRouter key (it starts with sk-or-).",
    );
    await fastMode.setKey(` ${KEY} `);
    expect(stored.get("key")).toBe(KEY);
    expect(sent.at(-1)).toMatchObject({ type: "fast", key: KEY, enabled: true });
    isEnabled = false;
    await fastMode.sendToWorker();
    expect(sent.at(-1)).toMatchObject({ type: "fast", key: null, enabled: false });
    expect(fastMode.status()).toMatchObject({ configured: true, enabled: false });
    await fastMode.setKey("");
    expect(fastMode.status().configured).toBe(false);
  });

  test("its use is counted", async () => {
    const run = { type: "fast-usage", status: "done", steps: 3, decisions: 4, cost: 0.001, seconds: 2 } as const;
    fastMode.receive(run);
    fastMode.receive({ ...run, status: "stuck", cost: 0 });
    expect(fastMode.status().usage).toMatchObject({
      runs: 2,
      steps: 6,
      cost: 0.001,
      last: { status: "stuck", cost: 0 },
    });
    await expect(fastMode.selfTest({})).rejects.toThrow("Not available in a packaged app");
  });
});
