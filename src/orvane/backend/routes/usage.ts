import { z } from "zod";
import { cloudApi } from "../platform/cloud-api";
import { jsonResponse } from "../router/responses";
import { registerGet } from "../router/router";
import { findBot } from "../runtime/bots/registry";

const DAY_MS = 86_400_000;

const count = z.number().catch(0);
const name = z.string().catch("");

const costSummary = z.object({
  models: z.array(z.object({ provider: name, model: name, request_count: count, cost: count })).catch([]),
  series: z
    .array(z.object({ day: name, request_count: z.number().nullable().catch(null), total_cost: count }))
    .catch([]),
  totals: z.object({ request_count: count, total_cost: count }),
});

const costByProject = z.object({
  projects: z.array(
    z.object({
      project_id: name,
      project_name: name,
      request_count: z.number().optional().catch(undefined),
      session_count: count,
      total_cost: count,
    }),
  ),
});

type CostSummary = z.infer<typeof costSummary>;

interface UsageGroup {
  readonly key: string;
  readonly label: string;
  /** Null if the platform does not report it, which is possible for days. */
  readonly turns: number | null;
  readonly costUsd: number;
}

/** Routes for the workspace's cost reports. */
export function registerUsageRoutes(): void {
  registerGet("/api/usage", async ({ url }) => {
    const from = url.searchParams.get("from") ?? dayOf(Date.now() - 29 * DAY_MS);
    const to = url.searchParams.get("to") ?? dayOf(Date.now());
    const groupBy = url.searchParams.get("groupBy") ?? "bot";
    const range = String(new URLSearchParams({ from, to }));
    const summary = costSummary.parse(await cloudApi.get(`/usage/cost-summary?${range}`));
    const groups = groupsBy(groupBy, summary) ?? (await groupsByBot(range));
    return jsonResponse({
      from,
      to,
      groupBy,
      groups: groups.toSorted((one, other) => other.costUsd - one.costUsd).map(serializeUsageGroup),
      total: serializeUsageGroup({ key: "total", label: "Total", ...usageTotalsOf(summary) }),
      budget: null,
      billing: { currency: "USD" },
    });
  });

  registerGet("/api/usage.csv", async ({ url }) => {
    const [from, to] = ["from", "to"].map((end) => url.searchParams.get(end) ?? "");
    const query = new URLSearchParams({ from: from ?? "", to: to ?? "", format: "csv" });
    const table = await cloudApi.text(`/usage/session-costs?${query}`);
    return new Response(table, { headers: { "content-type": "text/csv; charset=utf-8" } });
  });
}

/** Groups the costs in a summary. Undefined for a grouping that the summary does not support (by bot). */
function groupsBy(groupBy: string, summary: CostSummary): readonly UsageGroup[] | undefined {
  switch (groupBy) {
    case "model":
      return summary.models.map(({ provider, model, request_count: turns, cost: costUsd }) => ({
        key: `${provider}/${model}`,
        label: model,
        turns,
        costUsd,
      }));
    case "engine":
      return groupsByEngine(summary);
    case "day":
      return summary.series.map(({ day, request_count: turns, total_cost: costUsd }) => ({
        key: day,
        label: day,
        turns,
        costUsd,
      }));
    case "user":
      // The platform does not report costs per person.
      return [{ key: "owner", label: "Everyone", ...usageTotalsOf(summary) }];
    default:
      return undefined;
  }
}

function groupsByEngine({ models }: CostSummary): readonly UsageGroup[] {
  const engines = new Map<string, UsageGroup>();
  for (const { provider, request_count: turns, cost } of models) {
    const { turns: earlierTurns, costUsd } = engines.get(provider) ?? { turns: 0, costUsd: 0 };
    const sums = { turns: (earlierTurns ?? 0) + turns, costUsd: costUsd + cost };
    engines.set(provider, { key: provider, label: engineName(provider), ...sums });
  }
  return [...engines.values()];
}

async function groupsByBot(range: string): Promise<readonly UsageGroup[]> {
  const { projects } = costByProject.parse(await cloudApi.get(`/usage/cost-by-project?${range}`));
  return projects.map((project) => ({
    key: project.project_id,
    label: findBot(project.project_id)?.project.name ?? project.project_name,
    turns: project.request_count ?? project.session_count,
    costUsd: project.total_cost,
  }));
}

function usageTotalsOf({ totals }: CostSummary): Pick<UsageGroup, "turns" | "costUsd"> {
  return { turns: totals.request_count, costUsd: totals.total_cost };
}

/** Converts a group to the API's format. Token counts are 0, because the platform reports only costs. */
function serializeUsageGroup({ key, label, turns, costUsd }: UsageGroup): object {
  return { key, label, turns, input: 0, output: 0, cachedInput: 0, costUsd, unpriced: 0, billableUsd: costUsd };
}

function engineName(provider: string): string {
  return provider === "zendrel" ? "Orvane" : provider;
}

function dayOf(time: number): string {
  return new Date(time).toISOString().slice(0, 10);
}
