// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dispatchLocalRoute } from "../router/router";
import { startFakePlatform } from "../runtime/fake-platform";
import { retryWhileComputerWakes } from "../runtime/threads/retry-while-waking";
import { registerPreviewRoutes } from "./previews";
import { normalizeSandboxPath } from "./workspace-files";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann" }),
  getToken: async () => "token",
  onIdentityChange: () => () => {},
}));

registerPreviewRoutes();
beforeEach(() => {
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test.each([
  ["docs/a.txt", "/workspace/docs/a.txt"],
  ["/etc/hosts", "/workspace/etc/hosts"],
  ["/tmp//x", "/tmp/x"],
  ["/tmpx", "/workspace/tmpx"],
  ["C:\\\\work\\x", "/workspace/C:/work/x"],
  [" ", "/workspace"],
])("%s is normalized to %s", (wanted, path) => {
  expect(normalizeSandboxPath(wanted)).toBe(path);
});

test.each(["../etc", "a/../b", "a/..", "..", "a\\..\\b"])("%s is rejected", (wanted) => {
  expect(() => normalizeSandboxPath(wanted)).toThrow("Invalid path");
});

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

test("a file read is retried while the computer wakes, until a deadline", async () => {
  vi.useFakeTimers();
  const asleep = Object.assign(new Error("Bad gateway"), { status: 502 });
  const answers = [asleep, new Error("Runtime not ready (stage: starting)"), "file"];
  const read = retryWhileComputerWakes(async () => {
    const answer = answers.shift();
    if (answer instanceof Error) throw answer;
    return answer;
  });
  await vi.advanceTimersByTimeAsync(6000);
  expect(await read).toBe("file");
  await expect(retryWhileComputerWakes(() => Promise.reject(new Error("No such file")))).rejects.toThrow(
    "No such file",
  );

  const late = expect(retryWhileComputerWakes(() => Promise.reject(asleep))).rejects.toMatchObject({ status: 503 });
  await vi.advanceTimersByTimeAsync(150_000);
  await late;
});
