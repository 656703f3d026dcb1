import { z } from "zod";
import { createCallQueue } from "@/lib/loading/call-queue";
import type { BotFeature } from "@/lib/records/bot-profile";
import { cloudApi } from "../platform/cloud-api";
import { bareOrWrappedList } from "../platform/lenient-fields";
import { HttpError, jsonResponse } from "../router/responses";
import { registerGet, registerPatch } from "../router/router";
import { loadBot } from "../runtime/bots/load-bots";
import { copyExperimentalFlags } from "../runtime/bots/projects";

const FEATURE_KEY_PATTERN = /^[a-z0-9_]{1,64}$/;
const HIDDEN_FEATURES = new Set(["inkbox", "network_boundary_shim", "voice"]);

const text = z.string().catch("");
const flag = z.boolean().catch(false);

const featuresSchema = bareOrWrappedList(
  "experimental_features",
  z.object({
    key: text,
    name: text,
    description: text,
    stability: text,
    enabled: flag,
    overridden: flag,
    available: flag,
  }),
);

/**
 * Runs the changes of each bot one after another. Each response contains all features, so one that arrives late would
 * undo a newer change.
 */
const changes = createCallQueue<string>();

/** Routes for a bot's experimental features. */
export function registerFeatureRoutes(): void {
  registerGet("/api/bots/:id/features", async ({ params }) => {
    const bot = await loadBot(params.id);
    const project = await cloudApi.get(`/projects/${params.id}`);
    copyExperimentalFlags(bot, project);
    return jsonResponse({ features: visibleIntegrations(project) });
  });

  registerPatch("/api/bots/:id/features/:key", async ({ params: { id, key }, body }) => {
    const bot = await loadBot(id);
    if (!FEATURE_KEY_PATTERN.test(key) || HIDDEN_FEATURES.has(key)) throw new HttpError("No such feature", 404);
    const { enabled } = await body();
    if (typeof enabled !== "boolean") throw new HttpError("enabled must be true or false");
    const change = { feature: key, enabled };
    const project = await changes.run(id, () => cloudApi.patch(`/projects/${id}/features`, change));
    copyExperimentalFlags(bot, project);
    return jsonResponse({ features: visibleIntegrations(project) });
  });
}

function visibleIntegrations(project: unknown): BotFeature[] {
  return featuresSchema.parse(project).filter(({ key, available }) => available && !HIDDEN_FEATURES.has(key));
}
