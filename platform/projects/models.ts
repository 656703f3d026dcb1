import { z } from "zod";
import type { ModelSettings, TokenPrice } from "../agent/settings";
import type { Project } from "./project-records";

interface Model {
  readonly name: string;
  readonly provider: string;
  readonly reasoning_options: readonly ReasoningOption[];
  readonly cost?: TokenPrice;
}

type ReasoningOption =
  { readonly type: "effort"; readonly values: readonly string[] } | { readonly type: "budget_tokens" };

/** The selectable models. The same local agent runs behind all of them. */
const MODELS: Readonly<Record<string, Model>> = {
  harbor: {
    name: "Harbor",
    provider: "Orvane",
    reasoning_options: [{ type: "effort", values: ["low", "medium", "high"] }],
    cost: { input: 2, output: 10 },
  },
  "harbor-swift": {
    name: "Harbor Swift",
    provider: "Orvane",
    reasoning_options: [],
    cost: { input: 0.2, output: 1 },
  },
  lighthouse: {
    name: "Lighthouse",
    provider: "Orvane",
    reasoning_options: [{ type: "budget_tokens" }],
    cost: { input: 5, output: 25 },
  },
  alder: {
    name: "Alder",
    provider: "Fernhill",
    reasoning_options: [{ type: "effort", values: ["low", "medium", "high"] }],
    cost: { input: 1, output: 4 },
  },
  sequoia: {
    name: "Sequoia",
    provider: "Fernhill",
    reasoning_options: [{ type: "effort", values: ["low", "medium", "high", "xhigh"] }],
    cost: { input: 15, output: 75 },
  },
  "lighthouse-max": {
    name: "Lighthouse Max",
    provider: "Orvane",
    reasoning_options: [{ type: "budget_tokens" }],
    cost: { input: 10, output: 50 },
  },
  birch: {
    name: "Birch",
    provider: "Fernhill",
    reasoning_options: [],
    cost: { input: 0.1, output: 0.4 },
  },
  "seedling-preview": {
    name: "Seedling Preview",
    provider: "Fernhill",
    reasoning_options: [],
  },
};

const DEFAULT_MODEL = "harbor";

export const MODEL_PICKER = { models: MODELS, defaultModel: DEFAULT_MODEL };

/** Returns the price and the configured reasoning effort of each model, by the id that a prompt uses. */
export function modelsOf({ routing }: Project): ReadonlyMap<string, ModelSettings> {
  const settings = generationConfig.safeParse(routing.modelGenerationConfig).data ?? {};
  return new Map(
    Object.entries(MODELS).map(([id, { cost }]) => [
      `zendrel/${id}`,
      { price: cost, effort: settings[id]?.reasoningEffort },
    ]),
  );
}

/** Returns the default model of a project's agent. */
export function modelOf({ agent }: Project): string {
  return `zendrel/${(agent.model ?? DEFAULT_MODEL).replace(/^zendrel\//, "")}`;
}

const generationConfig = z.record(z.string(), z.looseObject({ reasoningEffort: z.string().optional() }));

/** Removes settings with a reasoning effort that their model does not support. */
export function sanitizeRouting(wanted: Readonly<Record<string, unknown>>): Record<string, unknown> {
  const settings = generationConfig.safeParse(wanted.modelGenerationConfig).data ?? {};
  const kept = Object.entries(settings).filter(
    ([model, { reasoningEffort }]) => reasoningEffort === undefined || effortsOf(model).includes(reasoningEffort),
  );
  return { ...wanted, modelGenerationConfig: Object.fromEntries(kept) };
}

function effortsOf(model: string): readonly string[] {
  const [option] = MODELS[model]?.reasoning_options ?? [];
  if (!option) return [];
  return option.type === "effort" ? option.values : ["low", "medium", "high"];
}
