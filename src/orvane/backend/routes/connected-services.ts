import { jsonResponse } from "../router/responses";
import { registerGet } from "../router/router";
import { connectorInventory } from "../runtime/connectors/inventory";
import { requestedBots } from "../runtime/connectors/requested-bots";

/** Route that lists the connected apps of a bot, or of all bots if the request names none. */
export function registerConnectedServicesRoute(): void {
  registerGet("/api/connectors/connected", async ({ url }) => {
    const bots = await requestedBots(url.searchParams.get("botId"));
    try {
      return jsonResponse({ services: await connectorInventory(bots), credentialStore: "ok" });
    } catch (error) {
      console.warn("[orvane connectors] inventory failed:", error);
      return jsonResponse({ services: {}, credentialStore: "unavailable" });
    }
  });
}
