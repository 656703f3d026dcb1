import { withAsciiDigits } from "@/lib/language/ascii-digits";
import { parseAmount } from "@/lib/language/parse-amount";
import type { ModelPrice } from "@/lib/records/config";

/** The monthly spend limit and how much of it is spent. */
export interface BudgetStatus {
  readonly spentUsd: number;
  readonly monthlyUsd: number;
  /** The spent percentage of the limit. It can exceed 100. */
  readonly percent: number;
  readonly warn: boolean;
  readonly exceeded: boolean;
}

export function budgetTone(budget: BudgetStatus | null): "quiet" | "warning" | "danger" {
  if (budget?.exceeded) return "danger";
  return budget?.warn ? "warning" : "quiet";
}

type Budget = { readonly monthlyUsd: number; readonly warnAtPercent: number };

/**
 * Parses the monthly limit that the user typed. An empty one means no limit. Returns undefined if a value is not
 * allowed.
 */
export function parseBudget(monthly: string, warnAt: string): Budget | undefined {
  // "1.000" is ambiguous: a thousand in German, one in English.
  if (/^\s*[1-9]\d{0,2}\.\d{3}\s*$/.test(monthly)) return undefined;
  const budget = { monthlyUsd: parseAmount(monthly), warnAtPercent: Number(withAsciiDigits(warnAt)) };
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

/** Parses the price list. Skips rows without a model. If a model is listed twice, the last row counts. */
export function parsePrices(
  rows: readonly PriceRow[],
): { readonly prices: Prices } | { readonly invalidModel: string } {
  const prices = new Map<string, ModelPrice>();
  for (const row of rows) {
    const key = row.key.trim();
    if (key === "") continue;
    const price = {
      inputPerMillion: parseAmount(row.input),
      outputPerMillion: parseAmount(row.output),
      ...(row.cached.trim() !== "" && { cachedInputPerMillion: parseAmount(row.cached) }),
    };
    if (!Object.values(price).every(isPrice)) return { invalidModel: key };
    prices.set(key, price);
  }
  return { prices: Object.fromEntries(prices) };
}

/** Parses a currency code. Returns undefined unless the text consists of three letters. */
export function parseCurrency(text: string): string | undefined {
  const currency = text.trim().toUpperCase();
  return /^[A-Z]{3}$/.test(currency) ? currency : undefined;
}

function isPrice(value: number): boolean {
  return Number.isFinite(value) && value >= 0;
}
