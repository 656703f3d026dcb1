import type { AgentRecord, EngineModel, ProviderEntry } from "@shared/code/daemon-protocol";

const DESCRIPTION = "The local small agent. It follows fixed sentences and uses no language model.";

const THINKING = {
  thinkingOptions: [
    { id: "low", label: "Think briefly", isDefault: true },
    { id: "high", label: "Think aloud", isDefault: false },
  ],
  defaultThinkingOptionId: "low",
};

const ASKING_MODES = [
  { id: "default", label: "Ask first" },
  { id: "acceptEdits", label: "Accept edits" },
];

/** The model that sends replies at once instead of streaming them. */
export const FAST_MODEL = "local-fast";

export const PROVIDERS: readonly ProviderEntry[] = [
  {
    provider: "orvane-local",
    label: "Local small agent",
    description: DESCRIPTION,
    enabled: true,
    status: "ready",
    models: [
      { ...model("local-steady", "Steady", "Writes word by word"), ...THINKING },
      { ...model(FAST_MODEL, "Fast", "Writes its reply at once"), ...THINKING, isDefault: false },
    ],
    modes: [...ASKING_MODES, { id: "plan", label: "Plan first" }, { id: "bypass", label: "Never ask" }],
    defaultModeId: "default",
  },
  {
    provider: "local-plain",
    label: "Local small agent (plain)",
    description: DESCRIPTION,
    enabled: true,
    status: "ready",
    models: [model("plain", "Plain", "Writes word by word")],
    modes: ASKING_MODES,
    defaultModeId: "default",
  },
];

interface Choice {
  readonly provider: string;
  readonly model?: string;
  readonly thinkingOptionId?: string;
  readonly modeId?: string;
}

/** Adds the engine's defaults to a choice. Throws for an unknown engine, model or mode. */
export function resolveChoice(choice: Choice): Pick<AgentRecord, "model" | "thinkingOptionId" | "currentModeId"> {
  const engine = PROVIDERS.find(({ provider }) => provider === choice.provider);
  if (!engine) throw new Error(`There is no engine ${choice.provider}`);
  const chosen = engine.models.find(({ id, isDefault }) => (choice.model ? id === choice.model : isDefault));
  if (!chosen) throw new Error(`${engine.label} has no model ${choice.model}`);
  const mode = engine.modes.find(({ id }) => id === (choice.modeId ?? engine.defaultModeId));
  if (!mode) throw new Error(`${engine.label} has no mode ${choice.modeId}`);
  const level = chosen.thinkingOptions.find(({ id }) => id === choice.thinkingOptionId);
  return { model: chosen.id, thinkingOptionId: level?.id ?? chosen.defaultThinkingOptionId, currentModeId: mode.id };
}

function model(id: string, label: string, description: string): EngineModel {
  return { id, label, description, isSelectable: true, isDefault: true, thinkingOptions: [] };
}
