import type { DesignEngineInfo, DesignEngineModel, ThinkingLevel } from "@shared/design-agent/engines";
import { readStoredText, removeStored, writeStoredText } from "@/lib/storage/stored";
import type { StoredKey } from "@/lib/storage/stored-keys";

/** The ids that the user has chosen. Null means the remembered one or the default. */
export interface AgentChoice {
  readonly engine: string | null;
  readonly model: string | null;
  readonly thinking: string | null;
}

/** What a turn really runs on. */
export interface ResolvedChoice {
  readonly engine: DesignEngineInfo;
  readonly model: DesignEngineModel;
  /** Empty if the model has no choice of levels. */
  readonly levels: readonly ThinkingLevel[];
  readonly thinking: ThinkingLevel | null;
}

const ENGINE_KEY = "orvane.design.engine.v1";
const autoKey = (folder: string): StoredKey => `orvane.design.auto.v2:${folder}`;
const modelKey = (engine: string): StoredKey => `orvane.design.model.v2:${engine}`;
const thinkingKey = (engine: string, model: string): StoredKey => `orvane.design.thinking.v1:${engine}:${model}`;

/** What the user last picked, by engine and by model. */
interface Memory {
  model(engine: string): string | undefined;
  thinking(engine: string, model: string): string | undefined;
}

const NO_MEMORY: Memory = { model: () => undefined, thinking: () => undefined };

export const REMEMBERED_CHOICES: Memory = {
  model: (engine) => readStoredText(modelKey(engine)),
  thinking: (engine, model) => readStoredText(thinkingKey(engine, model)),
};

/** Null without engines. An id that is no longer on offer gives way to the default. */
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

export function rememberChoice(engine: string, model: string, thinking: string | null): void {
  writeStoredText(ENGINE_KEY, engine);
  writeStoredText(modelKey(engine), model);
  if (thinking) writeStoredText(thinkingKey(engine, model), thinking);
}

export function rememberedEngine(): string | null {
  return readStoredText(ENGINE_KEY) || null;
}

/** Whether the agent works without asking in the folder's chat; undefined if the user's default holds. */
export function rememberedAuto(folder: string): boolean | undefined {
  const stored = readStoredText(autoKey(folder));
  return stored === undefined ? undefined : stored === "1";
}

export function rememberAuto(folder: string, isOn: boolean): void {
  writeStoredText(autoKey(folder), isOn ? "1" : "0");
}

export function forgetAuto(folder: string): void {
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
