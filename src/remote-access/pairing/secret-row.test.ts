import { expect, test } from "vitest";
import { maskSecret } from "./secret-row";

test.each([
  ["abc", "…"],
  ["abcd", "abc…"],
  ["abcdefghij", "abcd…hij"],
  ["abcdefghijklmnop", "abcd…nop"],
  ["abcdefghijklmnopq", "abcdefghij…lmnopq"],
])("%s is masked as %s", (secret, masked) => {
  expect(maskSecret(secret)).toBe(masked);
});
