import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPut } from "@/orvane/backend/router/router";
import type { ScriptedState } from "../server/scripted-state";

const SPENT_USD = 41.2;

/** Registers the routes of a workspace that has a spending limit and bills for its models. */
export function registerUsageServer(state: ScriptedState): void {
  const { config } = state;
  state.config = {
    ...config,
    edition: { ...config.edition, features: [...config.edition.features, "budgets", "billing"] },
    budgets: { monthlyUsd: 50, warnAtPercent: 80 },
    billing: { currency: "EUR", prices: { default: { inputPerMillion: 4, outputPerMillion: 18 } } },
  };
  registerPut("/api/config", async ({ body }) => {
    state.config = { ...state.config, ...(await body()) };
    return jsonResponse(state.config);
  });
  registerGet("/api/billing/credits", () =>
    jsonResponse({ total: 18.4, expiring: 10, nonExpiring: 8.4, billingUrl: "https://billing.example.com" }),
  );
  registerGet("/api/usage", ({ url }) => {
    const groups = state.bots.slice(0, 3).map((bot, index) => {
      const costUsd = SPENT_USD / 2 ** (index + 1);
      const tokens = { input: 410_000 / (index + 1), output: 38_000 / (index + 1), cachedInput: 300_000 / (index + 1) };
      return { key: bot.id, label: bot.name, turns: 30 - index * 9, ...tokens, costUsd, billableUsd: costUsd * 1.4 };
    });
    const sumOf = (field: "turns" | "input" | "output" | "costUsd" | "billableUsd") =>
      groups.reduce((total, group) => total + group[field], 0);
    return jsonResponse({
      from: url.searchParams.get("from"),
      to: url.searchParams.get("to"),
      groupBy: url.searchParams.get("groupBy"),
      groups: groups.map((group) => ({ ...group, unpriced: 0 })),
      total: {
        turns: sumOf("turns"),
        input: sumOf("input"),
        output: sumOf("output"),
        costUsd: sumOf("costUsd"),
        billableUsd: sumOf("billableUsd"),
        unpriced: 0,
      },
      budget: budgetStatus(state),
      billing: state.config.billing ?? null,
    });
  });
}

function budgetStatus({ config }: ScriptedState) {
  const { monthlyUsd = 0, warnAtPercent = 80 } = config.budgets ?? {};
  if (monthlyUsd === 0) return null;
  const percent = Math.round((SPENT_USD / monthlyUsd) * 100);
  return { spentUsd: SPENT_USD, monthlyUsd, percent, warn: percent >= warnAtPercent, exceeded: percent >= 100 };
}
