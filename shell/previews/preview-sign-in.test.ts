import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PreviewSignIn } from "./preview-sign-in";

beforeEach(() => vi.spyOn(console, "info").mockReturnValue());
afterEach(() => vi.restoreAllMocks());

test("the token is added only to requests to the preview proxy", () => {
  const previews = new PreviewSignIn();
  expect(previews.arm("https://api.example.com/v1/", "old")).toBe("https://api.example.com/v1/p/");
  previews.arm("https://api.example.com/v1", "new");
  const tokenFor = (address: string, headers = {}) => previews.headerFor(address, new Headers(headers))?.value;
  expect(tokenFor("https://api.example.com/v1/p/box/3000/")).toBe("Bearer new");
  expect(tokenFor("https://api.example.com/v1/p/box/3000/", { Authorization: "own" })).toBeUndefined();
  expect(tokenFor("https://api.example.com/v1/projects")).toBeUndefined();
  expect(tokenFor("https://api.example.com.evil.org/v1/p/box/")).toBeUndefined();
});

test.each(["http://api.example.com/v1", "ftp://localhost/v1", "nonsense", 5])("no token is sent to %s", (platform) => {
  expect(new PreviewSignIn().arm(platform, "token")).toBeUndefined();
});
