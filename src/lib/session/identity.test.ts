// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";

const TOKEN = "orvane_pat_0123456789abcdef";
const SESSION = { expires_at: Date.now() / 1000 + 3600, user: { id: "u1", email: "ada@example.com" } };

/** Answers by the beginning of the path; a list gives its answers one after the other. */
type Answers = Record<string, Response | Error | (Response | Error)[]>;

let asked: string[] = [];

function serve(answers: Answers): void {
  asked = [];
  vi.stubGlobal("fetch", async (address: string) => {
    const path = new URL(address).pathname;
    asked.push(path);
    const found = Object.entries(answers).find(([end]) => path.endsWith(end))?.[1];
    const answer = Array.isArray(found) ? found.shift() : found;
    if (!answer) throw new Error(`Nobody answers ${path}`);
    if (answer instanceof Error) throw answer;
    return answer.clone();
  });
}

const person = (authType: string, status = 200) =>
  Response.json({ user_id: "u1", email: "ada@example.com", token_context: { auth_type: authType } }, { status });
const session = (number: number) =>
  Response.json({ ...SESSION, access_token: `access-${number}`, refresh_token: `refresh-${number}` });

/** The module as a freshly loaded page has it. */
async function loadPage() {
  vi.resetModules();
  return { ...(await import("./identity")), ...(await import("./email-sign-in")) };
}

beforeEach(() => localStorage.clear());

test("a token is checked for its form before anybody is asked, kept encrypted, and forgotten once refused", async () => {
  serve({ "/accounts/me": person("service_account") });
  const page = await loadPage();
  expect(await page.signInWithPat("orvane_pat_tooshort")).toEqual({
    ok: false,
    error: "That does not look like a Orvane personal access token",
  });
  expect(asked).toEqual([]);
  expect(await page.signInWithPat(`  ${TOKEN} `)).toEqual({ ok: true });
  expect(JSON.stringify(localStorage)).not.toContain("0123456789");

  const reloaded = await loadPage();
  expect(await reloaded.restoreIdentity()).toMatchObject({ kind: "pat", userId: "u1" });

  serve({ "/accounts/me": person("pat", 401) });
  const refused = await loadPage();
  expect(await refused.restoreIdentity()).toBeUndefined();
  expect(refused.identityProblem()).toBeUndefined();
  expect(localStorage.getItem("orvanebot.pat")).toBeNull();
});

test("a platform that cannot be asked keeps the credential and says why", async () => {
  serve({ "/accounts/me": person("pat") });
  await (await loadPage()).signInWithPat(TOKEN);
  serve({ "/accounts/me": new Response("<html>", { status: 200 }) });
  const page = await loadPage();
  expect(await page.restoreIdentity()).toBeUndefined();
  expect(page.identityProblem()).toBe(
    "Orvane is unreachable right now (the network answered with something other than Orvane). Check your connection and try again.",
  );
  expect(localStorage.getItem("orvanebot.pat")).not.toBeNull();
});

test("a browser that keeps nothing says so, where the sign-in would be gone with the page", async () => {
  vi.spyOn(indexedDB, "open").mockImplementation(() => {
    throw new Error("denied");
  });
  const refusal = { ok: false, error: expect.stringContaining("keeps no data") };
  serve({ "/verify": session(1), "/accounts/me": person("pat"), "/sign-out": Response.json({}) });
  const page = await loadPage();
  expect(await page.signInWithPat(TOKEN)).toEqual(refusal);
  expect(await page.finishEmailSignIn("ada@example.com", "123456")).toEqual(refusal);
  expect(asked).toContain("/sign-in/sign-out");
  expect(localStorage).toHaveLength(0);
  vi.restoreAllMocks();
});

test("calls refused together spend the refresh token once; only a refusal signs out", async () => {
  serve({ "/verify": session(1), "/accounts/me": person("session"), "/refresh": [session(2)] });
  const page = await loadPage();
  expect(await page.finishEmailSignIn("ada@example.com", " 123456 ")).toEqual({ ok: true });
  expect(await Promise.all([page.recoverAuth(), page.recoverAuth()])).toEqual([true, true]);
  expect(asked.filter((path) => path.endsWith("/refresh"))).toHaveLength(1);
  expect(await page.getToken()).toBe("access-2");

  vi.useFakeTimers({ toFake: ["setTimeout"] });
  serve({ "/accounts/me": person("session"), "/refresh": new Error("offline"), "/sign-out": Response.json({}) });
  const offline = await loadPage();
  await offline.restoreIdentity();
  expect(await offline.recoverAuth()).toBe(false);
  expect(offline.currentIdentity()).toBeDefined();
  await vi.advanceTimersByTimeAsync(5000);
  serve({ "/refresh": Response.json({ message: "ended" }, { status: 401 }), "/sign-out": Response.json({}) });
  expect(await offline.recoverAuth()).toBe(false);
  expect(offline.currentIdentity()).toBeUndefined();
  vi.useRealTimers();
});
