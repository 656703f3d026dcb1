import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import type { ConnectorCatalogCard } from "@/lib/connectors/connector-state";
import { cloudApi } from "../../platform/cloud-api";
import { optionalText } from "../../platform/lenient-fields";
import { undefinedIfNotFound } from "../../platform/not-found";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { connectorsPath, parseListItems } from "./connector-records";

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

export interface Catalog {
  readonly cards: readonly ConnectorCatalogCard[];
  /** Whether apps may be missing from the list because it is too long. `searchApps` finds these too. */
  readonly isPartial?: boolean;
  /** The error message if some apps could not be loaded. */
  readonly error?: string;
}

/**
 * Lists the apps that can be connected to a bot: those with actions in its project first, then the platform's app list,
 * or the discovery list if both are empty. Throws only if nothing could be loaded.
 */
export async function connectorCatalog(bot: BotRecord | undefined): Promise<Catalog> {
  if (!bot) return { cards: [] };
  const project = connectorsPath(botIdOf(bot));
  const status = await cloudApi
    .get<{ configured?: unknown; provider?: unknown } | undefined>("/connectors/connect-status")
    .catch(ignored("it is only logged"));
  console.info(
    `[orvane connectors] connect-status: configured=${status?.configured === true} provider=${status?.provider}`,
  );
  const cards = new Map<string, ConnectorCatalogCard>();
  const failures: unknown[] = [];
  const addCards = async (list: AsyncIterable<ConnectorCatalogCard>) => {
    try {
      for await (const card of list) if (!cards.has(card.slug)) cards.set(card.slug, card);
    } catch (error) {
      console.warn("[orvane connectors] a part of the catalog failed:", error);
      failures.push(error);
    }
  };
  await addCards(projectCards(project));
  let isPartial = false;
  const onMore = () => {
    isPartial = true;
  };
  await addCards(appCards(project, { onMore }));
  if (cards.size === 0) await addCards(discoveredCards(project));
  console.info(`[orvane connectors] catalog → ${cards.size} cards`);
  if (failures.length === 0) return { cards: [...cards.values()], isPartial };
  if (cards.size === 0) throw failures[0];
  return { cards: [...cards.values()], error: `Some apps are missing: ${reasonOf(failures[0])}` };
}

/** Searches all apps of the platform, including those that the catalogue leaves out because it is too long. */
export async function searchApps(bot: BotRecord, search: string): Promise<Catalog> {
  const cards: ConnectorCatalogCard[] = [];
  for await (const card of appCards(connectorsPath(botIdOf(bot)), { search })) cards.push(card);
  return { cards };
}

async function* projectCards(project: string): AsyncGenerator<ConnectorCatalogCard> {
  const response = await undefinedIfNotFound(cloudApi.get(`${project}/catalog`));
  yield* parseListItems(response, "connectors", connectorSchema)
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

interface AppQuery {
  readonly search?: string;
  /** Called if the platform has more apps than are read. */
  readonly onMore?: () => void;
}

async function* appCards(project: string, { search, onMore }: AppQuery): AsyncGenerator<ConnectorCatalogCard> {
  let cursor: string | undefined;
  for (let page = 0; page < PAGES_MAX; page++) {
    const query = new URLSearchParams({
      limit: String(PAGE_SIZE),
      ...(search && { q: search }),
      ...(cursor && { cursor }),
    });
    const response = await undefinedIfNotFound(cloudApi.get(`${project}/pipedream/apps?${query}`));
    const apps = parseListItems(response, "apps", appSchema);
    yield* apps.map(({ slug, name, description, categories, imgSrc, authType }) => ({
      slug,
      label: name,
      blurb: description?.trim() || categories.slice(0, 2).join(" · ") || NO_BLURB,
      logo: imgSrc ?? null,
      noAuth: authType === "none",
      domain: null,
    }));
    const { hasMore, nextCursor } = pageSchema.parse(response);
    if (apps.length === 0 || !hasMore || !nextCursor) return;
    cursor = nextCursor;
  }
  onMore?.();
}

async function* discoveredCards(project: string): AsyncGenerator<ConnectorCatalogCard> {
  const response = await undefinedIfNotFound(cloudApi.get(`${project}/discover/connectors`));
  const listed = parseListItems(response, "connectors", discoveredSchema);
  const found = listed.length > 0 ? listed : parseListItems(response, "items", discoveredSchema);
  yield* found.map(({ slug, id, name, description, iconUrl, icon }) => ({
    slug: slug || id || name.toLowerCase().replace(/[^a-z0-9]+/g, "-"),
    label: name,
    blurb: description?.trim() || NO_BLURB,
    logo: iconUrl ?? icon ?? null,
    domain: null,
  }));
}
