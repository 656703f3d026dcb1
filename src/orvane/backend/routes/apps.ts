import { z } from "zod";
import { appConfigToCloud, isAppConfig, normalizeAppConfig, validateAppConfig } from "@/lib/deployments/app-config";
import { parseAppLogs } from "@/lib/deployments/app-logs";
import { cloudApi } from "../platform/cloud-api";
import { bareOrWrappedList } from "../platform/lenient-fields";
import { undefinedIfNotFound } from "../platform/not-found";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPatch, registerPost } from "../router/router";
import {
  appPath,
  appsPath,
  deploymentResponse,
  readAllApps,
  readBotApps,
  requireAppSlug,
} from "../runtime/apps/bot-apps";
import { deployFolder, redeployApp } from "../runtime/apps/deploy-app";
import { ensureBotsLoaded, loadBot } from "../runtime/bots/load-bots";
import { listBots } from "../runtime/bots/registry";

const text = z.string().catch("");
const folderSchema = z.object({ threadId: text, path: text, slug: text, name: text });
const cloudApps = bareOrWrappedList("apps", z.looseObject({ slug: z.string() }));

/** Routes for the web apps that bots publish. */
export function registerAppRoutes(): void {
  registerGet("/api/bots/:id/apps", async ({ params }) =>
    jsonResponse({ apps: await readBotApps(await loadBot(params.id)) }),
  );

  registerPost("/api/bots/:id/deploy", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const folder = folderSchema.parse(await body());
    const threadId = folder.threadId || bot.activeThreadId;
    if (!threadId) throw new HttpError("This bot has no thread yet");
    return jsonResponse({ app: await deployFolder(bot, { ...folder, threadId }) }, 201);
  });

  registerGet("/api/bots/:id/apps/:slug/logs", async ({ params }) => {
    const response = await cloudApi.get(`${appPath(await loadBot(params.id), params.slug)}/logs`);
    const logs = z.object({ data: z.unknown() }).safeParse(response).data?.data ?? response;
    return jsonResponse({ logs, lines: parseAppLogs(logs) });
  });

  registerGet("/api/deployments", async () => {
    await ensureBotsLoaded();
    return jsonResponse(await readAllApps(listBots()));
  });

  registerPost("/api/bots/:id/apps/:slug/redeploy", async ({ params }) =>
    jsonResponse({ app: await redeployApp(await loadBot(params.id), params.slug) }),
  );

  registerGet("/api/bots/:id/apps/:slug/config", async ({ params }) => {
    const slug = requireAppSlug(params.slug);
    const apps = cloudApps.parse(await cloudApi.get(appsPath(await loadBot(params.id))));
    const app = apps.find((candidate) => candidate.slug === slug);
    if (!app) throw new HttpError("No such app", 404);
    return jsonResponse({ config: normalizeAppConfig(app) });
  });

  registerPatch("/api/bots/:id/apps/:slug/config", async ({ params: { id, slug }, body }) => {
    const bot = await loadBot(id);
    const path = appPath(bot, slug);
    const { config } = await body();
    if (!isAppConfig(config)) throw new HttpError("That is not a complete app config");
    const problem = validateAppConfig(config);
    if (problem) throw new HttpError(problem);
    const response = await cloudApi.patch(path, appConfigToCloud(config));
    console.info(`[orvane deploy] ${bot.project.name}: saved config for ${slug}`);
    const saved = cloudApps.safeParse(response).data?.find((app) => app.slug === slug);
    return jsonResponse({ config: saved ? normalizeAppConfig(saved) : config });
  });

  registerPost("/api/bots/:id/apps/:slug/stop", async ({ params }) => {
    const response = await cloudApi.post(`${appPath(await loadBot(params.id), params.slug)}/stop`);
    return jsonResponse({ ok: true, status: deploymentResponse.parse(response).deployment.status ?? "stopped" });
  });

  registerDelete("/api/bots/:id/apps/:slug", async ({ params }) => {
    await undefinedIfNotFound(cloudApi.delete(appPath(await loadBot(params.id), params.slug)));
    return jsonResponse({ ok: true });
  });
}
