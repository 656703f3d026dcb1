import { Hono } from "hono";
import { currentOwnerId } from "../accounts/memberships";
import type { SignedIn } from "../accounts/signed-in";
import type { User } from "../accounts/users";
import type { Service } from "../platform";
import type { Expense, Ledger } from "./ledger";

/** Each account's daily credit in US dollars. It is not enforced, because the local agent costs nothing. */
const DAILY_CREDITS = 10;

/** The service that reports costs and the remaining daily credit. */
export function openUsage(ledger: Ledger): Service {
  const api = new Hono<SignedIn>();

  function describeCredits(user: User) {
    const today = dayOf(Date.now());
    const spent = totalCost(ledger.ofUser(currentOwnerId(user)).filter(({ at }) => dayOf(at) === today));
    const daily = Math.max(0, DAILY_CREDITS - spent);
    return { total: daily, expiring: 0, non_expiring: 0, daily };
  }

  api.get("/billing/credit-breakdown", (context) => context.json(describeCredits(context.var.user)));

  api.get("/billing/account-state/minimal", (context) =>
    context.json({ plan: "local", can_run: true, credits: describeCredits(context.var.user) }),
  );

  api.get("/usage/cost-summary", (context) => {
    const expenses = filterByDay(context.req.query(), ledger.ofUser(currentOwnerId(context.var.user)));
    return context.json({
      models: groupBy(expenses, ({ provider, model }) => `${provider}/${model}`).map((group) => ({
        provider: group[0].provider,
        model: group[0].model,
        request_count: group.length,
        cost: totalCost(group),
      })),
      series: groupBy(expenses, ({ at }) => dayOf(at)).map((group) => ({
        day: dayOf(group[0].at),
        request_count: group.length,
        total_cost: totalCost(group),
      })),
      totals: { request_count: expenses.length, total_cost: totalCost(expenses) },
    });
  });

  api.get("/usage/cost-by-project", (context) => {
    const expenses = filterByDay(context.req.query(), ledger.ofUser(currentOwnerId(context.var.user)));
    const projects = groupBy(expenses, ({ projectId }) => projectId).map((group) => ({
      project_id: group[0].projectId,
      project_name: group.at(-1)?.projectName,
      request_count: group.length,
      session_count: new Set(group.map(({ sessionId }) => sessionId)).size,
      total_cost: totalCost(group),
    }));
    return context.json({ projects });
  });

  api.get("/usage/session-costs", (context) => {
    const expenses = filterByDay(context.req.query(), ledger.ofUser(currentOwnerId(context.var.user)));
    const rows = groupBy(expenses, ({ sessionId }) => sessionId).map((group) => [
      group[0].sessionId,
      group.at(-1)?.projectName ?? "",
      group.length,
      totalCost(group),
    ]);
    const table = [["session_id", "project_name", "request_count", "total_cost"], ...rows];
    const text = table.map((row) => `${row.map(csvField).join(",")}\r\n`).join("");
    return context.text(text, 200, { "content-type": "text/csv; charset=utf-8" });
  });

  api.get("/usage/session-costs/:sessionId", (context) => {
    const ofAccount = ledger.ofUser(currentOwnerId(context.var.user));
    const expenses = ofAccount.filter(({ sessionId }) => sessionId === context.req.param("sessionId"));
    return context.json({
      total_cost: totalCost(expenses),
      llm_cost: totalCost(expenses),
      compute_cost: 0,
      request_count: expenses.length,
      error_count: expenses.filter(({ hasFailed }) => hasFailed).length,
    });
  });

  return { api };
}

/** Filters expenses by UTC day. `from` and `to` are inclusive. */
function filterByDay({ from, to }: Readonly<Record<string, string>>, expenses: readonly Expense[]): Expense[] {
  return expenses.filter(({ at }) => (!from || dayOf(at) >= from) && (!to || dayOf(at) <= to));
}

type Group = readonly [Expense, ...Expense[]];

function groupBy(expenses: readonly Expense[], keyOf: (expense: Expense) => string): Group[] {
  const groups = new Map<string, [Expense, ...Expense[]]>();
  for (const expense of expenses) {
    const group = groups.get(keyOf(expense));
    if (group) group.push(expense);
    else groups.set(keyOf(expense), [expense]);
  }
  return [...groups.values()];
}

function totalCost(expenses: readonly Expense[]): number {
  return expenses.reduce((sum, { cost }) => sum + cost, 0);
}

function dayOf(time: number): string {
  return new Date(time).toISOString().slice(0, 10);
}

/** Quotes a CSV field. Prefixes text that a spreadsheet would evaluate as a formula. */
function csvField(value: string | number): string {
  if (typeof value === "number") return String(value);
  const text = /^[=+\-@\t\r]/.test(value) ? `'${value}` : value;
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
