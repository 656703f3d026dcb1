import { PLATFORM_ENGINE } from "@/lib/engines/platform-engine";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { jsonResponse } from "../router/responses";
import { registerGet } from "../router/router";
import { botIdOf } from "../runtime/bots/bot-record";
import { getDefaultModel } from "../runtime/bots/default-model";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { loadModelPicker, type ModelPicker, updateDefaultModel } from "../runtime/bots/model-picker";

/** Route that lists the workspace's single engine with the platform's models. */
export function registerInstanceRoutes(): void {
  registerGet("/api/instances", async () => {
    const { options, defaultModel } = await readModels();
    const chosen = defaultModel ?? getDefaultModel() ?? options[0]?.id ?? null;
    if (options.length > 0) updateDefaultModel(chosen);
    return jsonResponse({ instances: [toEngineInstance(options, chosen ?? "")] });
  });
}

/**
 * Whether the page has already received a list of models. A failed reload then returns an error, so that the page keeps
 * its list.
 */
let areModelsKnown = false;

/**
 * Loads the models of the first bot. Returns an empty list if there is no bot or if the first load fails, because the
 * engine can be used without it. The model picker then says that the models have not loaded.
 */
async function readModels(): Promise<ModelPicker> {
  const [bot] = await ensureBotsLoaded();
  if (!bot) {
    console.info("[orvane backend] model picker: no bots loaded yet");
    return { options: [] };
  }
  const picker = await loadModelPicker(botIdOf(bot)).catch((error: unknown): ModelPicker => {
    if (areModelsKnown) throw error;
    console.warn("[orvane backend] model picker failed:", error);
    return { options: [] };
  });
  areModelsKnown ||= picker.options.length > 0;
  const { options, defaultModel = "none" } = picker;
  const withEffort = options.filter(({ effort }) => effort).length;
  console.info(
    `[orvane backend] model picker: ${options.length} models (${withEffort} with effort levels), default ${defaultModel}`,
  );
  return picker;
}

function toEngineInstance(options: ModelPicker["options"], chosen: string): EngineInstance {
  return {
    instanceId: PLATFORM_ENGINE,
    driverKind: PLATFORM_ENGINE,
    displayName: "Orvane",
    icon: { kind: "custom", dataUrl: "/orvane-icon.png" },
    snapshot: { state: "available", authenticated: true, billing: "credits" },
    models: { default: chosen, options },
    capabilities: {
      images: true,
      computerMcp: true,
      agentsMcp: true,
      composioMcp: true,
      browserMcp: true,
      queueing: true,
      approvalReview: false,
    },
    access: "subscription",
  };
}
