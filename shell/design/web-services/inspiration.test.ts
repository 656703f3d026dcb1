import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { InspirationKind } from "@shared/design/inspiration";
import { afterEach, beforeEach, expect, test } from "vitest";
import { createInspiration, type PlatformSignIn } from "./inspiration";

const SIGN_IN: PlatformSignIn = { apiUrl: "http://platform", accessToken: "token" };
const KEY = "key-0123456789.a";

let folder: string;
let stored: Map<string, string>;
let sent: { address: string; authorization: string | null; body: Record<string, unknown> }[];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "inspiration-"));
  stored = new Map();
  sent = [];
});
afterEach(() => rmSync(folder, { recursive: true }));

function openInspiration({
  environment = {},
  signIn = null as PlatformSignIn | null,
  answer = {} as unknown,
  status = 200,
  hasAddress = true,
} = {}) {
  return createInspiration({
    secrets: {
      get: async (name) => stored.get(String(name)) ?? null,
      set: async (name, value) => void stored.set(String(name), String(value)),
    },
    environment,
    dotenvFile: join(folder, ".env.local"),
    serviceUrl: hasAddress ? "https://screens/api/v1" : undefined,
    signIn: async () => signIn,
    async request(address, init) {
      const { headers } = new Request(address, init);
      sent.push({ address, authorization: headers.get("authorization"), body: JSON.parse(String(init?.body)) });
      return Response.json(answer, { status });
    },
  });
}

test("a key from the environment or the development file is stored, and is sent to the service alone", async () => {
  expect(await openInspiration().available()).toBe(false);
  writeFileSync(join(folder, ".env.local"), "ORVANE_MOBBIN_API_SECRET=fifteen-letters\n");
  expect(await openInspiration().available()).toBe(false);
  writeFileSync(join(folder, ".env.local"), `A=1\r\n ORVANE_MOBBIN_API_SECRET = "${KEY}" \r\nB=2`);
  expect(await openInspiration().available()).toBe(true);
  rmSync(join(folder, ".env.local"));
  const inspiration = openInspiration({ signIn: SIGN_IN, environment: { ORVANE_MOBBIN_API_SECRET: "another" } });
  await inspiration.search({ kind: "screens", query: "x" });
  expect(sent).toMatchObject([{ address: "https://screens/api/v1/screens/search", authorization: `Bearer ${KEY}` }]);
});

test.each<[object, object]>([
  [
    { query: ` ${"q".repeat(600)}`, exclude: [1, "a", "b".repeat(80)], page: 3, mode: "deep", platform: "web" },
    { query: "q".repeat(500), limit: 24, mode: "deep", platform: "web", exclude_screen_ids: ["a"] },
  ],
  [
    { query: "x", kind: "sections", page: 99, platform: "ios", mode: "deep" },
    { query: "x", limit: 24, page: 20 },
  ],
  [
    { query: "x", kind: "flows", page: "no" },
    { query: "x", limit: 6, page: 1, platform: "ios" },
  ],
])("without a key, a search goes through the platform", async (search, body) => {
  await openInspiration({ signIn: SIGN_IN }).search(search);
  const common = { image_format: "webp", output_destination: "design_tool" };
  expect(sent).toEqual([
    {
      address: "http://platform/v1/design/inspiration/search",
      authorization: "Bearer token",
      body: { kind: "kind" in search ? search.kind : "screens", body: { ...common, ...body } },
    },
  ]);
});

test.each<[number, unknown, string]>([
  [429, {}, "Too many searches. Wait a minute and try again."],
  [409, { error: { code: "mobbin_not_connected", message: "x" } }, "Mobbin isn't connected right now."],
  [400, { error: { message: "Bad words" }, message: "y" }, "Bad words"],
  [400, { error: "Bad", message: "Worse" }, "Worse"],
  [400, { error: "Bad" }, "Bad"],
  [500, null, "Search answered 500"],
  [200, null, "The search ended early"],
])("a search that fails with %i %j says “%s”", async (status, answer, message) => {
  await expect(openInspiration({ signIn: SIGN_IN, status, answer }).search({ query: "x" })).rejects.toThrow(message);
});

test("nothing is sent without words, a sign-in or the address that the key is for", async () => {
  await expect(openInspiration({ signIn: SIGN_IN }).search({ query: " " })).rejects.toThrow(
    "Type what you're looking for",
  );
  await expect(openInspiration().search({ query: "x" })).rejects.toThrow("Sign in to Orvane to use Inspiration");
  const keyed = openInspiration({ environment: { ORVANE_MOBBIN_API_SECRET: KEY }, signIn: SIGN_IN, hasAddress: false });
  await expect(keyed.search({ query: "x" })).rejects.toThrow("Set ORVANE_MOBBIN_API_URL");
  expect(sent).toEqual([]);
});

test("results of each kind get one shape", async () => {
  const search = (kind: InspirationKind, answer: object) =>
    openInspiration({ signIn: SIGN_IN, answer }).search({ kind, query: "x" });
  const image = "https://pictures/1.png";
  expect(
    await search("screens", { screens: [{ id: 7, app_name: "App", image_url: image }, { name: "no id" }] }),
  ).toEqual({
    kind: "screens",
    hasMore: true,
    items: [{ id: "7", kind: "screen", name: "App", platform: null, url: null, image }],
  });
  expect((await search("screens", { screens: [], has_next_page: true })).hasMore).toBe(false);
  expect(
    (await search("sections", { sections: [{ id: "s", site_name: "Site", image_url: "http://x" }] })).items,
  ).toEqual([{ id: "s", kind: "section", name: "Site", platform: "web", url: null, image: null }]);
  const screens = [{ screen_id: 1, image_url: image, position: 2 }];
  const flows = [{ id: "f", app_name: "App", name: "Checkout", screens }, { id: "g" }];
  const found = await search("flows", { flows, has_next_page: true });
  expect(found.hasMore).toBe(true);
  expect(found.items.map(({ name, image: shown }) => [name, shown])).toEqual([
    ["App · Checkout", image],
    ["Flow", null],
  ]);
  expect(found.items[0]?.screens).toEqual([{ id: "1", image, position: 2 }]);
});
