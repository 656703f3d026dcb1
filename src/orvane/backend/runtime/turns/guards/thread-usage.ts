import type { RuntimeMessageInfo } from "@shared/runtime/messages";
import type { ThreadUsage, TurnUsage } from "@/lib/records/task";
import type { KnownMessage } from "../../threads/conversation";

/** Sums the tokens and cost of a thread's assistant messages; undefined if none reports usage. */
export function sumThreadUsage(messages: readonly KnownMessage[]): ThreadUsage | undefined {
  const turns = messages.flatMap(({ info }) => usageOf(info) ?? []);
  const lastTurn = turns.at(-1);
  if (!lastTurn) return undefined;
  const sum = (field: keyof TurnUsage) => turns.reduce((total, turn) => total + (turn[field] ?? 0), 0);
  return {
    input: sum("input"),
    output: sum("output"),
    cachedInput: sum("cachedInput"),
    ...costOf(sum("costUsd")),
    turns: turns.length,
    lastTurn,
  };
}

function usageOf({ role, time, tokens, cost }: RuntimeMessageInfo): TurnUsage | undefined {
  if (role !== "assistant" || time.completed === undefined || !tokens) return undefined;
  const { read, write } = tokens.cache;
  const input = tokens.input + read + write;
  const output = tokens.output + tokens.reasoning;
  return input + output === 0 ? undefined : { input, output, cachedInput: read, ...costOf(cost) };
}

function costOf(costUsd: number | undefined): Pick<TurnUsage, "costUsd"> {
  return costUsd !== undefined && costUsd > 0 ? { costUsd } : {};
}
