import { cloudApi } from "../platform/cloud-api";
import { undefinedIfNotFound } from "../platform/not-found";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPost } from "../router/router";
import { type BotRecord, botIdOf } from "../runtime/bots/bot-record";
import { requestedBots, requireRequestedBot } from "../runtime/connectors/requested-bots";

const CONNECT_TIMEOUT_MS = 30_000;

/** Routes for a bot's image-generation service. Its API key is sent to the platform and never stored on this device. */
export function registerImageServiceRoutes(): void {
  registerGet("/api/quarnel", async ({ url }) => {
    const botId = url.searchParams.get("botId");
    const [bot] = botId ? await requestedBots(botId) : [];
    if (!bot) return jsonResponse({ available: false, installation: null });
    const installation = await undefinedIfNotFound(cloudApi.get(`${channelPath(bot)}/installation`));
    return jsonResponse({ available: true, installation: installation ?? null });
  });

  registerPost("/api/quarnel/connect", async ({ body }) => {
    const { botId, apiKey } = await body();
    const bot = await requireRequestedBot(botId);
    const key = typeof apiKey === "string" ? apiKey.trim() : "";
    if (!key) throw new HttpError("Paste your Quarnel API key");
    const installation = await cloudApi.post(
      `${channelPath(bot)}/connect`,
      { api_key: key },
      { timeoutMs: CONNECT_TIMEOUT_MS },
    );
    console.info(`[orvane quarnel] ${bot.project.name}: connected`);
    return jsonResponse({ installation });
  });

  registerDelete("/api/quarnel", async ({ url }) => {
    const bot = await requireRequestedBot(url.searchParams.get("botId"));
    await undefinedIfNotFound(cloudApi.delete(`${channelPath(bot)}/installation`));
    console.info(`[orvane quarnel] ${bot.project.name}: disconnected`);
    return jsonResponse({ ok: true });
  });
}

function channelPath(bot: BotRecord): string {
  return `/projects/${botIdOf(bot)}/channels/quarnel`;
}
