import { slugForFolder } from "@shared/deployments/app-slug";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { statusOf } from "@shared/errors/status";
import { z } from "zod";
import { type AppSummary, isDeployInProgress } from "@/lib/deployments/deployed-app";
import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { cloudApi } from "../../platform/cloud-api";
import { undefinedIfNotFound } from "../../platform/not-found";
import { mayHaveTakenEffect } from "../../router/attempts";
import { HttpError } from "../../router/responses";
import type { BotRecord } from "../bots/bot-record";
import {
  appPath,
  appsPath,
  deploymentResponse,
  readBotApps,
  readCloudApps,
  requireAppSlug,
  summarizeApp,
} from "./bot-apps";

const ARCHIVE_TIMEOUT = { timeoutMs: 180_000 };
const DEPLOY_TIMEOUT = { timeoutMs: 300_000 };
const STILL_DEPLOYING = "Orvane did not answer in time. The deploy may still be running — its status will update here.";

const LIST_FOLLOWS = "the deployment has ended, and the next list shows the app";

const archiveSchema = z.object({ source_ref: z.string() });

export interface FolderToDeploy {
  readonly threadId: string;
  /** The folder's path, absolute or relative to the workspace; "" for the whole workspace. */
  readonly path: string;
  readonly slug: string;
  readonly name: string;
}

/**
 * Publishes a folder of a thread's workspace as a new or existing app. If the platform does not respond in time, the
 * returned app is still being deployed.
 */
export async function deployFolder(bot: BotRecord, { threadId, path, ...wanted }: FolderToDeploy): Promise<AppSummary> {
  const botName = bot.project.name;
  const folder = path.replace(/^\/workspace(?=\/|$)/, "").replace(/^\/+|\/+$/g, "");
  const wantedSlug = wanted.slug.trim() && requireAppSlug(wanted.slug.trim());
  const apps = (await undefinedIfNotFound(readCloudApps(bot))) ?? [];
  const published = apps.map(({ slug, name, source }) => ({ slug, name, folder: source.path }));
  const absolutePath = folder ? `/workspace/${folder}` : "/workspace";
  const slug = wantedSlug || slugForFolder({ folder: absolutePath, name: folder || botName }, published);
  const name = wanted.name.trim() || folder || botName;
  console.info(`[orvane deploy] ${botName}: archiving ${folder || "/"} from ${threadId} as ${slug}`);
  const request = { slug, session_id: threadId, path: folder };
  // The platform deploys the folder by itself, but not before this page has asked it to.
  const archive = await confirmPageCloseDuring(
    cloudApi.post(`${appsPath(bot)}/archives/from-session`, request, ARCHIVE_TIMEOUT),
  );
  const source = { type: "tar", url: archiveSchema.parse(archive).source_ref };

  const known = apps.find((app) => app.slug === slug);
  if (known) await cloudApi.patch(appPath(bot, slug), { source, enabled: true });
  else await cloudApi.post(appsPath(bot), { slug, name, source, enabled: true });

  const app = await startDeployment(bot, { slug, name }).catch(async (error: unknown) => {
    console.warn(`[orvane deploy] ${slug}: ${reasonOf(error)}`);
    const started =
      mayHaveTakenEffect(error) &&
      (await findStartedDeployment(bot, { slug, name }, known?.latest_deployment.created_at));
    if (started) return started;
    throw new HttpError(`Deploy failed: ${reasonOf(error)}`, 502);
  });
  console.info(`[orvane deploy] ${slug}: ${app.status ?? ""} ${app.url ?? ""}`);
  return app;
}

type AppName = Pick<AppSummary, "slug" | "name">;

async function startDeployment(bot: BotRecord, { slug, name }: AppName): Promise<AppSummary> {
  const response = await cloudApi.post(`${appPath(bot, slug)}/deploy`, {}, DEPLOY_TIMEOUT);
  const { deployment, status } = deploymentResponse.parse(response);
  const app = summarizeApp(slug, name, deployment);
  return {
    ...app,
    status: app.status ?? status ?? null,
    deployedAt: app.deployedAt ?? new Date().toISOString(),
  };
}

/**
 * Looks for a deployment whose response was lost. Returns undefined if none has started since `lastDeployedAt`, or if
 * it has failed. If the platform cannot be reached, the deployment counts as running.
 */
async function findStartedDeployment(
  bot: BotRecord,
  { slug, name }: AppName,
  lastDeployedAt: string | null = null,
): Promise<AppSummary | undefined> {
  const apps = await readBotApps(bot).catch(ignored("the deployment may be running"));
  if (!apps) return { ...summarizeApp(slug, name, {}), status: "deploying" };
  const app = apps.find((other) => other.slug === slug);
  if (!app || app.status === "failed") return undefined;
  return isDeployInProgress(app.status) || app.deployedAt !== lastDeployedAt ? app : undefined;
}

/** Deploys an app again with its saved configuration. Returns null if the platform no longer lists it. */
export async function redeployApp(bot: BotRecord, slug: string): Promise<AppSummary | null> {
  const path = appPath(bot, slug);
  const findApp = async () =>
    (await readBotApps(bot).catch(ignored(LIST_FOLLOWS, []))).find((app) => app.slug === slug);
  console.info(`[orvane deploy] ${bot.project.name}: redeploying ${slug}`);
  try {
    await cloudApi.post(`${path}/deploy`, {}, DEPLOY_TIMEOUT);
  } catch (error) {
    const status = statusOf(error) ?? 502;
    const app = status >= 500 ? await findApp() : undefined;
    if (status === 504 || isDeployInProgress(app?.status)) throw new HttpError(STILL_DEPLOYING, 504);
    const reason = (status === 502 && app?.error) || reasonOf(error);
    console.warn(`[orvane deploy] ${slug}: redeploy failed: ${reason}`);
    throw new HttpError(`Deploy failed: ${reason}`, status >= 400 && status < 500 ? status : 502);
  }
  const app = await findApp();
  console.info(`[orvane deploy] ${slug}: ${app?.status ?? "deployed"} ${app?.url ?? ""}`);
  return app ?? null;
}
