import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPost } from "../router/router";
import { botIdOf } from "../runtime/bots/bot-record";
import { connectorCatalog, searchApps } from "../runtime/connectors/catalog";
import { forgetFlow, startConnectFlow } from "../runtime/connectors/connect-flows";
import { connectorInventory } from "../runtime/connectors/inventory";
import { NO_SUCH_BOT, requestedBots } from "../runtime/connectors/requested-bots";
import { revokeAccount } from "../runtime/connectors/revoke";

/** Routes to connect and disconnect the apps of a bot, or of all bots if the request names none. */
export function registerConnectorRoutes(): void {
  registerGet("/api/connectors/catalog", async ({ url }) => {
    const [bot] = await requestedBots(url.searchParams.get("botId"));
    const search = url.searchParams.get("q");
    const catalog = await (bot && search ? searchApps(bot, search) : connectorCatalog(bot));
    return jsonResponse({ ...catalog, source: "orvane", configured: true, mode: "managed" });
  });

  registerGet("/api/connectors", async ({ url }) => {
    const bots = await requestedBots(url.searchParams.get("botId"));
    const slugs = (url.searchParams.get("services") ?? "").split(",").filter(Boolean);
    const services = bots.length > 0 ? await connectorInventory(bots, slugs.length > 0 ? slugs : undefined) : {};
    return jsonResponse({ services });
  });

  registerPost("/api/connectors/:slug/authorize", async ({ params, body }) => {
    const { botId, name, alias } = await body();
    const [bot] = await requestedBots(typeof botId === "string" ? botId : null);
    if (!bot && botId) throw new HttpError(NO_SUCH_BOT, 404);
    if (!bot) throw new HttpError("Create a bot first — connectors belong to its workspace", 409);
    const trimmedText = (value: unknown) => (typeof value === "string" ? value.trim() : "");
    const url = await startConnectFlow(bot, { slug: params.slug, name: trimmedText(name), alias: trimmedText(alias) });
    return jsonResponse({ url });
  });

  registerDelete("/api/connectors/:slug/accounts/:accountId", async ({ params, url }) => {
    const bots = await requestedBots(url.searchParams.get("botId"));
    if (bots.length === 0) throw new HttpError("No workspace", 409);
    await revokeAccount(bots, params.slug, params.accountId);
    for (const bot of bots) forgetFlow(botIdOf(bot), params.slug);
    return jsonResponse({ ok: true });
  });
}
