import { sdkRest } from "../rest/rest";

export interface MarketplaceQuery {
  readonly query?: string;
  readonly type?: string;
  readonly source?: string;
  readonly limit?: number;
  readonly offset?: number;
}

/** The marketplace: items that users share, and the sources that list them. */
export const marketplace = {
  items: ({ query, type, source, limit, offset }: MarketplaceQuery = {}) =>
    sdkRest.get("/marketplace/items", { query: { query, type, source, limit, offset } }),
  item: (item: string) => sdkRest.get(itemPath(item), { failure: "Item not found" }),
  itemFile: (item: string, path: string) =>
    sdkRest.get(`${itemPath(item)}/file`, { query: { path }, failure: "File not found" }),
  marketplaces: () => sdkRest.get("/marketplace/marketplaces"),
  featured: () => sdkRest.get("/marketplace/marketplaces/featured"),
  sources: {
    list: () => sdkRest.get("/marketplace/sources"),
    add: (source: object) =>
      sdkRest.post("/marketplace/sources", source, { failure: "Failed to add marketplace source" }),
    remove: (source: string) =>
      sdkRest.delete(`/marketplace/sources/${encodeURIComponent(source)}`, {
        failure: "Failed to remove marketplace source",
      }),
  },
};

function itemPath(item: string): string {
  return `/marketplace/items/${encodeURIComponent(item)}`;
}
