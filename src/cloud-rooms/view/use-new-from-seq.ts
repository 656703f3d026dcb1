import { useState } from "react";

/**
 * The number of the first message that was unread on opening. It stays when the room is marked as read. `page` holds the
 * newest messages once they have loaded.
 */
export function useNewFromSeq(
  page: readonly { readonly seq: number }[] | undefined,
  unread: number,
): number | undefined {
  // A refresh of the room list counts the open room as read, perhaps before its messages have loaded.
  const [unreadOnOpening] = useState(unread);
  const [first, setFirst] = useState<{ readonly seq: number | undefined }>();
  if (!first && page) {
    const count = Math.max(unreadOnOpening, unread);
    setFirst({ seq: count > 0 ? page[Math.max(0, page.length - count)]?.seq : undefined });
  }
  return first?.seq;
}
