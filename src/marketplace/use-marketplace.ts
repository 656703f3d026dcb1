import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { type FoundItems, type ItemFilter, readItems, readNextPage } from "./read-items";

/** How long after a response the items are read again while the platform is still loading registries. */
const REGISTRY_POLL_MS = 2500;

/** A registry that is switched on. */
export interface MarketplaceEntry {
  readonly id: string;
  readonly label: string;
  readonly count: number;
}

/** Loads the items that match a filter, and keeps them up to date while registries are loading. */
export function useMarketplace({ query, source }: ItemFilter) {
  const [found, setFound] = useState<FoundItems>();
  const [marketplaces, setMarketplaces] = useState<readonly MarketplaceEntry[]>([]);
  const [hasFailed, setFailed] = useState(false);
  const [loadError, setLoadError] = useState<string>();
  const [isRefreshing, setRefreshing] = useState(false);
  const [isLoadingPage, setLoadingPage] = useState(false);
  const [loadsDone, setLoadsDone] = useState(0);
  /** Only the responses of the latest load count. */
  const latestLoad = useRef(0);

  /** Reloads keep the pages that are open, and a failure of theirs keeps the list. */
  async function load(isReload: boolean): Promise<void> {
    latestLoad.current += 1;
    const load = latestLoad.current;
    const [items, entries] = await Promise.all([
      readItems({ query, source }, isReload ? found?.items.length : 0).catch((error: unknown) => reasonOf(error)),
      fetchLocalApi<{ marketplaces?: readonly MarketplaceEntry[] }>("/api/marketplace/marketplaces").catch(
        ignored("the filter keeps the marketplaces that it knows"),
      ),
    ]);
    if (load !== latestLoad.current) return;
    if (typeof items === "string") {
      setLoadError(items);
      if (!isReload) setFailed(true);
    } else {
      setFound(items);
      if (entries) setMarketplaces(entries.marketplaces ?? []);
      setLoadError(undefined);
      setFailed(false);
    }
    setRefreshing(false);
    setLoadsDone((done) => done + 1);
  }

  const loadFirst = useEffectEvent(() => void load(false));
  const reload = useEffectEvent(() => void load(true));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new filter starts a new load, which reads it
  useEffect(() => loadFirst(), [query, source]);

  const isPolling = found?.isLoading === true && !hasFailed;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each completed load schedules the next one
  useEffect(() => {
    if (!isPolling) return undefined;
    const timer = setTimeout(reload, REGISTRY_POLL_MS);
    return () => clearTimeout(timer);
  }, [isPolling, loadsDone]);

  return {
    found,
    /** The largest first. */
    marketplaces: marketplaces.toSorted((one, other) => other.count - one.count),
    phase: hasFailed ? ("error" as const) : found ? ("ready" as const) : ("loading" as const),
    loadError,
    dismissLoadError: () => setLoadError(undefined),
    isRefreshing,
    refresh() {
      setRefreshing(true);
      void load(true);
    },
    tryAgain() {
      setFailed(false);
      setFound(undefined);
      void load(false);
    },
    isLoadingPage,
    async showMore(): Promise<void> {
      if (!found?.hasMore || isLoadingPage) return;
      setLoadingPage(true);
      const load = latestLoad.current;
      try {
        const next = await readNextPage(found, { query, source });
        if (load === latestLoad.current) setFound(next);
      } catch (error) {
        if (load === latestLoad.current) setLoadError(reasonOf(error));
      }
      setLoadingPage(false);
    },
  };
}

export type Marketplace = ReturnType<typeof useMarketplace>;
