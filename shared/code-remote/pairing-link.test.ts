import { expect, test } from "vitest";
import { formatIdePairingLink, type IdePairing, parseIdePairingLink, sameOrigin } from "./pairing-link";

const pairing: IdePairing = {
  v: 1,
  tunnelId: "desk-1",
  psk: "A".repeat(43),
  root: "/home/ada/My files & more/remote+1",
  name: "Ada’s desk = 100 %",
  api: "http://127.0.0.1:4100",
};

const link = (changes: Partial<Record<keyof IdePairing, unknown>> = {}) =>
  formatIdePairingLink({ ...pairing, ...changes } as IdePairing);

test("a written link is read back", () => {
  expect(parseIdePairingLink(` ${link()}\n`)).toEqual(pairing);
  expect(parseIdePairingLink(link().replace("orvanebot://ide-pair", "ORVANEBOT://IDE-PAIR"))).toEqual(pairing);
});

test.each([
  { changes: { v: "1.0" }, read: pairing },
  { changes: { root: "C:/work" }, read: { ...pairing, root: "C:/work" } },
  { changes: { root: "D:\\work" }, read: { ...pairing, root: "D:\\work" } },
  { changes: { name: "" }, read: { ...pairing, name: "Orvane Code" } },
  { changes: { name: "n".repeat(300) }, read: { ...pairing, name: "n".repeat(200) } },
  { changes: { v: 2 } },
  { changes: { psk: "A".repeat(42) } },
  { changes: { psk: "A".repeat(44) } },
  { changes: { psk: `${"A".repeat(42)}=` } },
  { changes: { tunnelId: "desk/../1" } },
  { changes: { root: "work" } },
  { changes: { root: `/${"a".repeat(1024)}` } },
  { changes: { api: "https://api.example/" } },
  { changes: { api: "file:///etc" } },
])("checks a link with $changes", ({ changes, read }) => {
  expect(parseIdePairingLink(link(changes))).toEqual(read);
});

test("the first of two values counts, and broken parts are skipped", () => {
  expect(parseIdePairingLink(`${link()}&tunnel=other&=x&none&bad=%E0%A4%A`)).toEqual(pairing);
  expect(parseIdePairingLink(link().replace("?", ""))).toBeUndefined();
});

test("compares origins", () => {
  expect(sameOrigin("https://Api.example:443", "https://api.example/v1")).toBe(true);
  expect(sameOrigin("http://api.example", "https://api.example")).toBe(false);
  expect(sameOrigin("api.example", "api.example")).toBe(false);
});
