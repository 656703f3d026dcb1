import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { deleteSessionData } from "@/lib/storage/browser-owner";
import { configureZendrel } from "../configuration";
import { BillingError, RequestTooLargeError } from "../errors";
import { fakePlatform, json } from "../fake-platform";
import { sdkFetch } from "./request";
import { sdkRest } from "./rest";

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

async function outcomeOf<Result>(work: Promise<Result>): Promise<Result> {
  await vi.runAllTimersAsync();
  return work;
}

const networkError = () => new TypeError("network is down");

test.each([
  { method: "GET", replies: [() => json({}, 503), networkError, () => json({ id: 1 })], sent: 3, result: { id: 1 } },
  { method: "GET", replies: [() => json({ message: "asleep" }, 502)], sent: 3, result: "asleep" },
  { method: "GET", replies: [() => json({ message: "gone" }, 404)], sent: 1, result: "gone" },
  { method: "POST", replies: [() => json({ message: "busy" }, 503)], sent: 1, result: "busy" },
  { method: "POST", replies: [networkError], sent: 1, result: "network is down" },
])("$method is sent $sent times and ends with $result", async ({ method, replies, sent, result }) => {
  const { requests, errors } = fakePlatform(...replies);
  const outcome = await outcomeOf(sdkFetch("https://platform.test/v1/x", { method }));
  expect(requests).toHaveLength(sent);
  expect(outcome.success ? outcome.data : outcome.error.message).toEqual(result);
  expect(errors).toHaveLength(outcome.success ? 0 : 1);
});

test.each([
  { body: { error: "" }, status: 400, message: "HTTP 400: ", code: "400" },
  { body: { detail: { message: "Not yours", error_code: "owner" } }, status: 403, message: "Not yours", code: "owner" },
  { body: { detail: "Broken", error_code: "e1" }, status: 500, message: "Broken", code: "e1" },
  { body: { message: "Wait", code: "provision_in_flight" }, status: 409, code: "provision_in_flight", isQuiet: true },
  {
    body: { message: "Request exceeded the 25s server processing deadline" },
    status: 503,
    code: "request_deadline",
    isQuiet: true,
  },
])("an error response with status $status has code $code", async ({ body, status, message, code, isQuiet = false }) => {
  const { errors } = fakePlatform(() => json(body, status));
  const outcome = await outcomeOf(sdkFetch("https://platform.test/v1/x", { method: "POST" }));
  expect(outcome).toMatchObject({ success: false, error: { code, status, ...(message && { message }) } });
  expect(errors).toHaveLength(isQuiet ? 0 : 1);
});

test("billing and size errors have their own classes", async () => {
  fakePlatform(
    () => json({ detail: { message: "Out of credit", plan: "free" } }, 402),
    () => json({}, 431),
  );
  const postAndCatch = () => outcomeOf(sdkRest.post("/x").catch((error: unknown) => error));
  const billing = await postAndCatch();
  expect(billing).toBeInstanceOf(BillingError);
  expect(billing).toMatchObject({ message: "Out of credit", detail: { plan: "free" } });
  expect(await postAndCatch()).toBeInstanceOf(RequestTooLargeError);
});

test("no request is sent when signed out", async () => {
  const { requests, errors } = fakePlatform();
  configureZendrel({ getToken: async () => null });
  expect(await sdkFetch("https://platform.test/v1/x")).toMatchObject({ error: { code: "NO_SESSION" } });
  expect([requests, errors]).toEqual([[], []]);
});

test("the timeout includes reading the token, and a timed-out GET is not retried", async () => {
  vi.useRealTimers();
  const { requests } = fakePlatform(() => new Promise(() => {}));
  const late = await sdkFetch("https://platform.test/v1/slow", { timeout: 20 });
  expect(late).toMatchObject({
    error: { code: "TIMEOUT", endpoint: "/slow", message: expect.stringContaining("/slow") },
  });
  configureZendrel({ getToken: () => new Promise(() => {}) });
  expect(await sdkFetch("https://platform.test/v1/slow", { timeout: 20 })).toMatchObject({
    error: { code: "TIMEOUT" },
  });
  expect(requests).toHaveLength(1);
});

test("a caller can abort its request", async () => {
  fakePlatform(() => new Promise(() => {}));
  const caller = new AbortController();
  const pending = sdkFetch("https://platform.test/v1/x", { signal: caller.signal });
  await vi.advanceTimersByTimeAsync(0);
  caller.abort();
  expect(await pending).toMatchObject({ error: { name: "AbortError", code: "ABORTED" } });
});

test("requests carry the client header and the caller's headers, query and body", async () => {
  const { requests } = fakePlatform();
  await sdkFetch("https://platform.test/v1/x", { headers: { "X-ZENDREL-client": "other" } });
  await sdkRest.get("/list", { query: { limit: 0, cursor: "", kind: "a b" } });
  await sdkRest.post("/list", { name: "x", expires_at: undefined });
  expect(requests.map(({ path, body }) => ({ path, body }))).toEqual([
    { path: "/x", body: undefined },
    { path: "/list?limit=0&kind=a+b", body: undefined },
    { path: "/list", body: { name: "x" } },
  ]);
  expect(requests.map(({ headers }) => headers.get("x-zendrel-client"))).toEqual(["other", "zoravar", "zoravar"]);
  expect(requests[0]?.headers.get("authorization")).toBe("Bearer secret");
});

test("a permission to act as another account ends with the sign-in", async () => {
  const grant = { grantId: "g", accountId: "a", expiresAt: new Date(Date.now() + 60_000).toISOString() };
  const tab = new Map([["zendrel.impersonation", JSON.stringify(grant)]]);
  vi.stubGlobal("sessionStorage", { getItem: (key: string) => tab.get(key) ?? null, clear: () => tab.clear() });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { requests } = fakePlatform(() => json({}));
  await sdkFetch("/projects");
  deleteSessionData();
  await sdkFetch("/projects");
  expect(requests.map(({ headers }) => headers.get("x-zendrel-impersonate"))).toEqual(["g", null]);
});
