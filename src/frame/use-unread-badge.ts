import { useEffect } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { type AppState, useAppStore } from "@/store";

/** Keeps the count at the app's icon true. */
export function useUnreadBadge(): void {
  const unread = useAppStore(unreadCount);
  useEffect(() => {
    desktopBridge()?.setUnreadCount?.(unread);
  }, [unread]);
}

function unreadCount({ bots, groups }: AppState): number {
  return [...bots.filter(({ hidden }) => !hidden), ...groups].filter(({ unread }) => unread).length;
}
