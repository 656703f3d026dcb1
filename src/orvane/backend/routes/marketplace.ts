import { z } from "zod";
import { cloudApi } from "../platform/cloud-api";
import { optionalText } from "../platform/lenient-fields";
import { undefinedIfNotFound } from "../platform/not-found";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPost } from "../router/router";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { installItem } from "../runtime/marketplace/install-item";

const PROJECT_TEMPLATE = "registry:project";
const ITEM_FILTERS = ["query", "type", "source", "limit", "offset"];

const trimmed = z.string().trim().catch("");
const newSource = z.object({ address: trimmed, label: optionalText, gitRef: optionalText });
const installation = z.object({
  id: trimmed,
  botId: trimmed,
  newBotName: trimmed,
  title: trimmed,
  type: z.string().catch(""),
});

/** Routes for the marketplace. Read routes return the platform's responses unchanged. */
export function registerMarketplaceRoutes(): void {
  registerGet("/api/marketplace/items", ({ url }) => {
    const query = new URLSearchParams();
    for (const name of ITEM_FILTERS) {
      const value = url.searchParams.get(name)?.trim();
      if (value) query.set(name, value);
    }
    return platformResponse(`/marketplace/items${query.size > 0 ? `?${query}` : ""}`);
  });

  registerGet("/api/marketplace/marketplaces", () => platformResponse("/marketplace/marketplaces"));

  registerGet("/api/marketplace/marketplaces/featured", () => platformResponse("/marketplace/marketplaces/featured"));

  registerGet("/api/marketplace/items/:id", ({ params }) => platformResponse(itemPath(params.id)));

  registerGet("/api/marketplace/items/:id/file", ({ params, url }) => {
    const path = url.searchParams.get("path")?.trim();
    if (!path) throw new HttpError("path is required");
    return platformResponse(`${itemPath(params.id)}/file?${new URLSearchParams({ path })}`);
  });

  registerGet("/api/marketplace/sources", () => platformResponse("/marketplace/sources"));

  registerPost("/api/marketplace/sources", async ({ body }) => {
    const source = newSource.parse(await body());
    if (!source.address) throw new HttpError("address is required");
    return jsonResponse(await cloudApi.post("/marketplace/sources", source));
  });

  registerDelete("/api/marketplace/sources/:id", async ({ params }) =>
    jsonResponse(await undefinedIfNotFound(cloudApi.delete(`/marketplace/sources/${encodeURIComponent(params.id)}`))),
  );

  registerPost("/api/marketplace/install", async ({ body, attempt }) => {
    await ensureBotsLoaded();
    const { id: itemId, botId, newBotName, title, type } = installation.parse(await body());
    if (!itemId) throw new HttpError("id is required");
    if (!botId && !newBotName) throw new HttpError("botId or newBotName is required");
    const target = botId ? { botId } : { newBotName };
    const isProjectTemplate = type === PROJECT_TEMPLATE;
    return jsonResponse(await installItem({ itemId, title: title || itemId, isProjectTemplate, target }, attempt));
  });
}

async function platformResponse(path: string): Promise<Response> {
  return jsonResponse(await cloudApi.get(path));
}

function itemPath(id: string): string {
  return `/marketplace/items/${encodeURIComponent(id)}`;
}
