import { reasonOf } from "@shared/errors/reason";
import { useEffect, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { SearchHit, SearchResponse } from "@/lib/records/search-hit";
import { useShowsToolCalls } from "@/store/use-shows-tool-calls";

export interface MessageSearch {
  /** Debounce delay before the request is sent. */
  readonly debounceMs: number;
  readonly limit: number;
}

export type FoundMessages =
  | {
      readonly hits: readonly SearchHit[];
      /** Whether some threads have messages that are not loaded, and so not searched. */
      readonly isPartial: boolean;
    }
  | { readonly error: string };

/** Searches messages. Returns undefined for an empty query and while the response is pending. */
export function useMessageSearch(query: string, { debounceMs, limit }: MessageSearch): FoundMessages | undefined {
  const showsToolCalls = useShowsToolCalls();
  const [result, setResult] = useState<{ readonly query: string; readonly found: FoundMessages }>();
  useEffect(() => {
    if (query === "") return undefined;
    const search = new AbortController();
    const timer = setTimeout(async () => {
      const parameters = new URLSearchParams({ q: query, limit: String(limit) });
      if (!showsToolCalls) parameters.set("tools", "0");
      const found = await findMessages(parameters, search.signal);
      if (!search.signal.aborted) setResult({ query, found });
    }, debounceMs);
    return () => {
      search.abort();
      clearTimeout(timer);
      setResult(undefined);
    };
  }, [query, debounceMs, limit, showsToolCalls]);
  return result?.query === query ? result.found : undefined;
}

async function findMessages(parameters: URLSearchParams, signal: AbortSignal): Promise<FoundMessages> {
  try {
    const path = `/api/search?${parameters}`;
    const { hits = [], isPartial = false } = await fetchLocalApi<SearchResponse>(path, { signal });
    return { hits, isPartial };
  } catch (error) {
    return { error: reasonOf(error) };
  }
}
