import { currentLanguage } from "@/lib/language/translate";

const CREDITS_PER_DOLLAR = 100;

/** A balance below this many US dollars counts as low. */
export const LOW_CREDITS_THRESHOLD = 1;

export function dollarsToCredits(amount: number): number {
  return Number.isFinite(amount) ? Math.round(amount * CREDITS_PER_DOLLAR) || 0 : 0;
}

/** Formats an amount as "$12.30", or as the current language writes it. A non-finite amount is shown as zero. */
export function formatUsd(amount: number, fractionDigits = 2): string {
  return (Number.isFinite(amount) ? amount : 0).toLocaleString(currentLanguage(), {
    style: "currency",
    currency: "USD",
    currencyDisplay: "narrowSymbol",
    minimumFractionDigits: fractionDigits,
    maximumFractionDigits: fractionDigits,
  });
}
