import { reasonOf } from "@shared/errors/reason";
import { useEffect, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { SearchHit } from "@/lib/records/search-hit";

export interface MessageSearch {
  /** Debounce delay before the request is sent. */
  readonly debounceMs: number;
  readonly limit: number;
}

export type FoundMessages = { readonly hits: readonly SearchHit[] } | { readonly error: string };

/** Searches messages. Returns undefined for an empty query and while the response is pending. */
export function useMessageSearch(query: string, { debounceMs, limit }: MessageSearch): FoundMessages | undefined {
  const [result, setResult] = useState<{ readonly query: string; readonly found: FoundMessages }>();
  useEffect(() => {
    if (query === "") return undefined;
    const search = new AbortController();
    const timer = setTimeout(async () => {
      const found = await findMessages(query, limit, search.signal);
      if (!search.signal.aborted) setResult({ query, found });
    }, debounceMs);
    return () => {
      search.abort();
      clearTimeout(timer);
      setResult(undefined);
    };
  }, [query, debounceMs, limit]);
  return result?.query === query ? result.found : undefined;
}

async function findMessages(query: string, limit: number, signal: AbortSignal): Promise<FoundMessages> {
  try {
    const response = await fetchLocalApi<{ readonly hits?: readonly SearchHit[] }>(
      `/api/search?q=${encodeURIComponent(query)}&limit=${limit}`,
      { signal },
    );
    return { hits: response.hits ?? [] };
  } catch (error) {
    return { error: reasonOf(error) };
  }
}
