import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { markdownSearch } from "@/lib/text/markdown-search";
import { findText, highlightRanges } from "@/lib/text/marked-text";
import { type MentionTarget, withMentionNames } from "../room-text/link-mentions";

export interface RoomSearchState {
  readonly query: string;
  /** The numbers of the messages that match. */
  readonly hits: ReadonlySet<number>;
  readonly current: number | undefined;
}

/** The numbers of the messages whose text, as it is shown, or sender contains the query. */
export function roomSearchHits(
  messages: readonly RoomMessage[],
  query: string,
  targets: readonly MentionTarget[],
): readonly number[] {
  if (!query.trim()) return [];
  const find = markdownSearch(query.trim());
  const matchesQuery = ({ text, sender_label }: RoomMessage) =>
    [withMentionNames(text, targets), sender_label].some(find);
  return messages.filter(matchesQuery).map(({ seq }) => seq);
}

/** Returns the index of the next hit in a direction, wrapping around at the ends. Returns -1 if there are no hits. */
export function stepHitIndex(index: number, count: number, direction: 1 | -1): number {
  if (count === 0) return -1;
  if (index < 0 || index >= count) return direction === 1 ? 0 : count - 1;
  return (index + direction + count) % count;
}

/** Highlights the query in the rendered messages that match. Returns the function that removes the highlights. */
export function paintRoomSearchHighlights(list: HTMLElement, { query, hits, current }: RoomSearchState): () => void {
  const marks: Record<"found-text" | "found-text-current", Range[]> = { "found-text": [], "found-text-current": [] };
  for (const row of list.querySelectorAll<HTMLElement>("[data-seq]")) {
    const seq = Number(row.dataset.seq);
    if (hits.has(seq))
      marks[seq === current ? "found-text-current" : "found-text"].push(...findText(row, query.trim()));
  }
  return highlightRanges(marks);
}
