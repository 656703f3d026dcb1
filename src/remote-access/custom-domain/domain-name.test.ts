import { expect, test } from "vitest";
import { normalizeCustomDomain } from "./domain-name";

const LONG_LABEL = "a".repeat(63);

test.each([
  [" Bots.Example.COM. ", "bots.example.com"],
  ["https://bots.example.com/", "bots.example.com"],
  ["büro.example.com", "xn--bro-hoa.example.com"],
  [`${LONG_LABEL}.example.com`, `${LONG_LABEL}.example.com`],
])("%s names the host %s", (text, host) => {
  expect(normalizeCustomDomain(text)).toBe(host);
});

test.each([
  "",
  "bots",
  "bots example.com",
  "http://bots.example.com",
  "bots.example.com:8443",
  "bots.example.com/pair",
  "bots.example.com?a",
  "mara@bots.example.com",
  "bots%2eexample.com",
  "192.0.2.7",
  "[::1]",
  "bots.local",
  "bots.test",
  "-bots.example.com",
  "bots_1.example.com",
  `a${LONG_LABEL}.example.com`,
  `${"bots.".repeat(50)}example`,
  "javascript:alert(1)",
])("%j names none", (text) => {
  expect(normalizeCustomDomain(text)).toBeUndefined();
});
