import { parseOrganizationBranding } from "@shared/organization/branding";
import { afterEach, expect, test, vi } from "vitest";
import { watchOrganization } from "./organization-state";

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

function png(width: number, height: number): string {
  const bytes = Buffer.alloc(33);
  bytes.write("\x89PNG\r\n\x1a\n", 0, "latin1");
  bytes.write("IHDR", 12, "latin1");
  bytes.writeUInt32BE(width, 16);
  bytes.writeUInt32BE(height, 20);
  return `data:image/png;base64,${bytes.toString("base64")}`;
}

const icon = (number: number) => ({ id: String(number).padStart(36, "0"), name: "Owl", image: png(1, 256) });
const icons = (count: number) => Array.from({ length: count }, (_, number) => icon(number));

test.each([
  { name: "a logo and 24 icons", value: { logo: png(256, 1), icons: icons(24) }, kept: 24 },
  { name: "no logo", value: { logo: null, icons: icons(1) }, kept: 1 },
  { name: "a logo that is too wide", value: { logo: png(257, 10), icons: icons(1) }, kept: 0 },
  { name: "25 icons", value: { logo: null, icons: icons(25) }, kept: 0 },
  { name: "an id twice", value: { logo: null, icons: [icon(1), icon(1)] }, kept: 0 },
  { name: "a nameless icon", value: { logo: null, icons: [{ ...icon(1), name: " " }] }, kept: 0 },
  {
    name: "an icon from elsewhere",
    value: { logo: null, icons: [{ ...icon(1), image: "https://a.example/b.png" }] },
    kept: 0,
  },
  { name: "nothing about a logo", value: { icons: icons(1) }, kept: 0 },
])("$name keeps $kept icons", ({ value, kept }) => {
  expect(parseOrganizationBranding(value).icons).toHaveLength(kept);
});

test("an enrolment ends when it expires", async () => {
  vi.useFakeTimers({ now: 0 });
  const state = { status: "connected", organization: { id: "o", name: "Acme" }, expiresAt: 2 ** 31 + 1000 };
  vi.stubGlobal("vyr", { organization: { state: async () => state, onState: () => () => {} } });
  const changed = vi.fn();
  watchOrganization(changed);
  await vi.advanceTimersByTimeAsync(2 ** 31);
  expect(changed).toHaveBeenLastCalledWith({ name: "Acme", branding: undefined });
  await vi.advanceTimersByTimeAsync(1000);
  expect(changed).toHaveBeenLastCalledWith(undefined);
});
