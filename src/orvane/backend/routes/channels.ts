import { ignored } from "@shared/errors/ignored";
import { cloudApi } from "../platform/cloud-api";
import { undefinedIfNotFound } from "../platform/not-found";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPost, registerPut } from "../router/router";
import { channelPath, listChannels, OFFERED_CHANNELS, readInstallation } from "../runtime/bots/channels";
import { loadBot } from "../runtime/bots/load-bots";

/** Routes for a bot's messaging channels, and for live calls, which run over its Sonvik channel. */
export function registerChannelRoutes(): void {
  registerGet("/api/bots/:id/channels", async ({ params }) =>
    jsonResponse(await listChannels(await loadBot(params.id))),
  );

  registerDelete("/api/bots/:id/channels/:channel", async ({ params }) => {
    const bot = await loadBot(params.id);
    const channel = OFFERED_CHANNELS.find((id) => id === params.channel);
    if (!channel) throw new HttpError("That channel isn't available here yet");
    await undefinedIfNotFound(cloudApi.delete(`${channelPath(bot, channel)}/installation`));
    console.info(`[orvane channels] ${bot.project.name}: disconnected ${channel}`);
    return jsonResponse({ ok: true });
  });

  registerPost("/api/bots/:id/channels/sonvik/connect", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { apiKey } = await body();
    if (typeof apiKey !== "string" || !apiKey.trim()) throw new HttpError("Paste your Sonvik API key");
    const install = await cloudApi.post(`${channelPath(bot, "sonvik")}/connect`, { api_key: apiKey.trim() });
    console.info(`[orvane channels] ${bot.project.name}: connected Sonvik`);
    return jsonResponse({ install });
  });

  registerGet("/api/bots/:id/channels/sonvik", async ({ params }) => {
    const bot = await loadBot(params.id);
    return jsonResponse({ install: await cloudApi.get(`${channelPath(bot, "sonvik")}/installation`) });
  });

  registerPut("/api/bots/:id/channels/sonvik/settings", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    return jsonResponse({ install: await cloudApi.put(`${channelPath(bot, "sonvik")}/settings`, await body()) });
  });

  registerPost("/api/bots/:id/voice/player", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { threadId } = await body();
    if (typeof threadId !== "string") throw new HttpError("A thread is needed");
    const path = `${channelPath(bot, "sonvik")}/player`;
    return jsonResponse(await cloudApi.post(path, { session_id: threadId }, { timeoutMs: 30_000 }));
  });

  registerPost("/api/bots/:id/voice/live", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { threadId, sdp, instructions } = await body();
    if (typeof threadId !== "string" || typeof sdp !== "string") {
      throw new HttpError("A thread and an offer are needed");
    }
    const offer = { session_id: threadId, sdp, instructions: typeof instructions === "string" ? instructions : "" };
    const [call, installation] = await Promise.all([
      cloudApi.post<{ settings?: unknown } | undefined>(`${channelPath(bot, "sonvik")}/live`, offer, {
        timeoutMs: 45_000,
      }),
      readInstallation(bot, "sonvik").catch(ignored("the call then has its default settings")),
    ]);
    return jsonResponse({ ...call, settings: call?.settings ?? installation?.settings ?? null });
  });

  registerPost("/api/bots/:id/voice/live/:sonvikSessionId/turns", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { turns } = await body();
    const path = `${channelPath(bot, "sonvik")}/live/${encodeURIComponent(params.sonvikSessionId)}/turns`;
    await cloudApi.post(path, { turns: Array.isArray(turns) ? turns : [] });
    return jsonResponse({ ok: true });
  });
}
