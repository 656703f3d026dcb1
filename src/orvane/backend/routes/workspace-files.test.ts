// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { normalizeSandboxPath } from "./workspace-files";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann" }),
  getToken: async () => "token",
  onIdentityChange: () => () => {},
}));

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
