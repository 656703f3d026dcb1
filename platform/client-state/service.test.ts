import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Hono } from "hono";
import { expect, onTestFinished, test } from "vitest";
import type { SignedIn } from "../accounts/signed-in";
import type { User } from "../accounts/users";
import type { Platform } from "../platform";
import { openCollection } from "../records/collection";
import { openClientState } from "./service";

test("a document round-trips unchanged, only its owner can read it, a stale write and too many documents are rejected, and erased bots are removed", async () => {
  const folder = mkdtempSync(join(tmpdir(), "client-state-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const platform = { records: (name, schema) => openCollection(folder, name, schema) } as Platform;
  const app = new Hono<SignedIn>();
  app.use(async (context, next) => {
    context.set("user", { userId: context.req.header("authorization") } as User);
    await next();
  });
  const { api, removeReferences: forget } = openClientState(platform);
  app.route("/", api ?? new Hono<SignedIn>());
  const headers = { authorization: "ada", "content-type": "application/json" };
  const saveDocument = async (value: unknown, base_version: number, key = "bot-prefs") =>
    app.request(`/me/client-state/${key}`, {
      method: "PUT",
      headers,
      body: JSON.stringify({ value, base_version }),
    });

  const value = { z: 1, a: [null, { b: "ü" }], "10": true };
  expect(await (await saveDocument(value, 0)).json()).toEqual({ version: 1 });
  const writes = await Promise.all([saveDocument(value, 1), saveDocument({}, 1)]);
  expect(writes.map(({ status }) => status)).toEqual([200, 409]);
  const readDocument = async (authorization: string) =>
    (await app.request("/me/client-state", { headers: { authorization } })).text();
  expect(await readDocument("ada")).toBe(JSON.stringify({ items: { "bot-prefs": { value, version: 2 } } }));
  expect(await readDocument("eve")).toBe('{"items":{}}');

  const rules = { "kept/rules": "ask", "gone/rules": "allow" };
  await saveDocument({ bots: rules, deleted: { "gone/voice": 1 }, order: ["kept"] }, 2);
  forget?.(new Set(["gone"]));
  const left = { bots: { "kept/rules": "ask" }, deleted: {}, order: ["kept"] };
  expect(JSON.parse(await readDocument("ada"))).toEqual({ items: { "bot-prefs": { value: left, version: 4 } } });

  const statuses = ["rooms", "c", "d", "e", "rooms"].map(
    async (key, index) => (await saveDocument({}, index > 3 ? 1 : 0, key)).status,
  );
  expect(await Promise.all(statuses)).toEqual([200, 200, 200, 413, 200]);
});
