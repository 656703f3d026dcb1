import { useEffect } from "react";
import { isNativeShell } from "@/lib/bridge/bridge";
import { isPageVisible } from "@/lib/page-visibility/page-visibility";
import { cloudRooms } from "./store";

/** How often the room list, and the record and people of an open room, are reloaded. */
export const ROOM_LIST_POLL_MS = 15_000;
/** How often the messages of an open room are reloaded, and also the room itself while its bots are answering. */
export const ROOM_LIVE_POLL_MS = 3000;
/** If rooms are not available, focusing the window reloads the room list only when the list is older than this. */
const ROOM_LIST_STALE_MS = 300_000;

/** Keeps the room list fresh while the page is connected to its event stream. Mount it once. */
export function useCloudRoomsPolling(connected: boolean): void {
  useEffect(() => (connected ? pollCloudRooms() : undefined), [connected]);
}

/** Reloads the room list now, at intervals and when the window gets the focus. Returns a function that stops this. */
export function pollCloudRooms(): () => void {
  let hiddenTicks = 0;
  const tick = () => {
    if (!isOffered()) return;
    if (isPageVisible()) void cloudRooms.refresh();
    else if (++hiddenTicks % 2 === 0 && !isNativeShell()) void cloudRooms.refresh();
  };
  const onFocus = () => {
    const isStale = Date.now() - cloudRooms.lastRefreshAt() >= ROOM_LIST_STALE_MS;
    if (isStale || isOffered()) void cloudRooms.refresh();
  };
  void cloudRooms.refresh();
  const timer = setInterval(tick, ROOM_LIST_POLL_MS);
  addEventListener("focus", onFocus);
  return () => {
    clearInterval(timer);
    removeEventListener("focus", onFocus);
  };
}

/** Whether rooms are available. Also true if the user is in none yet, because another person may add them to one. */
function isOffered(): boolean {
  const { status } = cloudRooms.getState();
  return status !== "not-offered" && status !== "unavailable";
}
