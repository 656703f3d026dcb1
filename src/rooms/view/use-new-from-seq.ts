import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { useState } from "react";

type Page = readonly Pick<RoomMessage, "seq" | "sender_user_id">[];

/**
 * The number of the first message that was unread on opening. It stays when the room is marked as read. `page` holds the
 * newest messages once they have loaded.
 */
export function useNewFromSeq(page: Page | undefined, unread: number, userId: string): number | undefined {
  // Keep the first count: a refresh of the room list counts the open room as read, perhaps before its messages have
  // loaded.
  const [unreadOnOpening] = useState(unread);
  const [first, setFirst] = useState<{ readonly seq: number | undefined }>();
  if (!first && page) setFirst({ seq: firstUnread(page, Math.max(unreadOnOpening, unread), userId) });
  return first?.seq;
}

function firstUnread(page: Page, count: number, userId: string): number | undefined {
  if (count === 0) return undefined;
  // The unread count includes replies in threads, which `page` does not contain. Everything before the user's own last
  // message counts as read.
  const afterOwn = page.findLastIndex(({ sender_user_id }) => userId !== "" && sender_user_id === userId) + 1;
  return page[Math.max(0, page.length - count, afterOwn)]?.seq;
}
