import { z } from "zod";
import type { ConnectorCatalogCard } from "@/lib/connectors/connector-state";
import { cloudApi } from "../../platform/cloud-api";
import { optionalText } from "../../platform/lenient-fields";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { connectorsPath, itemsOf } from "./connector-records";

const PAGE_SIZE = 100;
const PAGES_MAX = 6;
const NO_BLURB = "Connect this app";

const connectorSchema = z.object({
  slug: z.string().min(1),
  name: z.string(),
  provider: optionalText,
  platform: optionalText,
  iconUrl: optionalText,
  requestAuthType: optionalText,
  actions: z.array(z.unknown()).catch([]),
});

const appSchema = z.object({
  slug: z.string().min(1),
  name: z.string(),
  description: optionalText,
  categories: z.array(z.string()).catch([]),
  imgSrc: optionalText,
  authType: optionalText,
});

const pageSchema = z
  .object({ hasMore: z.boolean().catch(false), nextCursor: optionalText })
  .catch({ hasMore: false, nextCursor: undefined });

const discoveredSchema = z.object({
  slug: optionalText,
  id: optionalText,
  name: z.string(),
  description: optionalText,
  iconUrl: optionalText,
  icon: optionalText,
});

/**
 * Lists the apps that can be connected to a bot: those with actions in its project first, then the platform's app list,
 * or the discovery list if both are empty. A list that fails counts as empty.
 */
export async function connectorCatalog(bot: BotRecord | undefined): Promise<readonly ConnectorCatalogCard[]> {
  if (!bot) return [];
  const project = connectorsPath(botIdOf(bot));
  const status = await cloudApi
    .get<{ configured?: unknown; provider?: unknown } | undefined>("/connectors/connect-status")
    .catch(() => undefined);
  console.info(
    `[orvane connectors] connect-status: configured=${status?.configured === true} provider=${status?.provider}`,
  );
  const cards = new Map<string, ConnectorCatalogCard>();
  const add = (card: ConnectorCatalogCard) => {
    if (!cards.has(card.slug)) cards.set(card.slug, card);
  };
  for (const card of await projectCards(project)) add(card);
  for (const card of await appCards(project)) add(card);
  if (cards.size === 0) for (const card of await discoveredCards(project)) add(card);
  console.info(`[orvane connectors] catalog → ${cards.size} cards`);
  return [...cards.values()];
}

async function projectCards(project: string): Promise<readonly ConnectorCatalogCard[]> {
  const response = await cloudApi.get(`${project}/catalog`).catch((error) => {
    console.warn("[orvane connectors] project catalog failed:", error);
    return undefined;
  });
  return itemsOf(response, "connectors", connectorSchema)
    .filter(({ provider, platform }) => !(provider === "channel" && platform === "quarnel"))
    .map(({ slug, name, provider, iconUrl, requestAuthType, actions }) => ({
      slug,
      label: name,
      blurb: `${actions.length} ${actions.length === 1 ? "action" : "actions"} · ${provider ?? ""}`,
      logo: iconUrl ?? null,
      noAuth: requestAuthType === "none",
      domain: null,
    }));
}

async function appCards(project: string): Promise<readonly ConnectorCatalogCard[]> {
  const cards: ConnectorCatalogCard[] = [];
  let cursor: string | undefined;
  for (let page = 0; page < PAGES_MAX; page++) {
    const query = new URLSearchParams({ limit: String(PAGE_SIZE), ...(cursor && { cursor }) });
    const response = await cloudApi.get(`${project}/pipedream/apps?${query}`).catch(() => undefined);
    const apps = itemsOf(response, "apps", appSchema);
    cards.push(
      ...apps.map(({ slug, name, description, categories, imgSrc, authType }) => ({
        slug,
        label: name,
        blurb: description?.trim() || categories.slice(0, 2).join(" · ") || NO_BLURB,
        logo: imgSrc ?? null,
        noAuth: authType === "none",
        domain: null,
      })),
    );
    const { hasMore, nextCursor } = pageSchema.parse(response);
    if (apps.length === 0 || !hasMore || !nextCursor) break;
    cursor = nextCursor;
  }
  return cards;
}

async function discoveredCards(project: string): Promise<readonly ConnectorCatalogCard[]> {
  const response = await cloudApi.get(`${project}/discover/connectors`).catch(() => undefined);
  const listed = itemsOf(response, "connectors", discoveredSchema);
  const found = listed.length > 0 ? listed : itemsOf(response, "items", discoveredSchema);
  return found.map(({ slug, id, name, description, iconUrl, icon }) => ({
    slug: slug || id || name.toLowerCase().replace(/[^a-z0-9]+/g, "-"),
    label: name,
    blurb: description?.trim() || NO_BLURB,
    logo: iconUrl ?? icon ?? null,
    domain: null,
  }));
}
