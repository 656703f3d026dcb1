import { expect, test } from "vitest";
import { allowedSignInUrl, codexDeviceUrl, isDeviceCode, secureSignInUrl } from "./sign-in-address";

test.each([
  ["https://AUTH.openai.com/codex/device/", "https://auth.openai.com/codex/device"],
  ["https://auth.openai.com/codex/device?code=1", null],
  ["https://auth.openai.com/codex/device#x", null],
  ["https://me@auth.openai.com/codex/device", null],
  ["https://auth.openai.com/codex/device//", null],
  ["https://auth.openai.com:8443/codex/device", null],
  ["http://auth.openai.com/codex/device", null],
  ["https://openai.com/codex/device", null],
  ["/codex/device", null],
  [null, null],
])("the device page %s opens as %s", (address, opened) => {
  expect(codexDeviceUrl(address)).toBe(opened);
});

test.each([
  ["https://Claude.ai/oauth?a=1", "https://claude.ai/oauth?a=1"],
  ["https://login.claude.com/", "https://login.claude.com/"],
  ["http://claude.ai/", null],
  ["https://evilclaude.ai/", null],
  ["https://claude.ai.example/", null],
  ["https://claude.ai@example.com/", null],
  ["javascript:alert(1)", null],
])("the sign-in %s opens as %s", (address, opened) => {
  expect(allowedSignInUrl(address)).toBe(opened);
});

test("a sign-in page on any host must use https, without a user name", () => {
  const addresses = ["https://accounts.example/", "http://accounts.example/", "https://a@b.example/", "javascript:1"];
  expect(addresses.map(secureSignInUrl)).toEqual(["https://accounts.example/", null, null, null]);
});

test("a device code is two groups of capitals and digits", () => {
  const codes = ["ABCD-1234", "ABCDEFGH-12345678", "abcd-1234", "ABC-1234", "ABCD-123456789", "ABCD-1234-5678", ""];
  expect(codes.filter(isDeviceCode)).toEqual(["ABCD-1234", "ABCDEFGH-12345678"]);
  expect(isDeviceCode(undefined)).toBe(false);
});
