import { useEffect } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { parseThreadLink } from "@/lib/references/thread-links";
import { type AppState, useAppStore, useStore } from "@/store";

/** What the frame has to do with the window around it: links from outside, and the count at the app's icon. */
export function useWindowBridge(): void {
  const store = useStore();
  const isLoaded = useAppStore(({ hydrated }) => hydrated);
  const unread = useAppStore(unreadCount);
  useEffect(() => {
    desktopBridge()?.setUnreadCount?.(unread);
  }, [unread]);

  // Links wait in the window until somebody listens.
  useEffect(() => {
    if (!isLoaded) return undefined;
    return desktopBridge()?.onDeepLink?.(async (link) => {
      const thread = parseThreadLink(link);
      if (!thread) return;
      const isListed = store
        .state()
        .bots.some(({ tasks }) => tasks.some(({ threadId }) => threadId === thread.threadId));
      // Another device may have begun it a moment ago.
      if (!isListed) await fetchLocalApi("/api/bots/refresh", { method: "POST" }).catch(() => {});
      store.revealThread(thread);
    });
  }, [isLoaded, store]);
}

function unreadCount({ bots, groups }: AppState): number {
  return [...bots.filter(({ hidden }) => !hidden), ...groups].filter(({ unread }) => unread).length;
}
