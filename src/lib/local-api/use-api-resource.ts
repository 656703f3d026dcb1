import { useCallback, useEffect, useMemo } from "react";
import { type Loading, type LoadingOptions, useLoading } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "./local-api";

export interface ApiResourceOptions extends LoadingOptions {
  /** Awaited before each request. Must be memoised. */
  readonly prepare?: () => Promise<unknown>;
}

type Updates = Pick<Loading<unknown>, "reload" | "replace">;

/** By path: the components that show it now. */
const shown = new Map<string, Set<Updates>>();

/**
 * Loads an `/api/` route while the component is mounted. `reload` and `replace` reach every component that shows the
 * route, so that an operation which has outlived its component still updates the one that the user opened since.
 */
export function useApiResource<Data>(path: string, options: ApiResourceOptions = {}): Loading<Data> {
  const { prepare, ...others } = options;
  const load = useCallback(async () => {
    await prepare?.();
    return fetchLocalApi<Data>(path);
  }, [path, prepare]);
  const { loaded, reload, replace } = useLoading(load, others);

  useEffect(() => {
    const updates = { reload, replace } as Updates; // a path stands for one type of data
    const all = shown.get(path) ?? new Set();
    shown.set(path, all.add(updates));
    return () => void all.delete(updates);
  }, [path, reload, replace]);

  const toAll = useMemo(() => {
    const all = () => [...(shown.get(path) ?? [])];
    return {
      reload: async () => void (await Promise.all(all().map((each) => each.reload()))),
      replace(value: Data) {
        for (const each of all()) each.replace(value);
      },
    };
  }, [path]);
  return { loaded, ...toAll };
}
