import { expect, test } from "vitest";
import { buildPairingLink, validPairingKey } from "./pairing-link";

const TOKEN = `pair_${"a".repeat(43)}`;
const REQUIRED = { address: "fe80::1", port: 8810, code: "012345", token: TOKEN };
const keyOf = (first: number, length = 65) => Buffer.alloc(length, 7).fill(first, 0, 1).toString("base64url");

test("the link holds what the other device needs, in a fixed order", () => {
  const endpoint = { priority: 0, kind: "lan", url: "http://[fe80::1]:8810", note: "not for the link" };
  const link = buildPairingLink({
    ...REQUIRED,
    name: " Mara’s laptop ",
    hosts: [" mara.local ", "", "a b", "a,b", "[::1]"],
    endpoints: [endpoint, { ...endpoint, url: "broken" }],
    secretPublicKey: keyOf(4),
  });
  const endpoints = Buffer.from('[{"url":"http://[fe80::1]:8810","kind":"lan","priority":0}]').toString("base64url");
  expect(link).toBe(
    `orvanebot://pair?address=%5Bfe80%3A%3A1%5D%3A8810&token=${TOKEN}&code=012345&name=Mara%E2%80%99s+laptop` +
      `&hosts=mara.local&endpoints=${endpoints}&secretKey=${keyOf(4)}`,
  );
  const bare = { ...REQUIRED, name: " ", hosts: ["a/b"], endpoints: [], secretPublicKey: "short" };
  expect(buildPairingLink(bare)).toBe(buildPairingLink(REQUIRED));
});

test.each([
  { address: " " },
  { code: "12345" },
  { token: TOKEN.slice(1) },
  { token: TOKEN.slice(0, -1) },
  { port: 0 },
  { port: 65_536 },
])("there is no link with %o", (part) => {
  expect(buildPairingLink({ ...REQUIRED, ...part })).toBeNull();
});

test("the desktop's key is an uncompressed point, written in one way only", () => {
  const key = keyOf(4);
  expect(validPairingKey(key)).toBe(key);
  // Decoding ignores two bits of the last character, so a different text can stand for the same key.
  const other = key.slice(0, -1) + String.fromCharCode(key.charCodeAt(86) + 1);
  expect(Buffer.from(other, "base64url")).toEqual(Buffer.from(key, "base64url"));
  for (const wrong of [other, keyOf(2), keyOf(4, 64), `${key}=`, `${key}A`]) expect(validPairingKey(wrong)).toBeNull();
});
