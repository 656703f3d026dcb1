import type { RoomMessage } from "@shared/rooms/cloud-rooms";

type Page = readonly RoomMessage[];

export interface MissedRange {
  readonly from: number;
  readonly to: number;
  /** Fetches the first page of messages after message number `seq`. */
  readonly pageAfter: (seq: number) => Promise<Page>;
  readonly latestPage: () => Promise<Page>;
  readonly maxPages?: number;
}

/**
 * Fetches the messages after `from`, in ascending order. If there are more than `maxPages` pages, fetches only the
 * first ones and the latest page.
 */
export async function fetchRoomMessagesSince(range: MissedRange): Promise<readonly RoomMessage[]> {
  const { from, to, pageAfter, latestPage, maxPages = 5 } = range;
  const found = new Map<number, RoomMessage>();
  const collect = (page: Page) => {
    for (const message of page) if (message.seq > from) found.set(message.seq, message);
  };
  let cursor = from;
  for (let page = 0; page < maxPages && cursor < to; page++) {
    const messages = await pageAfter(cursor);
    collect(messages);
    const top = Math.max(cursor, ...messages.map(({ seq }) => seq));
    if (top === cursor) break;
    cursor = top;
  }
  if (cursor < to) collect(await latestPage());
  return [...found.values()].sort((one, other) => one.seq - other.seq);
}
