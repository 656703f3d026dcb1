import { setTimeout as sleep } from "node:timers/promises";
import type { EngineModel, ProviderEntry } from "@shared/code/daemon-protocol";
import type { DesignEngineInfo, DesignEngineModel } from "@shared/design-agent/engines";

/** The product's own engines, which come first. */
const OWN_ENGINES = ["orvane-claude", "orvane-opencode", "orvane-codex"];
const OWN_PREFIX = "orvane-";
const LOAD_TIMEOUT_MS = 30_000;
const LOAD_INTERVAL_MS = 1000;

/** Lists the engines that can run a turn. */
export function enginesFromSnapshot(entries: readonly ProviderEntry[]): DesignEngineInfo[] {
  return entries
    .filter(({ enabled, status }) => enabled && status !== "error" && status !== "unavailable")
    .map(({ provider, label, description, models }) => ({
      id: provider,
      label: label || provider,
      detail: description,
      models: models.filter(({ isSelectable }) => isSelectable !== false).map(modelInfo),
      canAuto: true,
    }))
    .filter(({ models }) => models.length > 0)
    .sort((one, other) => engineRank(one.id) - engineRank(other.id));
}

/**
 * Lists the engines, after waiting for a daemon that has just started: it first reports its engines as loading and
 * without models.
 */
export async function enginesWhenLoaded(
  readEntries: () => Promise<readonly ProviderEntry[]>,
  { timeoutMs = LOAD_TIMEOUT_MS, intervalMs = LOAD_INTERVAL_MS } = {},
): Promise<DesignEngineInfo[]> {
  for (const deadline = Date.now() + timeoutMs; ; await sleep(intervalMs)) {
    const entries = await readEntries();
    const isLoading = entries.some(({ enabled, status }) => enabled && status === "loading");
    if (!isLoading || Date.now() >= deadline) return enginesFromSnapshot(entries);
  }
}

function modelInfo(model: EngineModel): DesignEngineModel {
  const { id, label, description, isDefault, thinkingOptions = [], defaultThinkingOptionId } = model;
  return {
    id,
    label: label || id,
    detail: description,
    isDefault: isDefault === true,
    thinking: thinkingOptions.map((option) => ({ id: option.id, label: option.label || option.id })),
    defaultThinking: defaultThinkingOptionId ?? thinkingOptions.find((option) => option.isDefault)?.id ?? null,
  };
}

function engineRank(id: string): number {
  if (OWN_ENGINES.includes(id)) return 0;
  return id.startsWith(OWN_PREFIX) ? 1 : 2;
}
