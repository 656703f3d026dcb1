// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { beforeEach, expect, test, vi } from "vitest";

const TOKEN = "orvane_pat_0123456789abcdef";
const SESSION = { expires_at: Date.now() / 1000 + 3600, user: { id: "u1", email: "ada@example.com" } };

/** Fake responses by path suffix. A list supplies its responses in order. */
type FakeResponses = Record<string, Response | Promise<Response> | Error | (Response | Error)[]>;

let requestedPaths: string[] = [];

function startFakeServer(responses: FakeResponses): void {
  requestedPaths = [];
  vi.stubGlobal("fetch", async (address: string) => {
    const path = new URL(address).pathname;
    requestedPaths.push(path);
    const found = Object.entries(responses).find(([end]) => path.endsWith(end))?.[1];
    const response = Array.isArray(found) ? found.shift() : found;
    if (!response) throw new Error(`No fake response for ${path}`);
    if (response instanceof Error) throw response;
    return (await response).clone();
  });
}

const meResponse = (authType: string, status = 200) =>
  Response.json({ user_id: "u1", email: "ada@example.com", token_context: { auth_type: authType } }, { status });
const session = (number: number) =>
  Response.json({ ...SESSION, access_token: `access-${number}`, refresh_token: `refresh-${number}` });

const refreshCount = () => requestedPaths.filter((path) => path.endsWith("/refresh")).length;

/** Imports the modules afresh, as after a page load. */
async function loadPage() {
  vi.resetModules();
  return { ...(await import("./identity")), ...(await import("./email-sign-in")) };
}

beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal("indexedDB", new IDBFactory());
});

test("joining a team replaces the accounts of the signed-in user, and never the user", async () => {
  const meOf = (userId: string, role: string) =>
    Response.json({ user_id: userId, accounts: [{ account_id: "a", name: "A", role }] });
  startFakeServer({ "/accounts/me": [meOf("u1", "owner"), meOf("u1", "member"), meOf("u2", "owner")] });
  const page = await loadPage();
  await page.signInWithPat(TOKEN);
  for (const _ of ["joined", "another user's response"]) {
    await page.refreshAccounts();
    expect(page.currentIdentity()).toMatchObject({ userId: "u1", accounts: [{ role: "member" }] });
  }
});

test("a token is validated before any request and stored encrypted, and its rejection signs out", async () => {
  startFakeServer({ "/accounts/me": meResponse("service_account") });
  const page = await loadPage();
  expect(await page.signInWithPat("orvane_pat_tooshort")).toEqual({
    ok: false,
    error: "That does not look like an Orvane personal access token",
  });
  expect(requestedPaths).toEqual([]);
  expect(await page.signInWithPat(`  ${TOKEN} `)).toEqual({ ok: true });
  expect(JSON.stringify(localStorage)).not.toContain("0123456789");

  const reloaded = await loadPage();
  expect(await reloaded.restoreIdentity()).toMatchObject({ kind: "pat", userId: "u1" });

  startFakeServer({ "/accounts/me": meResponse("pat", 401) });
  const rejected = await loadPage();
  localStorage.setItem("orvane.ide.chat-cache.v1", "[]");
  const signOutStep = vi.fn(async () => {});
  rejected.onBeforeSignOut(signOutStep);
  expect(await rejected.restoreIdentity()).toBeUndefined();
  expect(signOutStep).toHaveBeenCalledWith(true);
  expect(localStorage.getItem("orvane.ide.chat-cache.v1")).toBeNull();
  expect(rejected.identityProblem()).toBeUndefined();
  startFakeServer({ "/accounts/me": meResponse("pat") });
  expect(await (await loadPage()).restoreIdentity()).toBeUndefined();
});

test("a sign-out by token survives a crash of the browser, which undoes the last changes in localStorage", async () => {
  startFakeServer({ "/accounts/me": meResponse("pat") });
  const page = await loadPage();
  await page.signInWithPat(TOKEN);
  const before = { ...localStorage };
  await page.signOut();
  for (const [key, text] of Object.entries(before)) localStorage.setItem(key, text);
  expect(await (await loadPage()).restoreIdentity()).toBeUndefined();
});

