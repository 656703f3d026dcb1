import { translate } from "@/lib/language/translate";
import type { ThreadUsage, TurnUsage } from "@/lib/records/task";

/** How much of the model's context window the thread uses. */
export interface ContextFill {
  readonly tokens: number;
  readonly window?: number;
  readonly percent?: number;
  readonly tone: "quiet" | "warning" | "danger";
}

const FULL_PERCENT = 80;
const FILLING_PERCENT = 50;

const BILLING_CAPTIONS = {
  subscription: "chat.usage.captionSubscription",
  metered: "chat.usage.captionMetered",
} as const;

/** The thread's cost if it is known, otherwise its token count. Returns "" for an unused thread. */
export function usageLabel(usage: ThreadUsage, isCompact = false): string {
  const all = usage.input + usage.output;
  if (usage.turns === 0 && all === 0) return "";
  if (isKnown(usage.costUsd)) return formatCostUsd(usage.costUsd);
  const isCacheKnown = isKnown(usage.cachedInput);
  const tokens = formatTokenCount(isCacheKnown ? newTokens(usage) : all);
  if (isCompact) return tokens;
  return translate(isCacheKnown ? "chat.usage.new" : "chat.usage.tokens", { tokens });
}

export function contextFill({ context }: ThreadUsage): ContextFill | undefined {
  if (!context || !isPositive(context.tokens)) return undefined;
  const { tokens } = context;
  const window = isPositive(context.window) ? context.window : undefined;
  if (window === undefined) return { tokens, tone: "quiet" };
  const percent = Math.min(999, Math.round((tokens / window) * 100));
  return {
    tokens,
    window,
    percent,
    tone: percent >= FULL_PERCENT ? "danger" : percent >= FILLING_PERCENT ? "warning" : "quiet",
  };
}

/** The usage chip's tooltip, one fact per line. */
export function usageDetails(usage: ThreadUsage, billing: string | undefined): string {
  const { turns, input, output, lastTurn, costUsd } = usage;
  const cached = cachedTokens(usage);
  const tokens = formatTokenCount(input);
  const read =
    cached > 0
      ? translate("chat.usage.inCached", { tokens, cached: formatTokenCount(cached) })
      : translate("chat.usage.in", { tokens });
  const fill = contextFill(usage);
  return [
    turns === 1 ? translate("chat.usage.turnsOne") : translate("chat.usage.turnsMany", { count: turns }),
    `${read} · ${translate("chat.usage.out", { tokens: formatTokenCount(output) })}`,
    lastTurn &&
      isKnown(lastTurn.input) &&
      translate("chat.usage.lastTurn", {
        read: formatTokenCount(lastTurn.input + lastTurn.output),
        fresh: formatTokenCount(newTokens(lastTurn)),
      }),
    fill && contextLine(fill),
    fill?.tone === "danger" && translate("chat.usage.contextNudge"),
    cached > 0 && translate("chat.usage.newNote"),
    isKnown(costUsd) && `${formatCostUsd(costUsd)} ${captionOf(billing)}`,
  ]
    .filter(Boolean)
    .join("\n");
}

function contextLine({ tokens, window, percent }: ContextFill): string {
  const count = formatTokenCount(tokens);
  if (window === undefined || percent === undefined) return translate("chat.usage.context", { tokens: count });
  return translate("chat.usage.contextOfWindow", { tokens: count, percent, window: formatTokenCount(window) });
}

function captionOf(billing: string | undefined): string {
  const hasCaption = billing === "subscription" || billing === "metered";
  return translate(hasCaption ? BILLING_CAPTIONS[billing] : "chat.usage.captionEngine");
}

/** Formats a count as "950", "1.2k", "123k" or "1.5M". */
export function formatTokenCount(count: number): string {
  if (!isKnown(count)) return "0";
  if (count < 1000) return String(count);
  const [scaled, unit] = count < 1_000_000 ? [count / 1000, "k"] : [count / 1_000_000, "M"];
  return `${scaled >= 100 ? Math.round(scaled) : Number(scaled.toFixed(1))}${unit}`;
}

export function formatCostUsd(cost: number): string {
  if (!isKnown(cost)) return "";
  if (cost === 0) return "$0";
  return `$${cost.toFixed(cost < 0.01 ? 3 : 2)}`;
}

/** Uncached input tokens plus output tokens. */
function newTokens(usage: TurnUsage): number {
  return Math.max(0, usage.input - cachedTokens(usage)) + usage.output;
}

function cachedTokens({ input, cachedInput }: TurnUsage): number {
  return isKnown(cachedInput) ? Math.min(input, Math.max(0, cachedInput)) : 0;
}

function isKnown(count: number | undefined): count is number {
  return Number.isFinite(count);
}

function isPositive(count: number | undefined): count is number {
  return isKnown(count) && count > 0;
}
