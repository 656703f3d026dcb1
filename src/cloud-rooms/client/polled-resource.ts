import { useCallback, useEffect, useRef, useState } from "react";
import type { ZodType } from "zod";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { fetchCloudRoomsApi } from "./request";

export interface PolledRoomResource<Data> {
  /** The newest response, also after a failure. Parts that did not change keep their identity. */
  readonly data: Data | null;
  /** The last request's failure. */
  readonly error: unknown;
  /** True until the path's first response or failure. */
  readonly loading: boolean;
  /** Stable for the life of the component. */
  readonly reload: () => Promise<void>;
}

interface Loaded<Data> {
  readonly path: string | null;
  readonly data: Data | null;
  readonly error: unknown;
  readonly loading: boolean;
}

/**
 * Polls a path of the rooms API, validated with `schema`, while the page is visible, and on every window focus. Without
 * a path it does nothing.
 */
export function usePolledRoomResource<Data>(
  path: string | null,
  schema: ZodType<Data>,
  periodMs: number,
): PolledRoomResource<Data> {
  const empty = { path, data: null, error: null, loading: path !== null };
  const [loaded, setLoaded] = useState<Loaded<Data>>(empty);
  const newest = useRef(loaded);
  const current = useRef({ path, schema });
  /** Drops only responses older than the applied one: if only the newest request counted, slow ones never would. */
  const requests = useRef({ sent: 0, applied: 0 });

  const reload = useCallback(async () => {
    const { path, schema } = current.current;
    if (path === null) return;
    const request = ++requests.current.sent;
    const apply = (response: Pick<Loaded<Data>, "error"> & { readonly data?: Data }) => {
      if (current.current.path !== path) return;
      const known = newest.current.path === path ? newest.current.data : null;
      const next = reuseUnchanged(newest.current, { path, loading: false, data: known, ...response });
      // Setting an equal state could still render once.
      if (next === newest.current) return;
      newest.current = next;
      setLoaded(next);
    };
    try {
      const data = schema.parse(await fetchCloudRoomsApi(path));
      if (request < requests.current.applied) return;
      requests.current.applied = request;
      apply({ data, error: null });
    } catch (error) {
      apply({ error });
    }
  }, []);

  useEffect(() => {
    current.current = { path, schema };
    if (path === null) return undefined;
    void reload();
    const stopPolling = pollWhileVisible(reload, periodMs);
    addEventListener("focus", reload);
    return () => {
      stopPolling();
      removeEventListener("focus", reload);
      current.current = { path: null, schema };
    };
  }, [path, schema, periodMs, reload]);

  const { data, error, loading } = loaded.path === path ? loaded : empty;
  return { data, error, loading, reload };
}
