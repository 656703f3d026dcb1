import type { ModelPrice } from "@/lib/records/config";

/** The amount spent of the monthly limit. */
export interface BudgetStatus {
  readonly spentUsd: number;
  readonly monthlyUsd: number;
  /** Above 100 once more than the limit is spent. */
  readonly percent: number;
  readonly warn: boolean;
  readonly exceeded: boolean;
}

export function budgetTone(budget: BudgetStatus | null): "quiet" | "warning" | "danger" {
  if (budget?.exceeded) return "danger";
  return budget?.warn ? "warning" : "quiet";
}

type Budget = { readonly monthlyUsd: number; readonly warnAtPercent: number };

/** Reads the typed limit, where empty means none. Undefined if a value is not allowed. */
export function parseBudget(monthly: string, warnAt: string): Budget | undefined {
  const budget = { monthlyUsd: Number(monthly), warnAtPercent: Number(warnAt) };
  const isValid =
    isPrice(budget.monthlyUsd) &&
    Number.isInteger(budget.warnAtPercent) &&
    budget.warnAtPercent >= 1 &&
    budget.warnAtPercent <= 100;
  return isValid ? budget : undefined;
}

/** One line of the price list, as typed. */
export interface PriceRow {
  readonly key: string;
  readonly input: string;
  readonly output: string;
  readonly cached: string;
}

export const EMPTY_PRICE_ROW: PriceRow = { key: "", input: "", output: "", cached: "" };

type Prices = Readonly<Record<string, ModelPrice>>;

export function priceRowsOf(prices: Prices | undefined): readonly PriceRow[] {
  const rows = Object.entries(prices ?? {}).map(([key, price]) => ({
    key,
    input: String(price.inputPerMillion),
    output: String(price.outputPerMillion),
    cached: String(price.cachedInputPerMillion ?? ""),
  }));
  return rows.length > 0 ? rows : [{ ...EMPTY_PRICE_ROW, key: "default" }];
}

/** Skips rows without a model. For a model that is listed twice, the last row counts. */
export function parsePrices(
  rows: readonly PriceRow[],
): { readonly prices: Prices } | { readonly invalidModel: string } {
  const prices = new Map<string, ModelPrice>();
  for (const row of rows) {
    const key = row.key.trim();
    if (key === "") continue;
    const price = {
      inputPerMillion: Number(row.input),
      outputPerMillion: Number(row.output),
      ...(row.cached.trim() !== "" && { cachedInputPerMillion: Number(row.cached) }),
    };
    if (!Object.values(price).every(isPrice)) return { invalidModel: key };
    prices.set(key, price);
  }
  return { prices: Object.fromEntries(prices) };
}

/** Undefined unless the text is a three-letter code. */
export function parseCurrency(text: string): string | undefined {
  const currency = text.trim().toUpperCase();
  return /^[A-Z]{3}$/.test(currency) ? currency : undefined;
}

function isPrice(value: number): boolean {
  return Number.isFinite(value) && value >= 0;
}
