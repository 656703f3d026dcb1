import { z } from "zod";
import type { Project } from "./project-records";

interface Model {
  readonly name: string;
  readonly provider: string;
  readonly reasoning_options: readonly ReasoningOption[];
  /** US dollars per million tokens. */
  readonly cost: { readonly input: number; readonly output: number };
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
};

const DEFAULT_MODEL = "harbor";

export const MODEL_PICKER = { models: MODELS, defaultModel: DEFAULT_MODEL };

/** The model ids with their provider prefix, as a prompt names them. */
export const MODEL_IDS = Object.keys(MODELS).map((id) => `zendrel/${id}`);

/** The model that a project's agent uses unless a prompt names another. */
export function modelOf({ agent }: Project): string {
  return `zendrel/${(agent.model ?? DEFAULT_MODEL).replace(/^zendrel\//, "")}`;
}

const generationConfig = z.record(z.string(), z.looseObject({ reasoningEffort: z.string().optional() }));

/** Removes the model settings whose reasoning effort the model does not support. */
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
