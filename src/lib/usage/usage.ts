import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ThreadUsage, TurnUsage } from "@/lib/records/task";
import { formatUsd } from "@/lib/settings/credits";

export function botUsage({ tasks }: Pick<Bot, "tasks">): ThreadUsage {
  return sumUsage(tasks.map(({ usage }) => usage));
}

/**
 * Adds up usage records. The sum is partial if any record is. It has a cost or a count of cached tokens only if any
 * record has one.
 */
export function sumUsage(usages: readonly (ThreadUsage | undefined)[]): ThreadUsage {
  const sumOf = (field: "input" | "output" | "turns" | "cachedInput" | "costUsd") => {
    const known = usages.map((usage) => usage?.[field]).filter(isFiniteNumber);
    return known.length > 0 ? known.reduce((sum, value) => sum + value) : undefined;
  };
  const cachedInput = sumOf("cachedInput");
  const costUsd = sumOf("costUsd");
  return {
    input: sumOf("input") ?? 0,
    output: sumOf("output") ?? 0,
    turns: sumOf("turns") ?? 0,
    ...(cachedInput !== undefined && { cachedInput }),
    ...(costUsd !== undefined && { costUsd }),
    ...(usages.some((usage) => usage?.isPartial) && { isPartial: true }),
  };
}

export function cachedInputOf({ input, cachedInput }: TurnUsage): number {
  return isFiniteNumber(cachedInput) ? Math.min(input, Math.max(0, cachedInput)) : 0;
}

/** Returns "+" if the usage may be higher, otherwise an empty text. Append it to the figures. */
export function usageMark({ isPartial }: ThreadUsage): string {
  return isPartial ? "+" : "";
}

/** Formats usage as "1.2k in (800 cached) · 300 out". */
export function usageSplitText(usage: ThreadUsage): string {
  const cached = cachedInputOf(usage);
  const mark = usageMark(usage);
  const tokens = formatTokenCount(usage.input) + mark;
  const read =
    cached > 0
      ? translate("chat.usage.inCached", { tokens, cached: formatTokenCount(cached) })
      : translate("chat.usage.in", { tokens });
  return `${read} · ${translate("chat.usage.out", { tokens: formatTokenCount(usage.output) + mark })}`;
}

/** Describes who pays a cost, given the engine's billing kind. */
export function billingCaption(billing: string | undefined): string {
  if (billing === "credits") return translate("chat.usage.captionCredits");
  if (billing === "subscription") return translate("chat.usage.captionSubscription");
  return translate(billing === "metered" ? "chat.usage.captionMetered" : "chat.usage.captionEngine");
}

/** Formats a count as "950", "1.2k", "123k" or "1.5M". */
export function formatTokenCount(count: number): string {
  if (!isFiniteNumber(count)) return "0";
  if (count < 1000) return String(count);
  const [scaled, unit] = count < 1_000_000 ? [count / 1000, "k"] : [count / 1_000_000, "M"];
  return `${scaled >= 100 ? Math.round(scaled) : Number(scaled.toFixed(1))}${unit}`;
}

/**
 * Formats a cost in US dollars; empty if it is unknown. A tiny cost is never rounded to zero, which would read as free.
 */
export function formatCostUsd(cost: number | null | undefined): string {
  if (!isFiniteNumber(cost)) return "";
  if (cost === 0) return formatUsd(0, 0);
  if (cost > 0 && cost < 0.0005) return `<${formatUsd(0.001, 3)}`;
  return formatUsd(cost, cost < 0.01 ? 3 : 2);
}

export function isFiniteNumber(value: unknown): value is number {
  return Number.isFinite(value);
}
