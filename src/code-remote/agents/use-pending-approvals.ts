import { ignored } from "@shared/errors/ignored";
import { useEffect, useRef, useState } from "react";
import { showSystemNotification } from "@/lib/notifications/system-notification";
import { useDocumentVisible } from "@/lib/page-visibility/page-visibility";
import { haptic } from "@/lib/phone/haptic";
import { fetchIdePairing, readIdeState } from "../relay";
import { loadSeenPending, pendingKeys, unseenPendingKeys } from "./pending-requests";

const IDE_RECHECK_MS = 60_000;
/** The time that the computer may need to report that a request was answered. */
const IDE_ANSWER_MS = 3000;

/**
 * The number of requests that wait for the user on the paired computer. It is updated when the remote closes, and at
 * most once a minute when the app comes to the foreground. A notification reports new requests.
 */
export function useIdePendingApprovals(isRemoteOpen: boolean): number {
  const [count, setCount] = useState(0);
  const checkedAt = useRef(Number.NEGATIVE_INFINITY);
  /** Whether the remote was open since the last check. If so, the user may have answered requests or unpaired there. */
  const wasRemoteOpen = useRef(false);
  const isVisible = useDocumentVisible();
  useEffect(() => {
    wasRemoteOpen.current ||= isRemoteOpen;
    const isDue = wasRemoteOpen.current || Date.now() - checkedAt.current >= IDE_RECHECK_MS;
    if (isRemoteOpen || !isVisible || !isDue) return undefined;
    checkedAt.current = Date.now();
    const ending = new AbortController();
    const checkRequests = async () => {
      if (wasRemoteOpen.current) await new Promise((resolve) => setTimeout(resolve, IDE_ANSWER_MS));
      if (ending.signal.aborted) return;
      wasRemoteOpen.current = false;
      const pairing = await fetchIdePairing().catch(ignored("the next visit asks again"));
      if (!pairing || ending.signal.aborted) return;
      if (!pairing.paired) return setCount(0);
      const response = await readIdeState();
      if (!response.ok || ending.signal.aborted) return;
      setCount(pendingKeys(response.state).length);
      const unseen = unseenPendingKeys(response.state, loadSeenPending()).length;
      if (unseen > 0) showRequestNotification(unseen);
    };
    void checkRequests();
    return () => ending.abort();
  }, [isVisible, isRemoteOpen]);
  return count;
}

function showRequestNotification(count: number): void {
  haptic("medium");
  const body = count === 1 ? "An agent is waiting for your approval." : `${count} approvals are waiting.`;
  showSystemNotification("Orvane Code", { body, tag: "orvane-ide-approvals" });
}
