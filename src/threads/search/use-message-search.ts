import { reasonOf } from "@shared/problems/reason";
import { useEffect, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { SearchHit } from "@/lib/records/search-hit";

export interface MessageSearch {
  /** Begins once the query has rested for so long. */
  readonly afterMs: number;
  readonly limit: number;
}

export type FoundMessages = { readonly hits: readonly SearchHit[] } | { readonly problem: string };

/** What the threads hold of a query: nothing until it has been answered, and for an empty one. */
export function useMessageSearch(query: string, { afterMs, limit }: MessageSearch): FoundMessages | undefined {
  const [answered, setAnswered] = useState<{ readonly query: string; readonly found: FoundMessages }>();
  useEffect(() => {
    if (query === "") return undefined;
    let isWanted = true;
    const timer = setTimeout(async () => {
      const found = await findMessages(query, limit);
      if (isWanted) setAnswered({ query, found });
    }, afterMs);
    return () => {
      isWanted = false;
      clearTimeout(timer);
      setAnswered(undefined);
    };
  }, [query, afterMs, limit]);
  return answered?.query === query ? answered.found : undefined;
}

async function findMessages(query: string, limit: number): Promise<FoundMessages> {
  try {
    const answer = await fetchLocalApi<{ readonly hits?: readonly SearchHit[] }>(
      `/api/search?q=${encodeURIComponent(query)}&limit=${limit}`,
    );
    return { hits: answer.hits ?? [] };
  } catch (problem) {
    return { problem: reasonOf(problem) };
  }
}
