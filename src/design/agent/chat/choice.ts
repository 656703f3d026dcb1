import type { DesignEngineInfo, DesignEngineModel, ThinkingLevel } from "@shared/design-agent/engines";
import { readStoredText, removeStored, writeStoredText } from "@/lib/storage/stored";
import type { StoredKey } from "@/lib/storage/stored-keys";

/**
 * The engine, model and thinking level that the user has chosen in this chat. Null stands for the last choice or, if
 * there is none, the default.
 */
export interface AgentChoice {
  readonly engine: string | null;
  readonly model: string | null;
  readonly thinking: string | null;
}

/** The engine, model and thinking level that a turn actually uses. */
export interface ResolvedChoice {
  readonly engine: DesignEngineInfo;
  readonly model: DesignEngineModel;
  /** The thinking levels to choose from; empty if the model has none. */
  readonly levels: readonly ThinkingLevel[];
  readonly thinking: ThinkingLevel | null;
}

const ENGINE_KEY = "orvane.design.engine.v1";
const autoKey = (folder: string): StoredKey => `orvane.design.auto.v2:${folder}`;
const modelKey = (engine: string): StoredKey => `orvane.design.model.v2:${engine}`;
const thinkingKey = (engine: string, model: string): StoredKey => `orvane.design.thinking.v1:${engine}:${model}`;

/** The user's last choices: a model for each engine, and a thinking level for each model. */
interface Memory {
  model(engine: string): string | undefined;
  thinking(engine: string, model: string): string | undefined;
}

const NO_MEMORY: Memory = { model: () => undefined, thinking: () => undefined };

export const REMEMBERED_CHOICES: Memory = {
  model: (engine) => readStoredText(modelKey(engine)),
  thinking: (engine, model) => readStoredText(thinkingKey(engine, model)),
};

/**
 * Returns what the next turn uses; null if there are no engines. Ids that are no longer available are replaced by the
 * defaults.
 */
export function resolveChoice(
  engines: readonly DesignEngineInfo[] | null,
  chosen: AgentChoice,
  memory: Memory = NO_MEMORY,
): ResolvedChoice | null {
  const engine = engines?.find(({ id }) => id === chosen.engine) ?? engines?.[0];
  if (!engine) return null;
  const modelId = chosen.model ?? memory.model(engine.id);
  const model =
    engine.models.find(({ id }) => id === modelId) ?? engine.models.find((each) => each.isDefault) ?? engine.models[0];
  if (!model) return null;
  const levels = model.thinking ?? [];
  const levelId = chosen.thinking ?? memory.thinking(engine.id, model.id);
  const thinking =
    levels.find(({ id }) => id === levelId) ?? levels.find(({ id }) => id === model.defaultThinking) ?? levels[0];
  return { engine, model, levels, thinking: thinking ?? null };
}

export function storeChoice(engine: string, model: string, thinking: string | null): void {
  writeStoredText(ENGINE_KEY, engine);
  writeStoredText(modelKey(engine), model);
  if (thinking) writeStoredText(thinkingKey(engine, model), thinking);
}

export function readStoredEngine(): string | null {
  return readStoredText(ENGINE_KEY) || null;
}

/**
 * Whether the agent works without asking in this folder's chat; undefined if the user has not changed the default
 * there.
 */
export function readAutoMode(folder: string): boolean | undefined {
  const stored = readStoredText(autoKey(folder));
  return stored === undefined ? undefined : stored === "1";
}

export function storeAutoMode(folder: string, isOn: boolean): void {
  writeStoredText(autoKey(folder), isOn ? "1" : "0");
}

export function removeStoredAutoMode(folder: string): void {
  removeStored(autoKey(folder));
}

const ENGINE_NAMES: Readonly<Record<string, string>> = {
  "orvane-claude": "Orvane",
  "orvane-codex": "Orvane · Codex",
  "orvane-opencode": "Orvane · OpenCode",
  "claude-cli": "Claude Code",
};

export function engineDisplayName({ id, label }: Pick<DesignEngineInfo, "id" | "label">): string {
  return Object.hasOwn(ENGINE_NAMES, id) ? (ENGINE_NAMES[id] ?? label) : label;
}
