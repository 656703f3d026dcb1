import { isCustomAccess } from "@/lib/engines/engine-status";
import { PLATFORM_ENGINE } from "@/lib/engines/platform-engine";
import { isCursorModel, isSubscriptionModel } from "@/lib/models/model-kinds";
import type { BotModels, EngineInstance, ModelOption } from "@/lib/records/engine-instance";

export interface EngineLists {
  /** The engines, each with only those models that can run in the thread. */
  readonly offered: readonly EngineInstance[];
  /** The engines, each with all of the bot's models, so that a hidden current model still has its label. */
  readonly all: readonly EngineInstance[];
  /** Whether subscription models are hidden only because Claude is not signed in. */
  readonly needsClaudeSignIn: boolean;
}

/** The engines, with the bot's own models in place of the platform engine's. `botModels` is null until loaded. */
export function engineLists(instances: readonly EngineInstance[], botModels: BotModels | null): EngineLists {
  const { connected = false, ownSession = false, signedIn } = botModels?.claude ?? {};
  const platformEngine = instances.find(({ driverKind }) => driverKind === PLATFORM_ENGINE);
  const options = (botModels ?? platformEngine)?.models.options ?? [];
  const canRun = ({ id }: ModelOption) => {
    if (isCursorModel(id)) return ownSession;
    return !isSubscriptionModel(id) || (connected && ownSession && signedIn === true);
  };
  return {
    offered: withBotModels(instances, options.filter(canRun), botModels?.models.default),
    all: withBotModels(instances, options, botModels?.models.default),
    needsClaudeSignIn: connected && ownSession && signedIn !== true,
  };
}

function withBotModels(
  instances: readonly EngineInstance[],
  options: readonly ModelOption[],
  defaultId: string | null | undefined,
): readonly EngineInstance[] {
  if (options.length === 0) return instances;
  return instances.map((engine) =>
    engine.driverKind === PLATFORM_ENGINE
      ? { ...engine, models: { default: defaultId ?? engine.models.default, options } }
      : engine,
  );
}

export function findEngine(engines: readonly EngineInstance[], id: string | undefined): EngineInstance | undefined {
  return engines.find(({ instanceId }) => instanceId === id);
}

export function isClaudeAccount({ driverKind }: EngineInstance): boolean {
  return driverKind === "claudeAgent";
}

/** Whether the engine's models come from several providers. Models without a provider count as one of them. */
export function hasSeveralProviders({ models }: EngineInstance): boolean {
  return new Set(models.options.map(({ provider }) => provider)).size > 1;
}

/** Splits the engines on the rail by kind of access. All Claude accounts share one entry. */
export function splitEngineAccess(engines: readonly EngineInstance[]) {
  const accounts = engines.filter(isClaudeAccount);
  const shownAccount = accounts.find(({ claudeAccount }) => claudeAccount?.isDefault) ?? accounts[0];
  const shown = engines.filter((engine) => !isClaudeAccount(engine) || engine === shownAccount);
  return { cloud: shown.filter((engine) => !isCustomAccess(engine)), local: shown.filter(isCustomAccess) };
}
