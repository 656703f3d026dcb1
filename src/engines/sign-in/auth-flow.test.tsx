// @vitest-environment happy-dom
import { act, type ReactNode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { EngineAuthFlow } from "@/lib/engines/auth-flow";
import { AppStoreProvider } from "@/store";
import { installFakeBackend } from "@/store/fake-backend";
import { button, click, fill, renderPage } from "@/ui/test-page";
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

const renderPanel = async (panel: ReactNode) => {
  page = await renderPage(<AppStoreProvider>{panel}</AppStoreProvider>);
};
const advanceTime = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const pageText = () => document.body.textContent;
const pendingRequests = (route: string) => backend.requests.filter((request) => request.route === route);

/** Responds to the only pending request to the route. */
async function respondTo(route: string, json: object, status = 200) {
  const [request, ...others] = pendingRequests(route);
  expect([request?.route, others]).toEqual([route, []]);
  if (request) backend.requests.splice(backend.requests.indexOf(request), 1);
  await act(async () => request?.respond(json, status));
  return request?.body;
}

function waitingFlow(fields: Partial<EngineAuthFlow> = {}) {
  const authorizationUrl = "https://auth.openai.com/codex/device";
  const expiresAt = new Date(Date.now() + 60_000).toISOString();
  return { auth: { phase: "waiting", flowId: "f 1", authorizationUrl, userCode: "ABCD-1234", expiresAt, ...fields } };
}

async function startDeviceSignIn(fields?: Partial<EngineAuthFlow>): Promise<void> {
  await renderPanel(<DeviceCodeSignIn instanceId="team/codex#1" />);
  await click(button("Connect ChatGPT"));
  await click(button("Getting your sign-in code…"));
  await respondTo(`POST ${PATH}/start`, waitingFlow(fields));
}

test("a device sign-in polls on after a server error, and ends when the server no longer knows it", async () => {
  await startDeviceSignIn();
  await advanceTime(1999);
  expect(pendingRequests(STATUS)).toEqual([]);
  await advanceTime(1);
  await respondTo(STATUS, { error: "Out of order" }, 500);
  expect(pageText()).toContain("Out of order");
  expect(pageText()).toContain("ABCD-1234");
  await advanceTime(2000);
  await respondTo(STATUS, waitingFlow());
  expect(pageText()).not.toContain("Out of order");
  await advanceTime(2000);
  await respondTo(STATUS, { error: "No such flow" }, 404);
  expect(pageText()).toContain("This sign-in session is no longer available.");
  await advanceTime(60_000);
  expect(pendingRequests(STATUS)).toEqual([]);
  button("Connect ChatGPT");
});

test("a status that arrives after the code has expired changes nothing", async () => {
  await startDeviceSignIn({ expiresAt: new Date(Date.now() + 2500).toISOString() });
  await advanceTime(2000);
  await advanceTime(500);
  expect(pageText()).toContain("This code expired.");
  await respondTo(STATUS, { auth: { ...waitingFlow().auth, phase: "succeeded" } });
  expect(pageText()).toContain("This code expired.");
  expect(backend.requests.filter(({ route }) => route.endsWith("/refresh-models"))).toEqual([]);
});

test.each<Partial<EngineAuthFlow>>([
  { authorizationUrl: "https://auth.openai.com.example/codex/device" },
  { authorizationUrl: "javascript:alert(1)" },
  { userCode: "abcd-1234" },
  { userCode: undefined },
])("the challenge %j is rejected, and can be cancelled", async (fields) => {
  await startDeviceSignIn(fields);
  expect(pageText()).toContain("Codex did not return a valid OpenAI sign-in link and code.");
  expect(document.querySelector("a")).toBeNull();
  await click(button("Cancel sign-in"));
  await advanceTime(10_000); // polling is suspended
  await click(button("Cancelling…"));
  expect(await respondTo(`POST ${PATH}/cancel`, {})).toEqual({ flowId: "f 1" });
  expect(pageText()).toContain("Sign-in cancelled.");
  expect(pendingRequests(STATUS)).toEqual([]);
});

test("a pasted code whose sign-in is already over takes the result from the server", async () => {
  await renderPanel(<PasteCodeSignIn instanceId="team/codex#1" />);
  await click(button("Sign in to Claude"));
  await respondTo(`POST ${PATH}/start`, waitingFlow({ authorizationUrl: "https://claude.ai/login?a=1" }));
  expect(document.querySelector("a")?.href).toBe("https://claude.ai/login?a=1");
  await fill(" 1234567 ");
  expect(button("Finish sign-in")).toHaveProperty("disabled", true);
  await fill(" 12345678 ");
  await click(button("Finish sign-in"));
  expect(await respondTo(`POST ${PATH}/complete`, {}, 410)).toEqual({ flowId: "f 1", code: "12345678" });
  await respondTo(STATUS, { auth: { ...waitingFlow().auth, phase: "succeeded" } });
  expect(pageText()).toContain("Claude connected.");
  await respondTo("GET /api/instances", { instances: [] });
  await respondTo("POST /api/instances/team%2Fcodex%231/refresh-models", { instances: [] });
});
