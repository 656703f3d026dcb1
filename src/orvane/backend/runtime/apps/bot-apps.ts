import { isAppSlug } from "@shared/deployments/app-slug";
import { reasonOf } from "@shared/errors/reason";
import { statusOf } from "@shared/errors/status";
import { z } from "zod";
import { type AppSummary, type BotApps, type DeployedApp, flattenBotApps } from "@/lib/deployments/deployed-app";
import { cloudApi } from "../../platform/cloud-api";
import { bareOrWrappedList, optionalText } from "../../platform/lenient-fields";
import { HttpError } from "../../router/responses";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { forEachConcurrently } from "../for-each-concurrently";

const deploymentSchema = z
  .object({
    status: optionalText,
    urls: z.array(z.string()).optional().catch(undefined),
    live_url: optionalText,
    error: optionalText,
    created_at: optionalText,
  })
  .catch({});

export type CloudDeployment = z.infer<typeof deploymentSchema>;

const appSchema = z.object({
  slug: z.string(),
  name: z.string().catch(""),
  source: z.object({ path: optionalText }).catch({}),
  latest_deployment: deploymentSchema,
});

/** The platform's response to starting or stopping a deployment. */
export const deploymentResponse = z
  .object({ deployment: deploymentSchema, status: optionalText })
  .catch({ deployment: {} });

export interface BotAppsError {
  readonly botId: string;
  readonly botName: string;
  readonly error: string;
}

export function appsPath(bot: BotRecord): string {
  return `/projects/${botIdOf(bot)}/apps`;
}

/** The platform's API path of an app. Throws for a slug that could change the path. */
export function appPath(bot: BotRecord, slug: string): string {
  return `${appsPath(bot)}/${requireAppSlug(slug)}`;
}

export function requireAppSlug(slug: string): string {
  if (!isAppSlug(slug)) throw new HttpError("That is not a valid app name");
  return slug;
}

export async function readBotApps(bot: BotRecord): Promise<readonly AppSummary[]> {
  const apps = await readCloudApps(bot);
  return apps.map(({ slug, name, latest_deployment }) => summarizeApp(slug, name, latest_deployment));
}

/** Reads the platform's records of a bot's apps. */
export async function readCloudApps(bot: BotRecord): Promise<readonly z.infer<typeof appSchema>[]> {
  return bareOrWrappedList("apps", appSchema).parse(await cloudApi.get(appsPath(bot)));
}

export function summarizeApp(
  slug: string,
  name: string,
  { status, urls, live_url, error, created_at }: CloudDeployment,
): AppSummary {
  return {
    slug,
    name,
    status: status ?? null,
    url: urls?.[0] ?? live_url ?? null,
    error: error ?? null,
    deployedAt: created_at ?? null,
  };
}

/** Reads the apps of all bots. A 404 means that a bot has no apps; other failures are returned in `errors`. */
export async function readAllApps(
  bots: readonly BotRecord[],
): Promise<{ apps: readonly DeployedApp[]; errors: readonly BotAppsError[] }> {
  const found: BotApps[] = [];
  const errors: BotAppsError[] = [];
  await forEachConcurrently(bots, async (bot) => {
    const owner = { botId: botIdOf(bot), botName: bot.project.name };
    try {
      found.push({ ...owner, apps: await readBotApps(bot) });
    } catch (error) {
      if (statusOf(error) !== 404) errors.push({ ...owner, error: reasonOf(error) });
    }
  });
  return { apps: flattenBotApps(found), errors };
}
