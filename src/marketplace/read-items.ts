import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { MarketplaceItem } from "./marketplace-item";

const MARKETPLACE_PAGE_SIZE = 60;

export interface ItemFilter {
  readonly query: string;
  /** A marketplace's id; empty for all. */
  readonly source: string;
}

export interface FoundItems {
  readonly items: readonly MarketplaceItem[];
  readonly total: number;
  readonly hasMore: boolean;
  /** Whether the platform is still loading registries. `pending` is their number. */
  readonly isLoading: boolean;
  readonly pending: number;
}

interface ItemsResponse {
  readonly items?: readonly MarketplaceItem[];
  readonly total?: number;
  readonly hasMore?: boolean;
  readonly loading?: boolean;
  readonly pending?: number;
}

const NOTHING: FoundItems = { items: [], total: 0, hasMore: true, isLoading: false, pending: 0 };

/** Reads the first page, and further ones until at least `count` items are found. */
export async function readItems(filter: ItemFilter, count = 0): Promise<FoundItems> {
  let found = await readNextPage(NOTHING, filter);
  for (let before = 0; found.hasMore && before < found.items.length && found.items.length < count; ) {
    before = found.items.length;
    found = await readNextPage(found, filter);
  }
  return found;
}

export async function readNextPage({ items }: FoundItems, { query, source }: ItemFilter): Promise<FoundItems> {
  const parameters = new URLSearchParams({ limit: String(MARKETPLACE_PAGE_SIZE), offset: String(items.length) });
  if (query) parameters.set("query", query);
  if (source) parameters.set("source", source);
  const response = await fetchLocalApi<ItemsResponse>(`/api/marketplace/items?${parameters}`);
  const page = response.items ?? [];
  const known = new Set(items.map(({ id }) => id));
  const pending = response.pending ?? 0;
  return {
    items: [...items, ...page.filter(({ id }) => !known.has(id))],
    total: response.total ?? items.length + page.length,
    hasMore: response.hasMore === true,
    isLoading: response.loading === true || pending > 0,
    pending,
  };
}
