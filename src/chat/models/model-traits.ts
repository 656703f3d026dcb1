import type { ModelOption } from "@/lib/records/engine-instance";

export interface ModelTraits {
  /** From 1 to `SMARTS_SCALE`; null if unknown. */
  readonly smarts: number | null;
  /** US dollars per million output tokens; null if unknown. */
  readonly outputPerM: number | null;
}

export const SMARTS_SCALE = 5;

/** Models that the user's own subscription pays for. */
const FREE_MODEL_PATTERN = /^(?:claude-subscription|cursor|codex)\//i;

/** The highest price of each tier but the last. */
const TIER_LIMITS = [0, 2, 6, 15, 40];

const KNOWN_MODELS: readonly (readonly [smarts: number, outputPerM: number, ...ids: string[]])[] = [
  [5, 180, "openai/gpt-5.5-pro"],
  [5, 60, "anthropic/claude-fable-5"],
  [5, 50, "anthropic/claude-fable-5.1", "openai/gpt-6-astra-pro", "openai/gpt-6-astra"],
  [5, 30, "openai/gpt-5.6-sol-pro", "openai/gpt-5.6-sol", "openai/gpt-5.5"],
  [5, 25, "anthropic/claude-opus-4.8", "anthropic/claude-opus-5"],
  [5, 20, "meta/muse-wonder", "anthropic/claude-opus-5.5"],
  [5, 15, "openai/gpt-5.6-terra-pro", "moonshotai/kimi-k3"],
  [5, 12, "google/gemini-3.1-pro-preview", "qwen/qwen3.8-max-prime"],
  [
    5,
    10,
    "anthropic/claude-sonnet-5",
    "google/gemini-4-argon",
    "moonshotai/kimi-k3.1-pro",
    "anthropic/claude-sonnet-5.5",
    "openai/gpt-6.1-sol-pro",
    "openai/gpt-6.1-sol",
    "openai/gpt-6-sol-pro",
    "openai/gpt-6-sol",
  ],
  [5, 8.8, "z-ai/glm-5.3-prime"],
  [5, 6, "x-ai/grok-4.5", "x-ai/grok-4.6", "x-ai/grok-4.7"],
  [5, 5, "openai/gpt-6.1-terra-pro"],
  [5, 4.05, "thinkingmachines/inkling"],
  [4, 15, "openai/gpt-5.6-terra", "anthropic/claude-sonnet-4.6"],
  [4, 8.7, "xiaomi/mimo-v2.6-pro-ultraspeed"],
  [4, 7.5, "google/gemini-3.6-flash", "google/gemini-3.7-flash"],
  [4, 6, "openai/gpt-5.6-luna-pro", "x-ai/grok-4.20", "qwen/qwen3.8-max"],
  [4, 5.93, "z-ai/glm-5.2"],
  [4, 5, "openai/gpt-6.1-terra"],
  [4, 4.598, "mistralai/mistral-large-4-0", "mistral-large-4"],
  [4, 4.25, "meta/muse-spark-1.1", "meta/muse-spark-1.2", "meta/muse-spark-1.3", "meta/muse-spark-open"],
  [4, 3.75, "google/gemini-3.8-flash"],
  [4, 3.42, "moonshotai/kimi-k2.6"],
  [4, 3.08, "z-ai/glm-5.3"],
  [4, 1.25, "z-ai/glm-5.3-flashx", "z-ai/glm-5.3-flashx-legal"],
  [4, 1.2, "deepseek/deepseek-v4.1-flash-1017", "minimax/minimax-m3"],
  [4, 0.87, "deepseek/deepseek-v4-pro", "xiaomi/mimo-v2.6-pro"],
  [4, 0.5, "anthropic/claude-haiku-5.5", "openai/gpt-6-luna-pro"],
  [3, 9, "google/gemini-3.5-flash"],
  [3, 6, "openai/gpt-5.6-luna"],
  [3, 3.08, "z-ai/glm-5.1"],
  [3, 2.5, "google/gemini-3.5-flash-lite"],
  [3, 1.05, "nvidia/nemotron-3.5-super-vl"],
  [3, 0.5, "openai/gpt-6-luna"],
  [3, 0.28, "deepseek/deepseek-v4-flash", "xiaomi/mimo-v2.6-flash"],
  [3, 0.18, "deepseek/deepseek-v4-flash-0731"],
  [3, 0.13, "openai/gpt-oss-20b"],
  [2, 5, "anthropic/claude-haiku-4.5"],
];

const MODEL_TRAITS: ReadonlyMap<string, ModelTraits> = new Map(
  KNOWN_MODELS.flatMap(([smarts, outputPerM, ...ids]) => ids.map((id) => [id, { smarts, outputPerM }] as const)),
);

const MODEL_TRAITS_BY_NAME = new Map([...MODEL_TRAITS].map(([id, traits]) => [withoutProvider(id), traits]));

/** The ratings and the price of a model. A price in the option takes precedence over the built-in one. */
export function modelTraitsOf({ id, outputPerM: ownPrice }: Pick<ModelOption, "id" | "outputPerM">): ModelTraits {
  const key = id.toLowerCase();
  const known = MODEL_TRAITS.get(key) ?? MODEL_TRAITS_BY_NAME.get(withoutProvider(key));
  const smarts = known?.smarts ?? null;
  if (FREE_MODEL_PATTERN.test(id)) return { smarts, outputPerM: 0 };
  const hasOwnPrice = ownPrice !== undefined && Number.isFinite(ownPrice) && ownPrice >= 0;
  return { smarts, outputPerM: hasOwnPrice ? ownPrice : (known?.outputPerM ?? null) };
}

/** The price tier, from 0 (free) to 5. */
export function priceTier(outputPerM: number): number {
  return TIER_LIMITS.filter((limit) => outputPerM > limit).length;
}

function withoutProvider(id: string): string {
  return id.slice(id.indexOf("/") + 1);
}
