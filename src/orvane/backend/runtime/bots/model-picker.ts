import { z } from "zod";
import { isCursorModel, isSubscriptionModel } from "@/lib/models/model-kinds";
import { cloudApi } from "../../platform/cloud-api";
import { optionalText } from "../../platform/lenient-fields";
import { getDefaultModel, setDefaultModel } from "./default-model";
import { emitBotFrames } from "./load-bots";
import { listBots } from "./registry";

interface ModelOption {
  readonly id: string;
  readonly label: string;
  readonly provider: string;
  /** The reasoning effort levels that the model supports. */
  readonly effort?: readonly string[];
  /** The price in US dollars per million output tokens; 0 if the user's own subscription pays. */
  readonly outputPerM?: number;
}

export interface ModelPicker {
  readonly options: readonly ModelOption[];
  readonly defaultModel?: string | undefined;
}

const reasoningOption = z.object({ type: optionalText, values: z.array(z.unknown()).catch([]) });

const modelSchema = z.object({
  name: optionalText,
  provider: optionalText,
  reasoning_options: z.array(reasoningOption).catch([]),
  cost: z.object({ output: z.number().positive().optional().catch(undefined) }).catch({}),
});

type Model = z.infer<typeof modelSchema>;

const pickerSchema = z.object({ models: z.record(z.string(), modelSchema), defaultModel: optionalText });

/** The models available to a project, in the platform's order. */
export async function loadModelPicker(projectId: string): Promise<ModelPicker> {
  const { models, defaultModel } = pickerSchema.parse(await cloudApi.get(`/projects/${projectId}/model-picker`));
  return { options: Object.entries(models).map(([id, model]) => toModelOption(id, model)), defaultModel };
}

/**
 * Stores the account's default model, and emits the bots that use it: the UI may have received them before the model
 * was known.
 */
export function updateDefaultModel(model: string | null): void {
  if (model === getDefaultModel()) return;
  setDefaultModel(model);
  void emitBotFrames(listBots().filter(({ agent }) => !agent?.model));
}

function toModelOption(id: string, { name, provider, reasoning_options, cost }: Model): ModelOption {
  const effort = effortLevels(reasoning_options);
  const isOnOwnPlan = isSubscriptionModel(id) || isCursorModel(id) || id.startsWith("codex/");
  const outputPerM = isOnOwnPlan ? 0 : cost.output;
  return {
    id,
    label: withProductName(name || id),
    provider: withProductName(provider || (id.split("/")[0] ?? "")),
    ...(effort.length > 0 && { effort }),
    ...(outputPerM !== undefined && { outputPerM }),
  };
}

function effortLevels(options: Model["reasoning_options"]): readonly string[] {
  const values = options.find(({ type }) => type === "effort")?.values ?? [];
  const levels = values.filter((value): value is string => typeof value === "string" && value !== "");
  if (levels.length > 0) return levels;
  return options.some(({ type }) => type === "budget_tokens") ? ["low", "medium", "high"] : [];
}

function withProductName(name: string): string {
  return name.replace(/zendrel/gi, "Orvane") || "Orvane";
}
