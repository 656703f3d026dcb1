// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { startFakePlatform } from "../runtime/fake-platform";
import { registerPreviewRoutes } from "./previews";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann" }),
  getToken: async () => "token",
  onIdentityChange: () => () => {},
}));

registerPreviewRoutes();
beforeEach(() => {
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => vi.unstubAllGlobals());

test.each([
  { platform: {}, windowSignsIn: undefined, status: 200, answer: { ok: true, via: "cookie" } },
  { platform: 503, windowSignsIn: undefined, status: 503, answer: { error: "Preview sign-in failed (503)" } },
  { platform: 503, windowSignsIn: true, status: 200, answer: { ok: true, via: "header" } },
  { platform: {}, windowSignsIn: false, status: 200, answer: { ok: true, via: "cookie" } },
])("previews authenticate by header or by cookie: $answer", async ({ platform, windowSignsIn, ...expected }) => {
  startFakePlatform({ "POST /p/auth": platform });
  const previewAuth = async () => {
    if (!windowSignsIn) throw new Error("No such window");
  };
  if (windowSignsIn !== undefined) vi.stubGlobal("vyr", { orvane: { previewAuth } });
  const response = await dispatchLocalRoute(new Request("http://localhost/api/preview/auth", { method: "POST" }));
  expect({ status: response?.status, answer: await response?.json() }).toEqual(expected);
});

test("a platform that never responds is reported", async () => {
  vi.spyOn(AbortSignal, "timeout").mockReturnValueOnce(AbortSignal.abort());
  const respondNever = (_url: string, { signal }: RequestInit) =>
    new Promise((_resolve, reject) => signal?.aborted && reject(signal.reason));
  vi.stubGlobal("fetch", respondNever);
  const response = await dispatchLocalRoute(new Request("http://localhost/api/preview/auth", { method: "POST" }));
  expect(response?.status).toBe(502);
});
