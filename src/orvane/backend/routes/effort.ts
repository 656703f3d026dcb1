import { z } from "zod";
import { type ModelSettings, modelEfforts, setModelEffort } from "@/lib/models/model-efforts";
import { unprefixedModelId } from "@/lib/models/model-id";
import { cloudApi } from "../platform/cloud-api";
import { optionalFlag } from "../platform/lenient-fields";
import { HttpError, jsonResponse } from "../router/responses";
import { registerGet, registerPut } from "../router/router";
import { type BotRecord, botIdOf } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";

/** Routes for each model's reasoning effort. It is stored on the bot's project and applies to all its threads. */
export function registerEffortRoutes(): void {
  registerGet("/api/bots/:id/effort", async ({ params }) => {
    const { project, capabilities } = policySchema.parse(await cloudApi.get(policyPath(await loadBot(params.id))));
    return jsonResponse({ efforts: modelEfforts(settingsOf(project)), canWrite: capabilities.write === true });
  });

  registerPut("/api/bots/:id/effort", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { model: requested, effort } = changeSchema.parse(await body());
    const model = unprefixedModelId(requested);
    if (!model) throw new HttpError("Which model's effort?");
    const { project } = policySchema.parse(await cloudApi.get(policyPath(bot)));
    const modelGenerationConfig = setModelEffort(settingsOf(project), model, effort);
    const response = policySchema.parse(await cloudApi.put(policyPath(bot), { ...project, modelGenerationConfig }));

    const saved = settingsOf(response.project);
    const efforts = modelEfforts(saved);
    const change = `${bot.project.name}: ${model} → ${effort ?? "model default"}`;
    if ((efforts[model] ?? null) !== effort) {
      console.warn(`[orvane effort] ${change} NOT kept; Orvane returned ${JSON.stringify(saved).slice(0, 300)}`);
      throw new HttpError(effort ? rejectionText(effort) : "Orvane didn't clear the effort for this model.", 409);
    }
    console.info(`[orvane effort] ${change}`);
    return jsonResponse({ efforts, canWrite: response.capabilities.write !== false });
  });
}

/** The parts of the project's routing policy that we read. Other `project` fields are written back unchanged. */
const policySchema = z.object({
  project: z.record(z.string(), z.unknown()).catch({}),
  capabilities: z.object({ write: optionalFlag }).catch({}),
});

const changeSchema = z.object({ model: z.string().catch(""), effort: z.string().min(1).nullable().catch(null) });

function policyPath(bot: BotRecord): string {
  return `/projects/${botIdOf(bot)}/gateway/routing-policy`;
}

function settingsOf({ modelGenerationConfig }: Readonly<Record<string, unknown>>): ModelSettings {
  return z.record(z.string(), z.unknown()).catch({}).parse(modelGenerationConfig);
}

function rejectionText(effort: string): string {
  return `Orvane didn't keep "${effort}" for this model. The live API may not support effort settings for it yet.`;
}
