import { reasonOf } from "@shared/errors/reason";
import { useCallback, useEffect, useState } from "react";
import { createResponseOrder } from "@/lib/newest-state/response-order";
import { fetchLocalApi } from "./local-api";

export interface ApiResource<Data> {
  /** The last response. It is kept while a reload runs and after one fails. */
  readonly data?: Data;
  /** The message of the last load's failure; empty if it succeeded or is still running. */
  readonly error: string;
  /** Never rejects. */
  reload(): Promise<void>;
  /** Replaces the data, for a write that responds with the new state. */
  replace(data: Data): void;
}

export interface ApiResourceOptions {
  readonly isEnabled?: boolean;
  /** A change of this value reloads the resource. */
  readonly reloadKey?: unknown;
  /** Awaited before each request. Must be memoised. */
  readonly prepare?: () => Promise<unknown>;
  /** The error text for a failure without a message. */
  readonly fallbackError?: string;
}

/** Loads an `/api/` route while the component is mounted. Only the newest request's result is used. */
export function useApiResource<Data>(path: string, options: ApiResourceOptions = {}): ApiResource<Data> {
  const { isEnabled = true, reloadKey, prepare, fallbackError = "That could not be loaded." } = options;
  const [data, setData] = useState<Data>();
  const [error, setError] = useState("");
  const [order] = useState(createResponseOrder);

  const reload = useCallback(async () => {
    const isCurrent = order.begin();
    setError("");
    try {
      await prepare?.();
      const response = await fetchLocalApi<Data>(path);
      if (isCurrent()) setData(response);
    } catch (failure) {
      if (isCurrent()) setError(reasonOf(failure) || fallbackError);
    }
  }, [order, path, prepare, fallbackError]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `reloadKey` only triggers the reload
  useEffect(() => {
    if (!isEnabled) return undefined;
    void reload();
    return () => {
      order.supersede();
    };
  }, [order, isEnabled, reload, reloadKey]);

  return { data, error, reload, replace: setData };
}
