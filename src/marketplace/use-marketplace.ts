import { useEffect, useEffectEvent, useState } from "react";
import { LatestValue, useLatestValue } from "@/lib/loading/latest-value";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { pollEvery } from "@/lib/polling/poll-every";
import { type FoundItems, type ItemFilter, readItems, readNextPage } from "./read-items";

/** The delay before the items are loaded again while the platform is still loading registries. */
const REGISTRY_POLL_MS = 2500;

/** A registry that is switched on. */
export interface MarketplaceEntry {
  readonly id: string;
  readonly label: string;
  readonly count: number;
}

type FilteredItems = FoundItems & { readonly filter: ItemFilter };

/** Loads the items that match a filter, and keeps them up to date while registries are loading. */
export function useMarketplace({ query, source }: ItemFilter) {
  // One store for all filters: while the items for a new filter load, the previous ones stay on screen.
  const [latest, setLatest] = useState(() => new LatestValue<FilteredItems>());
  const loaded = useLatestValue(latest);
  const entries = useApiResource<{ marketplaces?: readonly MarketplaceEntry[] }>("/api/marketplace/marketplaces");
  const refreshing = useAction({ isQuiet: true });
  const paging = useAction({ isQuiet: true });
  const [dismissedError, setDismissedError] = useState<unknown>();
  const found = loaded.value;
  const isCurrent = found?.filter.query === query && found.filter.source === source;

  const withFilter = async (items: Promise<FoundItems>) => ({ ...(await items), filter: { query, source } });
  const load = useEffectEvent(() => {
    latest.cancel(); // drop the response for the previous filter
    void latest.load(() => withFilter(readItems({ query, source })));
  });
  /** Reloads all pages that are open. */
  const reload = () =>
    Promise.all([latest.poll(() => withFilter(readItems({ query, source }, found?.items.length))), entries.reload()]);
  const poll = useEffectEvent(reload);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new filter starts a new load, which reads it
  useEffect(() => load(), [latest, query, source]);
  const isPolling = isCurrent && found.isLoading && !paging.isRunning;
  useEffect(() => (isPolling ? pollEvery(() => poll(), REGISTRY_POLL_MS) : undefined), [isPolling]);

  const hasFailed = loaded.status === "failed";
  return {
    found,
    /** The largest marketplace is listed first. */
    marketplaces: (entries.loaded.value?.marketplaces ?? []).toSorted((one, other) => other.count - one.count),
    phase: hasFailed && !isCurrent ? ("error" as const) : found ? ("ready" as const) : ("loading" as const),
    loadError: hasFailed && loaded.error !== dismissedError ? loaded.reason : undefined,
    dismissLoadError: () => hasFailed && setDismissedError(loaded.error),
    isRefreshing: refreshing.isRunning,
    refresh: () => void refreshing.run(reload),
    tryAgain: () => setLatest(new LatestValue()),
    isLoadingPage: paging.isRunning,
    async showMore(): Promise<void> {
      if (isCurrent) await paging.run(() => latest.request(() => withFilter(readNextPage(found, found.filter))));
    },
  };
}

export type Marketplace = ReturnType<typeof useMarketplace>;
