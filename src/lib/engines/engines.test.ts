import { expect, test } from "vitest";
import { allowedSignInUrl, codexDeviceUrl } from "./sign-in-address";

test.each([
  ["https://AUTH.openai.com/codex/device/", "https://auth.openai.com/codex/device"],
  ["https://auth.openai.com/codex/device?code=1", null],
  ["https://auth.openai.com/codex/device#x", null],
  ["https://me@auth.openai.com/codex/device", null],
  ["https://auth.openai.com/codex/device//", null],
  ["https://openai.com/codex/device", null],
  ["/codex/device", null],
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
