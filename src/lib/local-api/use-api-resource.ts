import { useCallback } from "react";
import { type Loading, type LoadingOptions, useLoading } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "./local-api";

export interface ApiResourceOptions extends LoadingOptions {
  /** Awaited before each request. Must be memoised. */
  readonly prepare?: () => Promise<unknown>;
}

export interface ApiResource<Data> extends Loading<Data> {
  /** The last response. It is kept while a reload runs and after one fails. */
  readonly data: Data | undefined;
  /** The message of the last load's failure; empty if it succeeded or is still running. */
  readonly error: string;
}

/** Loads an `/api/` route while the component is mounted. */
export function useApiResource<Data>(path: string, options: ApiResourceOptions = {}): ApiResource<Data> {
  const { prepare, ...others } = options;
  const load = useCallback(async () => {
    await prepare?.();
    return fetchLocalApi<Data>(path);
  }, [path, prepare]);
  const loading = useLoading(load, others);
  const { loaded } = loading;
  return { ...loading, data: loaded.value, error: loaded.status === "failed" ? loaded.reason : "" };
}
