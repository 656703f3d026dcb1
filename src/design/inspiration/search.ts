import type { DesignBridge } from "@shared/bridge/design";
import type { InspirationItem, InspirationKind, InspirationPlatform } from "@shared/design/inspiration";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { createStore, type Store } from "../model/store";

export interface SearchState {
  readonly kind: InspirationKind;
  readonly platform: InspirationPlatform;
  /** Whether the search is more thorough, which costs the user credits. */
  readonly isDeep: boolean;
  /** The query of the shown results; null before the first search of a kind. */
  readonly shownQuery: string | null;
  readonly items: readonly InspirationItem[];
  readonly hasMore: boolean;
  readonly running: "search" | "more" | null;
  readonly error: string;
}

export interface InspirationSearch extends Store<SearchState> {
  /** Starts a search. A blank text is ignored. Never rejects: a failure is stored in the state. */
  search(text: string): Promise<void>;
  loadMore(): Promise<void>;
  showKind(kind: InspirationKind): void;
  /** Switches to another platform and repeats the search there. */
  showPlatform(platform: InspirationPlatform): void;
  setDeep(isDeep: boolean): void;
}

const NO_RESULTS = { shownQuery: null, items: [], hasMore: false, running: null, error: "" } as const;

/**
 * Searches the service's screens. If the user makes another choice meanwhile, the response to the earlier request is
 * ignored.
 */
export function createInspirationSearch({ inspirationSearch }: DesignBridge): InspirationSearch {
  const store = createStore<SearchState>({ kind: "screens", platform: "ios", isDeep: false, ...NO_RESULTS });
  let latest: { readonly query: string } | undefined;
  /** The last loaded page of flows or sections. */
  let lastPage = 1;

  async function requestResults(query: string, running: "search" | "more"): Promise<void> {
    if (!inspirationSearch || !query.trim()) return;
    const { kind, platform, isDeep, items } = store.get();
    const shown = running === "more" ? items : [];
    const page = running === "more" ? lastPage + 1 : 1;
    const current = { query };
    latest = current;
    store.set(running === "search" ? { ...NO_RESULTS, running } : { running, error: "" });
    try {
      const results = await inspirationSearch({
        ...{ kind, query, platform, page },
        ...(kind === "screens" && running === "more" && { exclude: shown.map(({ id }) => id) }),
        ...(kind === "screens" && isDeep && { mode: "deep" }),
      });
      if (latest !== current) return;
      const known = new Set(shown.map(({ id }) => id));
      const fresh = results.items.filter(({ id }) => !known.has(id) && known.add(id));
      lastPage = page;
      store.set({
        ...{ shownQuery: query, running: null, items: [...shown, ...fresh] },
        hasMore: results.hasMore && fresh.length > 0,
      });
    } catch (error) {
      if (latest === current) store.set({ running: null, error: bridgeErrorText(error) });
    }
  }

  return {
    get: store.get,
    subscribe: store.subscribe,
    search: (text) => requestResults(text, "search"),
    loadMore: () => requestResults(store.get().shownQuery ?? "", "more"),
    showKind(kind) {
      latest = undefined;
      store.set({ kind, ...NO_RESULTS });
    },
    showPlatform(platform) {
      store.set({ platform });
      if (latest) void requestResults(latest.query, "search");
    },
    setDeep: (isDeep) => store.set({ isDeep }),
  };
}
