import { isCustomAccess } from "@/lib/engines/engine-status";
import { PLATFORM_ENGINE } from "@/lib/engines/platform-engine";
import type { EngineInstance, ModelOption } from "@/lib/records/engine-instance";
import type { ModelSelection } from "@/lib/records/model-selection";

/** The number of suggested models. A longer list also gets a search field. */
export const QUICK_PICK_COUNT = 5;

export function hostedModels({ models }: EngineInstance): readonly ModelOption[] {
  return models.options.filter(({ custom }) => !custom);
}

export function localModels({ models }: EngineInstance): readonly ModelOption[] {
  return models.options.filter(({ custom }) => custom);
}

/**
 * Whether the engine has only local models. The platform's engine never has any: if it lists no hosted models, they
 * have not loaded yet.
 */
export function hasOnlyLocalView(engine: EngineInstance): boolean {
  return isCustomAccess(engine) || (hostedModels(engine).length === 0 && engine.driverKind !== PLATFORM_ENGINE);
}

export function searchModels(options: readonly ModelOption[], query: string): readonly ModelOption[] {
  const wanted = query.trim().toLowerCase();
  return options.filter(({ label, id, provider = "" }) =>
    [label, id, provider].some((text) => text.toLowerCase().includes(wanted)),
  );
}

/** The suggested models: the current one, the default, then the others in their order. */
export function quickPicks(
  options: readonly ModelOption[],
  defaultId: string,
  currentId: string | undefined,
): readonly ModelOption[] {
  const leading = [currentId, defaultId].flatMap((wanted) => options.find(({ id }) => id === wanted) ?? []);
  return [...new Set([...leading, ...options])].slice(0, QUICK_PICK_COUNT);
}

export function splitLoadedModels(options: readonly ModelOption[]) {
  return { loaded: options.filter(({ loaded }) => loaded), others: options.filter(({ loaded }) => !loaded) };
}

/** The selected model's id, if the selection is on this engine. */
export function currentModelOn(engine: EngineInstance, selection: ModelSelection): string | undefined {
  return engine.instanceId === selection.instanceId ? selection.model : undefined;
}
