import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { RuntimeMessageInfo } from "@shared/runtime/messages";
import { Hono } from "hono";
import { afterAll, expect, test, vi } from "vitest";
import type { SignedIn } from "../accounts/signed-in";
import type { User } from "../accounts/users";
import { openCollection } from "../records/collection";
import { openLedger } from "./ledger";
import { openUsage } from "./service";

const folder = mkdtempSync(join(tmpdir(), "usage-"));
afterAll(() => rmSync(folder, { recursive: true }));

const reply = (id: string, day: string, cost?: number): RuntimeMessageInfo => ({
  id,
  sessionID: "",
  role: "assistant",
  time: { created: Date.parse(`${day}T12:00Z`) },
  providerID: "zendrel",
  modelID: "harbor",
  cost,
});

test("costs are reported by model, day, bot and thread, and only to their own user", async () => {
  vi.setSystemTime("2026-03-02T23:00Z");
  const ledger = openLedger((name, schema) => openCollection(folder, name, schema));
  const thread = { personId: "ada", projectId: "p", projectName: '=Ada, "A"', sessionId: "s" };
  ledger.add(thread, reply("1", "2026-03-01", 1));
  ledger.add(thread, reply("2", "2026-03-02", 0.5));
  ledger.add(thread, reply("2", "2026-03-02", 2)); // The same reply again, now with its final cost.
  ledger.add(thread, reply("3", "2026-03-02"));
  ledger.add({ ...thread, personId: "ben" }, reply("4", "2026-03-02", 9));

  const app = new Hono<SignedIn>();
  app.use(async (context, next) => {
    context.set("user", { userId: "ada" } as User);
    await next();
  });
  const { api } = openUsage(ledger);
  if (api) app.route("/", api);
  const ask = async (path: string) => (await app.request(path)).json();

  expect(await ask("/billing/credit-breakdown")).toMatchObject({ total: 8, daily: 8 });
  expect(await ask("/usage/cost-summary?from=2026-03-01&to=2026-03-02")).toEqual({
    models: [{ provider: "zendrel", model: "harbor", request_count: 2, cost: 3 }],
    series: [
      { day: "2026-03-01", request_count: 1, total_cost: 1 },
      { day: "2026-03-02", request_count: 1, total_cost: 2 },
    ],
    totals: { request_count: 2, total_cost: 3 },
  });
  expect(await ask("/usage/cost-by-project?from=2026-03-02")).toMatchObject({
    projects: [{ project_id: "p", request_count: 1, session_count: 1, total_cost: 2 }],
  });
  const table = await (await app.request("/usage/session-costs?format=csv&to=2026-03-01")).text();
  expect(table.split("\r\n")[1]).toBe(`s,"'=Ada, ""A""",1,1`);
  vi.useRealTimers();
});
