import { ignored } from "@shared/errors/ignored";
import { useEffect, useState } from "react";

/** Distinguishes this page's in-flight messages from those of other pages. */
export const THIS_PAGE = crypto.randomUUID();

let isAnnounced = false;

/**
 * Holds a Web Lock, by which other pages see that this one is open. The browser releases the lock when the page closes.
 */
export function holdPageLock(): void {
  if (isAnnounced) return;
  isAnnounced = true;
  globalThis.navigator?.locks?.request(lockName(THIS_PAGE), () => new Promise(() => {}));
}

/** Returns those of the pages that have not been closed. Returns none in browsers without Web Locks. */
export function useOpenPages(pageIds: readonly string[]): readonly string[] {
  const [closed, setClosed] = useState<readonly string[]>([]);
  const locks = globalThis.navigator?.locks;
  const open = locks ? pageIds.filter((id) => !closed.includes(id)) : [];
  const watched = open.join(" ");
  useEffect(() => {
    if (!watched) return;
    const ending = new AbortController();
    for (const id of watched.split(" ")) {
      const onClosed = () => setClosed((ids) => [...ids, id]);
      locks
        .request(lockName(id), { mode: "shared", signal: ending.signal }, onClosed)
        .catch(ignored("aborted when the page ends"));
    }
    return () => ending.abort();
  }, [locks, watched]);
  return open;
}

function lockName(pageId: string): string {
  return `orvanebot.page.${pageId}`;
}
