// @vitest-environment happy-dom
import { act, type ReactNode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { EngineAuthFlow } from "@/lib/engines/auth-flow";
import { AppStoreProvider } from "@/store";
import { installFakeBackend } from "@/store/fake-backend";
import { button, click, renderPage, type } from "@/ui/test-page";
import { DeviceCodeSignIn } from "./device-code-sign-in";
import { PasteCodeSignIn } from "./paste-code-sign-in";

const PATH = "/api/instances/team%2Fcodex%231/auth";
const STATUS = `GET ${PATH}/status?flowId=f%201`;

let backend: ReturnType<typeof installFakeBackend>;
let page: Awaited<ReturnType<typeof renderPage>>;
beforeEach(() => {
  vi.useFakeTimers();
  backend = installFakeBackend();
});
afterEach(async () => {
  await page.unmount();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const open = async (panel: ReactNode) => {
  page = await renderPage(<AppStoreProvider>{panel}</AppStoreProvider>);
};
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const text = () => document.body.textContent;
const pending = (route: string) => backend.requests.filter((request) => request.route === route);

/** Responds to the only pending request to the route. */
async function respond(route: string, json: object, status = 200) {
  const [request, ...others] = pending(route);
  expect([request?.route, others]).toEqual([route, []]);
  if (request) backend.requests.splice(backend.requests.indexOf(request), 1);
  await act(async () => request?.respond(json, status));
  return request?.body;
}

function waiting(fields: Partial<EngineAuthFlow> = {}) {
  const authorizationUrl = "https://auth.openai.com/codex/device";
  const expiresAt = new Date(Date.now() + 60_000).toISOString();
  return { auth: { phase: "waiting", flowId: "f 1", authorizationUrl, userCode: "ABCD-1234", expiresAt, ...fields } };
}

async function startDeviceSignIn(fields?: Partial<EngineAuthFlow>): Promise<void> {
  await open(<DeviceCodeSignIn instanceId="team/codex#1" />);
  await click(button("Connect ChatGPT"));
  await click(button("Getting your sign-in code…"));
  await respond(`POST ${PATH}/start`, waiting(fields));
}

test("a device sign-in polls on after a server error, and ends when the server no longer knows it", async () => {
  await startDeviceSignIn();
  await pass(1999);
  expect(pending(STATUS)).toEqual([]);
  await pass(1);
  await respond(STATUS, { error: "Out of order" }, 500);
  expect(text()).toContain("Out of order");
  expect(text()).toContain("ABCD-1234");
  await pass(2000);
  await respond(STATUS, waiting());
  expect(text()).not.toContain("Out of order");
  await pass(2000);
  await respond(STATUS, { error: "No such flow" }, 404);
  expect(text()).toContain("This sign-in session is no longer available.");
  await pass(60_000);
  expect(pending(STATUS)).toEqual([]);
  button("Connect ChatGPT");
});

test("a status that arrives after the code has expired changes nothing", async () => {
  await startDeviceSignIn({ expiresAt: new Date(Date.now() + 2500).toISOString() });
  await pass(2000);
  await pass(500);
  expect(text()).toContain("This code expired.");
  await respond(STATUS, { auth: { ...waiting().auth, phase: "succeeded" } });
  expect(text()).toContain("This code expired.");
  expect(backend.requests.filter(({ route }) => route.endsWith("/refresh-models"))).toEqual([]);
});

test.each<Partial<EngineAuthFlow>>([
  { authorizationUrl: "https://auth.openai.com.example/codex/device" },
  { authorizationUrl: "javascript:alert(1)" },
  { userCode: "abcd-1234" },
  { userCode: undefined },
])("the challenge %j is rejected, and can be cancelled", async (fields) => {
  await startDeviceSignIn(fields);
  expect(text()).toContain("Codex did not return a valid OpenAI sign-in link and code.");
  expect(document.querySelector("a")).toBeNull();
  await click(button("Cancel sign-in"));
  await pass(10_000); // polling is suspended
  await click(button("Cancelling…"));
  expect(await respond(`POST ${PATH}/cancel`, {})).toEqual({ flowId: "f 1" });
  expect(text()).toContain("Sign-in cancelled.");
  expect(pending(STATUS)).toEqual([]);
});

test("a pasted code whose sign-in is already over takes the result from the server", async () => {
  await open(<PasteCodeSignIn instanceId="team/codex#1" />);
  await click(button("Sign in to Claude"));
  await respond(`POST ${PATH}/start`, waiting({ authorizationUrl: "https://claude.ai/login?a=1" }));
  expect(document.querySelector("a")?.href).toBe("https://claude.ai/login?a=1");
  await type(" 1234567 ");
  expect(button("Finish sign-in")).toHaveProperty("disabled", true);
  await type(" 12345678 ");
  await click(button("Finish sign-in"));
  expect(await respond(`POST ${PATH}/complete`, {}, 410)).toEqual({ flowId: "f 1", code: "12345678" });
  await respond(STATUS, { auth: { ...waiting().auth, phase: "succeeded" } });
  expect(text()).toContain("Claude connected.");
  await respond("GET /api/instances", { instances: [] });
  await respond("POST /api/instances/team%2Fcodex%231/refresh-models", { instances: [] });
});
