import { translate } from "@/lib/language/translate";
import type { ThreadUsage, TurnUsage } from "@/lib/records/task";
import {
  billingCaption,
  cachedInputOf,
  formatCostUsd,
  formatTokenCount,
  isFiniteNumber,
  usageMark,
  usageSplitText,
} from "@/lib/usage/usage";

/** How much of the model's context window the thread uses. */
export interface ContextFill {
  readonly tokens: number;
  readonly window?: number;
  readonly percent?: number;
  readonly tone: "quiet" | "warning" | "danger";
}

const FULL_PERCENT = 80;
const FILLING_PERCENT = 50;

/** The thread's cost if it is known, otherwise its token count. Returns "" for an unused thread. */
export function usageLabel(usage: ThreadUsage, isCompact = false): string {
  const all = usage.input + usage.output;
  if (usage.turns === 0 && all === 0) return "";
  if (isFiniteNumber(usage.costUsd)) return formatCostUsd(usage.costUsd) + usageMark(usage);
  const isCacheKnown = isFiniteNumber(usage.cachedInput);
  const tokens = formatTokenCount(isCacheKnown ? countUncachedTokens(usage) : all) + usageMark(usage);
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
  const { turns, lastTurn, costUsd } = usage;
  const cached = cachedInputOf(usage);
  const fill = contextFill(usage);
  return [
    turns === 1
      ? translate("chat.usage.turnsOne")
      : translate("chat.usage.turnsMany", { count: turns + usageMark(usage) }),
    usageSplitText(usage),
    lastTurn &&
      isFiniteNumber(lastTurn.input) &&
      translate("chat.usage.lastTurn", {
        read: formatTokenCount(lastTurn.input + lastTurn.output),
        fresh: formatTokenCount(countUncachedTokens(lastTurn)),
      }),
    fill && contextLine(fill),
    fill?.tone === "danger" && translate("chat.usage.contextNudge"),
    cached > 0 && translate("chat.usage.newNote"),
    isFiniteNumber(costUsd) && `${formatCostUsd(costUsd)}${usageMark(usage)} ${billingCaption(billing)}`,
  ]
    .filter(Boolean)
    .join("\n");
}

function contextLine({ tokens, window, percent }: ContextFill): string {
  const count = formatTokenCount(tokens);
  if (window === undefined || percent === undefined) return translate("chat.usage.context", { tokens: count });
  return translate("chat.usage.contextOfWindow", { tokens: count, percent, window: formatTokenCount(window) });
}

/** Uncached input tokens plus output tokens. */
function countUncachedTokens(usage: TurnUsage): number {
  return Math.max(0, usage.input - cachedInputOf(usage)) + usage.output;
}

function isPositive(count: number | undefined): count is number {
  return isFiniteNumber(count) && count > 0;
}
