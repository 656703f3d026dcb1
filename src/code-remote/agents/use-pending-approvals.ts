import { ignored } from "@shared/errors/ignored";
import { useEffect, useRef, useState } from "react";
import { useDocumentVisible } from "@/lib/page-visibility/page-visibility";
import { haptic } from "@/lib/phone/haptic";
import { fetchIdePairing, readIdeState } from "../relay";
import { loadSeenPending, pendingKeys, unseenPendingKeys } from "./pending-requests";

const IDE_RECHECK_MS = 60_000;

/**
 * The number of requests that wait for the user on the paired computer. It is updated when the app comes to the
 * foreground, at most once a minute and not while the remote is open. A notification reports new requests.
 */
export function useIdePendingApprovals(isRemoteOpen: boolean): number {
  const [count, setCount] = useState(0);
  const checkedAt = useRef(Number.NEGATIVE_INFINITY);
  const isDue = useDocumentVisible() && !isRemoteOpen;
  useEffect(() => {
    if (!isDue || Date.now() - checkedAt.current < IDE_RECHECK_MS) return undefined;
    checkedAt.current = Date.now();
    const ending = new AbortController();
    const checkRequests = async () => {
      const pairing = await fetchIdePairing().catch(ignored("the next visit asks again"));
      if (!pairing?.paired || ending.signal.aborted) return;
      const response = await readIdeState();
      if (!response.ok || ending.signal.aborted) return;
      setCount(pendingKeys(response.state).length);
      const unseen = unseenPendingKeys(response.state, loadSeenPending()).length;
      if (unseen > 0) showRequestNotification(unseen);
    };
    void checkRequests();
    return () => ending.abort();
  }, [isDue]);
  return count;
}

function showRequestNotification(count: number): void {
  haptic("medium");
  if (globalThis.Notification?.permission !== "granted") return;
  const body = count === 1 ? "An agent is waiting for your approval." : `${count} approvals are waiting.`;
  try {
    new Notification("Orvane Code", { body, tag: "orvane-ide-approvals" });
  } catch {
    // Ignored: some phones allow notifications only from a service worker.
  }
}
