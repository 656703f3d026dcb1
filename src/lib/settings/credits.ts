const CREDITS_PER_DOLLAR = 100;

/** A balance below this many US dollars counts as low. */
export const LOW_CREDITS_THRESHOLD = 1;

export function dollarsToCredits(amount: number): number {
  return Number.isFinite(amount) ? Math.round(amount * CREDITS_PER_DOLLAR) || 0 : 0;
}

/** Formats an amount as "$12.30". A non-finite amount is shown as zero. */
export function formatUsd(amount: number): string {
  const dollars = Number.isFinite(amount) ? amount : 0;
  return dollars.toLocaleString("en-US", { style: "currency", currency: "USD" });
}
