import { useCallback, useEffect, useMemo } from "react";
import { type Loading, type LoadingOptions, useLoading } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "./local-api";

export interface ApiResourceOptions extends LoadingOptions {
  /** Awaited before each request. It must be memoised. */
  readonly prepare?: () => Promise<unknown>;
}

type Updates = Pick<Loading<unknown>, "reload" | "replace">;

/** The mounted components that show each route, by path. */
const shown = new Map<string, Set<Updates>>();

/**
 * Loads an `/api/` route while the component is mounted. `reload` and `replace` update every component that shows the
 * same route, so an operation that outlives its component also updates views that were opened later.
 */
export function useApiResource<Data>(path: string, options: ApiResourceOptions = {}): Loading<Data> {
  const { prepare, ...others } = options;
  const load = useCallback(async () => {
    await prepare?.();
    return fetchLocalApi<Data>(path);
  }, [path, prepare]);
  const { loaded, reload, replace } = useLoading(load, others);

  useEffect(() => {
    const updates = { reload, replace } as Updates; // each path has one type of data
    const all = shown.get(path) ?? new Set();
    shown.set(path, all.add(updates));
    return () => void all.delete(updates);
  }, [path, reload, replace]);

  const toAll = useMemo(() => {
    const shownResources = () => [...(shown.get(path) ?? [])];
    return {
      reload: async () => void (await Promise.all(shownResources().map((each) => each.reload()))),
      replace(value: Data) {
        for (const each of shownResources()) each.replace(value);
      },
    };
  }, [path]);
  return { loaded, ...toAll };
}
