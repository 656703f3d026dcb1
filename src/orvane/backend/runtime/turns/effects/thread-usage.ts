import type { RuntimeMessageInfo } from "@shared/runtime/messages";
import { unprefixedModelId } from "@/lib/models/model-id";
import type { ThreadUsage, TurnUsage } from "@/lib/records/task";
import type { KnownMessage } from "../../threads/known-message";

/** Sums the tokens and cost of a thread's assistant messages; undefined if none reports usage. */
export function sumThreadUsage(messages: readonly KnownMessage[]): ThreadUsage | undefined {
  const requests = usagesOf(messages);
  if (requests.length === 0) return undefined;
  const answer = lastAnswer(messages);
  const { providerID, modelID } = answer.at(-1)?.info ?? {};
  const model = providerID && modelID ? { model: unprefixedModelId(`${providerID}/${modelID}`) } : {};
  return { ...sumUsages(requests), turns: requests.length, lastTurn: { ...sumUsages(usagesOf(answer)), ...model } };
}

/** The messages of the latest answer to a prompt, one per tool step. A following compaction is not included. */
function lastAnswer(messages: readonly KnownMessage[]): readonly KnownMessage[] {
  const end = messages.findLastIndex(({ info }) => !info.summary && usageOf(info));
  const prompt = messages.findLastIndex(({ info }, index) => index < end && info.role === "user");
  return messages.slice(prompt + 1, end + 1);
}

function sumUsages(usages: readonly TurnUsage[]): TurnUsage {
  const sumOf = (field: keyof TurnUsage) => usages.reduce((total, usage) => total + (usage[field] ?? 0), 0);
  return {
    input: sumOf("input"),
    output: sumOf("output"),
    cachedInput: sumOf("cachedInput"),
    ...costOf(sumOf("costUsd")),
  };
}

function usagesOf(messages: readonly KnownMessage[]): readonly TurnUsage[] {
  return messages.flatMap(({ info }) => usageOf(info) ?? []);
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
