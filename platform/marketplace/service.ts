import { type Context, Hono } from "hono";
import { z } from "zod";
import { currentOwnerId } from "../accounts/memberships";
import type { SignedIn } from "../accounts/signed-in";
import type { ComputerFiles } from "../computer/computer";
import type { Platform, Service } from "../platform";
import type { InProject } from "../projects/project-routes";
import type { Projects } from "../projects/service";
import { jsonBody } from "../server/json-body";
import { type Catalog, type CatalogItem, openCatalogs } from "./catalog";
import { type BotTemplate, createBotTemplate, type InstalledItem, installItem, titleOf } from "./install";
import { FEATURED } from "./shipped-registries";

const PAGE_SIZE_MAX = 200;
const QUERY_LENGTH_MAX = 200;
const NO_SUCH_ITEM = { message: "There is no such item in the marketplace", code: "item_not_found" };

const itemsQuery = z.object({
  query: z
    .string()
    .default("")
    .transform((text) => text.slice(0, QUERY_LENGTH_MAX)),
  type: z.string().optional(),
  source: z.string().optional(),
  limit: z.coerce.number().int().min(1).max(PAGE_SIZE_MAX).catch(60),
  offset: z.coerce.number().int().min(0).catch(0),
});

/** The marketplace service. Each account has its own registries; `ownerId` identifies the account by its owner. */
export interface Marketplace extends Service {
  install(ownerId: string, itemId: string, files: ComputerFiles): Promise<InstalledItem>;
  templateOf(ownerId: string, itemId: string): BotTemplate | undefined;
}

/**
 * The service for the marketplace, whose items bots can install. The items come from the registries that the account
 * has enabled.
 */
export function openMarketplace(platform: Platform, { startThread }: Pick<Projects, "startThread">): Marketplace {
  const catalogs = openCatalogs(platform);
  const catalogOf = ({ var: { user } }: Pick<Context<SignedIn>, "var">): Catalog => catalogs(currentOwnerId(user));
  const api = new Hono<InProject>();

  api.get("/marketplace/items", (context) => {
    const { query, type, source, limit, offset } = itemsQuery.parse(context.req.query());
    const catalog = catalogOf(context);
    const words = query.toLowerCase().split(/\s+/);
    const found = catalog
      .sources()
      .flatMap(({ items }) => items)
      .filter((item) => (!source || item.sourceId === source) && (!type || item.type === type))
      .filter((item) => {
        const text = searchTextOf(item);
        return words.every((word) => text.includes(word));
      })
      .sort((one, other) => titleOf(one).localeCompare(titleOf(other)));
    const pending = catalog.countPending();
    return context.json({
      items: found.slice(offset, offset + limit).map(describeItem),
      total: found.length,
      hasMore: offset + limit < found.length,
      loading: pending > 0,
      pending,
    });
  });

  api.get("/marketplace/items/:itemId", (context) => {
    const catalog = catalogOf(context);
    const item = catalog.find(context.req.param("itemId"));
    if (!item) return context.json(NO_SUCH_ITEM, 404);
    const { projectAgents, projectTriggers, readme, files } = item;
    return context.json({
      ...describeItem(item),
      projectAgents: projectAgents.map(({ name, title, description }) => ({ name, title, description })),
      projectTriggers,
      readme,
      files: files.map(({ target }) => ({ target })),
      dependencyItems: catalog.withDependencies(item).slice(0, -1).map(describeItem),
    });
  });

  api.get("/marketplace/marketplaces", (context) =>
    context.json({
      marketplaces: catalogOf(context)
        .sources()
        .map(({ id, label, items }) => ({ id, label, count: items.length })),
    }),
  );

  api.get("/marketplace/marketplaces/featured", (context) => {
    const catalog = catalogOf(context);
    return context.json({
      featured: FEATURED.map(({ registry: _, ...registry }) => ({
        ...registry,
        added: catalog.isSwitchedOn(registry.address),
      })),
    });
  });

  const newSource = z.object({
    address: z.string().trim().min(1).max(2000),
    label: z.string().trim().max(200).default(""),
  });
  api.post("/marketplace/sources", jsonBody(newSource), (context) => {
    const { address, label } = context.req.valid("json");
    const catalog = catalogOf(context);
    if (!catalog.isRegistryAddress(address)) return context.json({ message: "A registry has an http address" }, 400);
    if (!catalog.switchOn(address, label)) {
      return context.json({ message: "This account has as many registries as it can have" }, 400);
    }
    return context.json({ address }, 201);
  });

  /** Starts a thread in which the bot installs the item. */
  api.post("/projects/:projectId/marketplace/install-session", jsonBody(z.object({ id: z.string() })), (context) => {
    const { project, user } = context.var;
    const item = catalogs(project.ownerId).find(context.req.valid("json").id);
    if (!item) return context.json(NO_SUCH_ITEM, 404);
    const sessionId = startThread({
      projectId: project.projectId,
      ownerId: user.userId,
      agentName: project.agent.name,
      customName: `Add ${titleOf(item)}`,
      initialPrompt: `Add "${item.id}" from the marketplace`,
      metadata: { kind: "marketplace-install", item_id: item.id },
    });
    return context.json({ session_id: sessionId }, 201);
  });

  return {
    api: new Hono<SignedIn>().route("/", api),
    install: (ownerId, itemId, files) => installItem(catalogs(ownerId), itemId, files),
    templateOf: (ownerId, itemId) => createBotTemplate(catalogs(ownerId), itemId),
  };
}

function searchTextOf({ name, title, description, type, sourceLabel }: CatalogItem): string {
  return [name, title, description, type, sourceLabel].join(" ").toLowerCase();
}

function describeItem(item: CatalogItem): object {
  const { id, name, title, type, description, owner, sourceUrl, capabilities, dependencies, files, sourceLabel } = item;
  return {
    ...{ id, name, title, type, description, owner, sourceUrl, capabilities, dependencies },
    marketplaceLabel: sourceLabel,
    fileCount: files.length,
  };
}
