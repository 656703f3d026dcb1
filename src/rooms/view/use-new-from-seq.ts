import type { RoomMessage, RoomSummary } from "@shared/rooms/cloud-rooms";
import { useState } from "react";

type Page = readonly Pick<RoomMessage, "seq" | "sender_user_id">[];
type ReadState = Pick<RoomSummary, "last_seq" | "unread">;

/**
 * The number from which messages were unread on opening. It stays when the room is marked as read. `page` holds the
 * newest messages once they have loaded, and `summary` is the room's entry in the room list.
 */
export function useNewFromSeq(
  page: Page | undefined,
  summary: ReadState | undefined,
  userId: string,
): number | undefined {
  // Keep the first state: a refresh of the room list counts the open room as read, perhaps before its messages have
  // loaded.
  const [onOpening] = useState(summary);
  const [first, setFirst] = useState<{ readonly seq: number | undefined }>();
  if (!first && page) setFirst({ seq: firstUnread(page, onOpening?.unread ? onOpening : summary, userId) });
  return first?.seq;
}

function firstUnread(page: Page, summary: ReadState | undefined, userId: string): number | undefined {
  if (!summary?.unread) return undefined;
  // Replies in threads share the numbering and count as unread, but `page` does not contain them. Everything before the
  // user's own last message counts as read.
  const own = page.findLast(({ sender_user_id }) => userId !== "" && sender_user_id === userId)?.seq ?? 0;
  const lastRead = Math.max(summary.last_seq - summary.unread, own);
  // The first unread message may be older than `page`.
  return page.some(({ seq }) => seq > lastRead) ? lastRead + 1 : undefined;
}
