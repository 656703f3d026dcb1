import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PreviewSignIn } from "./preview-sign-in";

beforeEach(() => vi.spyOn(console, "info").mockReturnValue());
afterEach(() => vi.restoreAllMocks());

test("the token is added only to requests to the preview proxy", () => {
  const previews = new PreviewSignIn();
  expect(previews.storeToken("https://api.example.com/v1/", "old")).toBe("https://api.example.com/v1/p/");
  previews.storeToken("https://api.example.com/v1", "new");
  const tokenFor = (address: string, headers = {}) => previews.headerFor(address, new Headers(headers))?.value;
  expect(tokenFor("https://api.example.com/v1/p/box/3000/")).toBe("Bearer new");
  expect(tokenFor("https://api.example.com/v1/p/box/3000/", { Authorization: "own" })).toBeUndefined();
  expect(tokenFor("https://api.example.com/v1/projects")).toBeUndefined();
  expect(tokenFor("https://api.example.com.evil.org/v1/p/box/")).toBeUndefined();
});

test.each(["http://api.example.com/v1", "ftp://localhost/v1", "nonsense", 5])("no token is sent to %s", (platform) => {
  expect(new PreviewSignIn().storeToken(platform, "token")).toBeUndefined();
});

test.each([
  "box/8000/zendrel/pty",
  "box/8000?a",
  "box/08000/file",
  "box/%38000/file",
  "box/73536/file",
  "box//8000/file",
  "box%2F8000/3000/file",
  "box/3000/..%2F8000/file",
  "box/3000/%252e%252e%255c8000/file",
  "auth",
])("the token is never added for the runtime's port: %s", (path) => {
  const previews = new PreviewSignIn();
  const prefix = previews.storeToken("https://api.example.com/v1", "token");
  expect(previews.headerFor(prefix + path, new Headers())).toBeUndefined();
});
