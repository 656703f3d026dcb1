import { saveFile } from "@/lib/files/save-file";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi, responseErrorText } from "@/lib/local-api/local-api";
import type { BudgetStatus } from "./budget/spending-rules";

export const USAGE_GROUPINGS = ["bot", "model", "user", "day", "engine"] as const;
export type UsageGrouping = (typeof USAGE_GROUPINGS)[number];

export const USAGE_GROUPING_LABELS = {
  bot: "usage.history.byBot",
  model: "usage.history.byModel",
  user: "usage.history.byUser",
  day: "usage.history.byDay",
  engine: "usage.history.byEngine",
} as const;

export const USAGE_PERIODS = [
  { period: "month", labelKey: "usage.history.thisMonth" },
  { period: "lastMonth", labelKey: "usage.history.lastMonth" },
  { period: "days30", labelKey: "usage.history.last30Days" },
] as const;

/** A range of UTC days in the form YYYY-MM-DD, both included. */
export interface DateRange {
  readonly from: string;
  readonly to: string;
}

export interface UsageGroup {
  readonly key: string;
  readonly label: string;
  /** Null if it is unknown. */
  readonly turns: number | null;
  readonly input: number;
  readonly output: number;
  readonly cachedInput: number;
  readonly costUsd: number | null;
  readonly billableUsd: number | null;
  /** The number of turns whose engine reported no price. */
  readonly unpriced: number;
}

export interface UsageSummary extends DateRange {
  readonly groupBy: UsageGrouping;
  readonly groups: readonly UsageGroup[];
  readonly total: Omit<UsageGroup, "key" | "label" | "cachedInput">;
  /** The state of the monthly limit. Null if the workspace has none. */
  readonly budget: BudgetStatus | null;
  /** The workspace's sell prices. Null if it has none. */
  readonly billing: object | null;
}

export function usageDateRange(period: string, now = new Date()): DateRange {
  const [year, month, today] = [now.getUTCFullYear(), now.getUTCMonth(), now.getUTCDate()];
  const utcDay = (monthIndex: number, date: number) =>
    new Date(Date.UTC(year, monthIndex, date)).toISOString().slice(0, 10);
  if (period === "lastMonth") return { from: utcDay(month - 1, 1), to: utcDay(month, 0) };
  return { from: utcDay(month, period === "month" ? 1 : today - 29), to: utcDay(month, today) };
}

export function fetchUsageSummary({ from, to }: DateRange, groupBy: UsageGrouping): Promise<UsageSummary> {
  return fetchLocalApi(`/api/usage?${new URLSearchParams({ from, to, groupBy })}`);
}

export function usageRowLabel(grouping: UsageGrouping, { key, label }: Pick<UsageGroup, "key" | "label">): string {
  if (grouping !== "user") return label;
  if (key === "owner") return translate("usage.history.owner");
  if (key === "bot") return translate("usage.history.botToBot");
  return key.startsWith("routine:")
    ? translate("usage.history.routine", { name: label.replace(/^Routine: /, "") })
    : label;
}

export async function downloadUsageCsv(range: DateRange): Promise<void> {
  const response = await fetch(usageCsvUrl(range));
  if (!response.ok) throw new Error((await responseErrorText(response)) ?? `Export failed (${response.status})`);
  saveFile(await response.blob(), `orvane-usage-${range.from}-to-${range.to}.csv`);
}

function usageCsvUrl({ from, to }: DateRange): string {
  return `/api/usage.csv?${new URLSearchParams({ from, to })}`;
}
