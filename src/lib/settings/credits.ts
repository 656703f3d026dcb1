const CREDITS_PER_DOLLAR = 100;

/** Below a dollar the balance is low. */
export const LOW_BALANCE_USD = 1;

export function dollarsToCredits(amount: number): number {
  return Number.isFinite(amount) ? Math.round(amount * CREDITS_PER_DOLLAR) || 0 : 0;
}

/** "1,240", but "12.3k" from ten thousand on. */
export function compactCount(count: number): string {
  if (Math.abs(count) < 10_000) return count.toLocaleString("en-US");
  return `${(count / 1000).toFixed(1).replace(/\.0$/, "")}k`;
}

/** "$12.30"; what is no number is nothing. */
export function formatUsd(amount: number): string {
  const dollars = Number.isFinite(amount) ? amount : 0;
  return dollars.toLocaleString("en-US", { style: "currency", currency: "USD" });
}