test("a token that an earlier version stored in localStorage stays signed in and leaves it", async () => {
  startFakeServer({ "/accounts/me": meResponse("pat") });
  localStorage.setItem("orvanebot.pat", TOKEN);
  expect(await (await loadPage()).restoreIdentity()).toMatchObject({ userId: "u1" });
  expect(localStorage.getItem("orvanebot.pat")).toBeNull();
  const page = await loadPage();
  expect(await page.restoreIdentity()).toMatchObject({ userId: "u1" });
  localStorage.setItem("orvanebot.pat", TOKEN); // a crash of the browser has undone the removal
  await page.signOut();
  expect(await (await loadPage()).restoreIdentity()).toBeUndefined();
});

test("an unreachable platform reports an error and does not delete the credential", async () => {
  startFakeServer({ "/accounts/me": meResponse("pat") });
  await (await loadPage()).signInWithPat(TOKEN);
  startFakeServer({ "/accounts/me": new Response("<html>", { status: 200 }) });
  const page = await loadPage();
  expect(await page.restoreIdentity()).toBeUndefined();
  expect(page.identityProblem()).toBe(
    "Orvane is unreachable right now (the network answered with something other than Orvane). Check your connection and try again.",
  );
  startFakeServer({ "/accounts/me": meResponse("pat") });
  expect(await (await loadPage()).restoreIdentity()).toMatchObject({ userId: "u1" });
});

test("sign-in fails with an explanation if the browser cannot store the credential", async () => {
  vi.spyOn(indexedDB, "open").mockImplementation(() => {
    throw new Error("denied");
  });
  const failure = { ok: false, error: expect.stringContaining("keeps no data") };
  startFakeServer({ "/verify": session(1), "/accounts/me": meResponse("pat"), "/sign-out": Response.json({}) });
  const page = await loadPage();
  expect(await page.signInWithPat(TOKEN)).toEqual(failure);
  expect(await page.finishEmailSignIn("ada@example.com", "123456")).toEqual(failure);
  expect(requestedPaths).toContain("/sign-in/sign-out");
  expect(localStorage).toHaveLength(0);
  vi.restoreAllMocks();
});

test("a code that was accepted is not sent again if only the platform did not respond", async () => {
  startFakeServer({ "/verify": [session(1)], "/accounts/me": [new Error("offline"), meResponse("session")] });
  const page = await loadPage();
  expect(await page.finishEmailSignIn("ada@example.com", "123456")).toMatchObject({ ok: false });
  expect(await page.finishEmailSignIn("ada@example.com", "123 456")).toEqual({ ok: true });
});

test("concurrent recoveries share one refresh, and only a rejection signs out", async () => {
  startFakeServer({ "/verify": session(1), "/accounts/me": meResponse("session"), "/refresh": [session(2)] });
  const page = await loadPage();
  expect(await page.finishEmailSignIn("ada@example.com", " 123456 ")).toEqual({ ok: true });
  expect(await Promise.all([page.recoverAuth(), page.recoverAuth()])).toEqual([true, true]);
  expect(refreshCount()).toBe(1);
  expect(await page.getToken()).toBe("access-2");

  vi.useFakeTimers({ toFake: ["setTimeout"] });
  startFakeServer({
    "/accounts/me": meResponse("session"),
    "/refresh": new Error("offline"),
    "/sign-out": Response.json({}),
  });
  const offline = await loadPage();
  await offline.restoreIdentity();
  expect(await offline.recoverAuth()).toBe(false);
  expect(offline.currentIdentity()).toBeDefined();
  await vi.advanceTimersByTimeAsync(5000);
  startFakeServer({ "/refresh": Response.json({ message: "ended" }, { status: 401 }), "/sign-out": Response.json({}) });
  expect(await offline.recoverAuth()).toBe(false);
  expect(offline.currentIdentity()).toBeUndefined();
  vi.useRealTimers();
});

