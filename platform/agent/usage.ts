import type { RuntimeMessage, RuntimePart, RuntimeTokens } from "@shared/runtime/messages";
import type { TokenPrice } from "./settings";

const CHARACTERS_IN_A_TOKEN = 4;

/** The price of a cached token relative to other input tokens. */
const CACHED_RATE = 0.1;

/** Estimates the tokens and cost of a reply from its length and that of the conversation before it. */
export function estimateUsage(
  before: readonly RuntimeMessage[],
  reply: RuntimeMessage,
  price: TokenPrice = { input: 0, output: 0 },
): { readonly tokens: RuntimeTokens; readonly cost: number } {
  const start = before.findLastIndex(({ info }) => info.summary);
  const context = before.slice(Math.max(start, 0));
  const seen = context.findLastIndex(({ info }) => info.role === "assistant") + 1;
  const read = countTokens(context.slice(0, seen).flatMap(({ parts }) => parts));
  const input = countTokens(context.slice(seen).flatMap(({ parts }) => parts));
  const reasoning = countTokens(reply.parts.filter(({ type }) => type === "reasoning"));
  const output = countTokens(reply.parts.filter(({ type }) => type !== "reasoning"));
  const cost = ((input + read * CACHED_RATE) * price.input + (output + reasoning) * price.output) / 1_000_000;
  return { tokens: { input, output, reasoning, cache: { read, write: 0 } }, cost };
}

function countTokens(parts: readonly RuntimePart[]): number {
  return Math.ceil(parts.reduce((sum, part) => sum + lengthOf(part), 0) / CHARACTERS_IN_A_TOKEN);
}

function lengthOf(part: RuntimePart): number {
  if (part.type === "text" || part.type === "reasoning") return part.text.length;
  if (part.type === "file") return 0;
  return JSON.stringify(part.state.input ?? "").length + (part.state.output ?? part.state.error ?? "").length;
}
