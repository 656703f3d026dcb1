import { z } from "zod";
import type { Project } from "./project-records";

interface Model {
  readonly name: string;
  readonly provider: string;
  readonly reasoning_options: readonly ReasoningOption[];
  /** US dollars for a million tokens. */
  readonly cost: { readonly input: number; readonly output: number };
}

type ReasoningOption =
  { readonly type: "effort"; readonly values: readonly string[] } | { readonly type: "budget_tokens" };

/** What a project's agent can answer with. The local agent is the same behind each of them. */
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

/** All of them, as a message asks for them. */
export const MODEL_IDS = Object.keys(MODELS).map((id) => `zendrel/${id}`);

/** The model that a project's agent answers with, unless a message asks for another. */
export function modelOf({ agent }: Project): string {
  return `zendrel/${(agent.model ?? DEFAULT_MODEL).replace(/^zendrel\//, "")}`;
}

const generationConfig = z.record(z.string(), z.looseObject({ reasoningEffort: z.string().optional() }));

/** A routing policy as it is kept: without efforts that a model does not know. */
export function keepRouting(wanted: Readonly<Record<string, unknown>>): Record<string, unknown> {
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