test("while the sign-in service is unreachable, requests go on with the old session and do not queue for it", async () => {
  startFakeServer({
    "/verify": session(1),
    "/accounts/me": meResponse("session"),
    "/refresh": new Error("offline"),
  });
  vi.useFakeTimers({ toFake: ["setTimeout", "Date"] });
  const page = await loadPage();
  await page.finishEmailSignIn("ada@example.com", "123456");
  vi.setSystemTime(Date.now() + 3_600_000);
  expect(await Promise.all([page.getToken(), page.getToken()])).toEqual(["access-1", "access-1"]);
  expect([await page.getToken(), refreshCount()]).toEqual(["access-1", 1]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect([await page.getToken(), refreshCount()]).toEqual(["access-1", 2]);
  vi.useRealTimers();
});

test("with a clock that is two hours ahead, the session is refreshed now and then, not for each request", async () => {
  startFakeServer({ "/verify": session(1), "/accounts/me": meResponse("session"), "/refresh": [session(2)] });
  vi.useFakeTimers({ toFake: ["Date"] });
  vi.setSystemTime(Date.now() + 7_200_000);
  const page = await loadPage();
  await page.finishEmailSignIn("ada@example.com", "123456");
  expect([await page.getToken(), refreshCount()]).toEqual(["access-1", 0]);
  vi.setSystemTime(Date.now() + 3_000_000);
  expect([await page.getToken(), await page.getToken(), refreshCount()]).toEqual(["access-2", "access-2", 1]);
  vi.useRealTimers();
});

test("a refreshed session that can't be stored on a full disk stays in use", async () => {
  const responses = [session(2), session(3), session(4)];
  startFakeServer({ "/verify": session(1), "/accounts/me": meResponse("session"), "/refresh": responses });
  const request = vi.fn(fetch);
  vi.stubGlobal("fetch", request);
  vi.useFakeTimers({ toFake: ["Date"] });
  const page = await loadPage();
  await page.finishEmailSignIn("ada@example.com", "123456");
  const put = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("The disk is full", "QuotaExceededError");
  });
  for (const token of ["access-2", "access-3", "access-4"]) {
    if (token === "access-4") put.mockRestore();
    vi.setSystemTime(Date.now() + 3_600_000);
    await new Promise((resolve) => setTimeout(resolve)); // the last refresh is shared until the next task
    expect(await page.getToken()).toBe(token);
  }
  const spentTokens = request.mock.calls.flatMap(([address, init]) =>
    String(address).endsWith("/refresh") ? JSON.parse(String(init?.body)).refresh_token : [],
  );
  expect(spentTokens).toEqual(["refresh-1", "refresh-2", "refresh-3"]);
  expect(await (await loadPage()).restoreIdentity()).toMatchObject({ userId: "u1" });
  vi.useRealTimers();
});

test("a session that was ended elsewhere signs out completely once it expires", async () => {
  startFakeServer({
    "/verify": session(1),
    "/accounts/me": meResponse("session"),
    "/refresh": Response.json({ message: "ended" }, { status: 401 }),
    "/sign-out": Response.json({}),
  });
  const page = await loadPage();
  await page.finishEmailSignIn("ada@example.com", "123456");
  localStorage.setItem("orvane.ide.chat-cache.v1", "[]");
  const signOutStep = vi.fn(async () => {});
  page.onBeforeSignOut(signOutStep);
  vi.setSystemTime(Date.now() + 3_600_000);
  expect(await page.getToken()).toBeUndefined();
  await vi.waitFor(() => expect(page.currentIdentity()).toBeUndefined());
  expect(signOutStep).toHaveBeenCalledWith(true);
  expect(localStorage.getItem("orvane.ide.chat-cache.v1")).toBeNull();
  vi.useRealTimers();
});

test("a session that can't be read for a moment ends nothing", async () => {
  startFakeServer({ "/verify": session(1), "/accounts/me": meResponse("session"), "/refresh": session(2) });
  const page = await loadPage();
  await page.finishEmailSignIn("ada@example.com", "123456");
  const signOutStep = vi.fn(async () => {});
  page.onBeforeSignOut(signOutStep);
  const open = vi.spyOn(indexedDB, "open").mockImplementation(() => {
    throw new Error("Connection lost");
  });
  expect(await page.getToken()).toBeUndefined();
  expect(await page.recoverAuth()).toBe(false);
  await vi.waitFor(() => expect(page.currentIdentity()).toBeUndefined()); // the page reloads
  open.mockRestore();
  expect(signOutStep).not.toHaveBeenCalled();
  expect(await (await loadPage()).restoreIdentity()).toMatchObject({ userId: "u1" });
});

