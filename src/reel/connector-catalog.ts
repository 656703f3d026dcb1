import { ignored } from "@shared/errors/ignored";
import type { ConnectorCatalogCard } from "@/lib/connectors/connector-state";
import { fetchLocalApi } from "@/lib/local-api/local-api";

type CatalogBySlug = ReadonlyMap<string, ConnectorCatalogCard>;

let catalog: Promise<CatalogBySlug> | undefined;

/** Loads the catalogue of connectors, once per page load. The result is empty if the request fails. */
export function loadConnectorCatalog(): Promise<CatalogBySlug> {
  catalog ??= requestCatalog().catch(ignored("the scene shows letters instead of icons", new Map()));
  return catalog;
}

async function requestCatalog(): Promise<CatalogBySlug> {
  const { cards = [] } = await fetchLocalApi<{ cards?: readonly ConnectorCatalogCard[] }>("/api/connectors/catalog");
  return new Map(cards.map((card) => [card.slug, card]));
}
