import type { RoomMessage, RoomSummary } from "@shared/rooms/cloud-rooms";
import { useState } from "react";

type Page = readonly Pick<RoomMessage, "seq" | "sender_user_id">[];
type ReadState = Pick<RoomSummary, "last_seq" | "unread">;

interface UnreadState {
  /** The sequence number of the last message that the user had read. Undefined if nothing was unread. */
  readonly readSeq?: number;
  /** The sequence number from which messages are unread. Undefined if the main conversation has no unread message. */
  readonly newFromSeq?: number | undefined;
}

/**
 * What was unread on opening. It stays when the room is marked as read. `page` holds the newest messages once they have
 * loaded, and `summary` is the room's entry in the room list.
 */
export function useUnreadOnOpening(
  page: Page | undefined,
  summary: ReadState | undefined,
  userId: string,
): UnreadState {
  // Keep the first state: a refresh of the room list counts the open room as read, perhaps before its messages have
  // loaded.
  const [onOpening] = useState(summary);
  const [first, setFirst] = useState<UnreadState>();
  if (!first && page) setFirst(findUnread(page, onOpening?.unread ? onOpening : summary, userId));
  return first ?? {};
}

function findUnread(page: Page, summary: ReadState | undefined, userId: string): UnreadState {
  if (!summary?.unread) return {};
  // Replies in threads share the numbering and count as unread, but `page` does not contain them. Everything before the
  // user's own last message counts as read.
  const own = page.findLast(({ sender_user_id }) => userId !== "" && sender_user_id === userId)?.seq ?? 0;
  const readSeq = Math.max(summary.last_seq - summary.unread, own);
  // Do not look for the first unread message in `page`: it may be older than all messages there.
  return { readSeq, newFromSeq: page.some(({ seq }) => seq > readSeq) ? readSeq + 1 : undefined };
}