test("a tab that was suspended while another one changed the user gets none of the new user's tokens", async () => {
  vi.stubGlobal("BroadcastChannel", undefined); // a suspended tab receives no messages
  startFakeServer({ "/verify": session(1), "/accounts/me": meResponse("session") });
  const suspended = await loadPage();
  await suspended.finishEmailSignIn("ada@example.com", "123456");
  const user = { id: "u2", email: "bo@example.com" };
  const other = { ...SESSION, user, access_token: "access-bo", refresh_token: "refresh-bo" };
  startFakeServer({
    "/verify": Response.json(other),
    "/accounts/me": Response.json({ user_id: "u2", email: user.email }),
  });
  const current = await loadPage();
  await current.finishEmailSignIn(user.email, "123456");
  sessionStorage.setItem("zendrel.impersonation", "the former user's");
  expect(await suspended.getToken()).toBeUndefined();
  await vi.waitFor(() => expect(suspended.currentIdentity()).toBeUndefined());
  expect(await suspended.getToken()).toBeUndefined(); // requests can still run until the page has reloaded
  expect(sessionStorage).toHaveLength(0);
  expect(await current.getToken()).toBe("access-bo");
  vi.unstubAllGlobals();
});

test("a session refresh that ends after the sign-out does not sign in again", async () => {
  let endRefresh = (_response: Response) => {};
  const refresh = new Promise<Response>((resolve) => {
    endRefresh = resolve;
  });
  const responses = { "/verify": session(1), "/accounts/me": meResponse("session"), "/sign-out": Response.json({}) };
  startFakeServer({ ...responses, "/refresh": refresh });
  const page = await loadPage();
  await page.finishEmailSignIn("ada@example.com", "123456");
  const recovery = page.recoverAuth();
  await vi.waitFor(() => expect(requestedPaths).toContain("/sign-in/refresh"));
  await page.signOut();
  endRefresh(session(2));
  await recovery;
  expect(await (await loadPage()).restoreIdentity()).toBeUndefined();
  expect(requestedPaths.filter((path) => path.endsWith("/sign-out"))).toHaveLength(2);
});

test("a sign-out during which the page closes is completed by the next page load", async () => {
  startFakeServer({ "/verify": session(1), "/accounts/me": meResponse("session"), "/sign-out": Response.json({}) });
  const page = await loadPage();
  await page.finishEmailSignIn("ada@example.com", "123456");
  page.onBeforeSignOut(() => new Promise(() => {}));
  void page.signOut();
  expect(await (await loadPage()).restoreIdentity()).toBeUndefined();
  expect(requestedPaths).toContain("/sign-in/sign-out");
  const next = await loadPage();
  expect(await next.finishEmailSignIn("ada@example.com", "234567")).toEqual({ ok: true });
  expect(await (await loadPage()).restoreIdentity()).toMatchObject({ userId: "u1" });
});

test("somebody else's sign-in runs the sign-out steps for a user who was not signed out", async () => {
  startFakeServer({ "/verify": session(1), "/accounts/me": meResponse("session") });
  await (await loadPage()).finishEmailSignIn("ada@example.com", "123456");
  startFakeServer({ "/accounts/me": new Error("offline") });
  const page = await loadPage();
  const signOutStep = vi.fn(async () => {});
  page.onBeforeSignOut(signOutStep);
  await page.restoreIdentity();
  startFakeServer({ "/verify": session(2), "/accounts/me": meResponse("session") });
  await page.finishEmailSignIn("ada@example.com", "234567");
  expect(signOutStep).not.toHaveBeenCalled();
  startFakeServer({ "/verify": session(3), "/accounts/me": Response.json({ user_id: "u2" }) });
  await page.finishEmailSignIn("bo@example.com", "345678");
  expect(signOutStep).toHaveBeenCalledWith(true);
});
