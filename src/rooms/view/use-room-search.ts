import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { useMemo, useState } from "react";
import { type RoomSearchState, roomSearchHits, stepHitIndex } from "../messages/room-search";
import type { MentionTarget } from "../room-text/link-mentions";

/** The search in a room's loaded messages. It starts at the newest hit. */
export function useRoomSearch(messages: readonly RoomMessage[], targets: readonly MentionTarget[]) {
  const [search, setSearch] = useState<{ readonly query: string; readonly chosen?: number | undefined }>();
  const query = search?.query ?? "";
  const hits = useMemo(() => roomSearchHits(messages, query, targets), [messages, query, targets]);
  // Find the hit by its message's number, because its index changes when older messages load.
  const chosen = search?.chosen === undefined ? -1 : hits.indexOf(search.chosen);
  const index = chosen >= 0 ? chosen : hits.length - 1;
  const current = hits[index];
  const shown = useMemo(
    (): RoomSearchState | undefined => (query ? { query, hits: new Set(hits), current } : undefined),
    [query, hits, current],
  );
  return {
    isOpen: search !== undefined,
    toggle: () => setSearch(search ? undefined : { query: "" }),
    /** The search state for the message list. Undefined without a query. */
    shown,
    bar: {
      query,
      index,
      count: hits.length,
      onQuery: (typed: string) => setSearch({ query: typed }),
      onStep: (direction: 1 | -1) => setSearch({ query, chosen: hits[stepHitIndex(index, hits.length, direction)] }),
      onClose: () => setSearch(undefined),
    },
  };
}
