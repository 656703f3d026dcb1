import { capitalize } from "@shared/values/capitalize";
import { engineNeedsSignIn, engineUnavailable } from "@/lib/engines/engine-status";
import { translate } from "@/lib/language/translate";
import type { EngineInstance, ModelOption, ModelVariant } from "@/lib/records/engine-instance";
import { isClaudeAccount } from "./engine-lists";

export function findModel(engine: EngineInstance | undefined, modelId: string): ModelOption | undefined {
  return engine?.models.options.find(({ id }) => id === modelId);
}

/** The model's display name. Falls back to the id, for a saved model that the engine no longer offers. */
export function modelLabel(engine: EngineInstance | undefined, modelId: string): string {
  return findModel(engine, modelId)?.label ?? modelId;
}

export function effortChipLabel(level: string): string {
  if (level === "low" || level === "medium" || level === "high") return translate(`model.effort.${level}`);
  return level === "xhigh" ? "X-High" : capitalize(level);
}

export function variantLabel(variantId: string, variants: readonly ModelVariant[] = []): string {
  if (variantId === "default") return "OpenCode default";
  return variants.find(({ id }) => id === variantId)?.label ?? variantId;
}

/** Drops a trailing " via PROVIDER", for rows that show the provider in a badge. */
export function stripViaProvider({ label, provider }: ModelOption): string {
  const suffix = ` via ${provider}`.toLowerCase();
  const hasSuffix = provider && label.length > suffix.length && label.toLowerCase().endsWith(suffix);
  return hasSuffix ? label.slice(0, -suffix.length) : label;
}

/** The engine's display name. All Claude accounts share one name, because the account select distinguishes them. */
export function engineName(engine: EngineInstance): string {
  return isClaudeAccount(engine) ? "Claude" : engine.displayName;
}

export function engineStatusLabel(engine: EngineInstance): string {
  if (engineUnavailable(engine)) return translate("model.setupRequired");
  if (engineNeedsSignIn(engine)) return translate("model.signInRequired");
  return engine.snapshot.version ?? translate("model.ready");
}
