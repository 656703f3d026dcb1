/** Formats a token count as "1 token", "950 tokens", "1.2k" or "3M"; undefined below one token. */
export function tokenCountLabel(tokens: number): string | undefined {
  if (!Number.isFinite(tokens) || tokens < 1) return undefined;
  const whole = Math.trunc(tokens);
  if (whole < 1000) return whole === 1 ? "1 token" : `${whole} tokens`;
  const tenthsOfThousands = Math.round(tokens / 100);
  if (tenthsOfThousands < 10_000) return `${tenthsOfThousands / 10}k`;
  return `${Math.round(tokens / 100_000) / 10}M`;
}
