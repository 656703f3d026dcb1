import { useEffect } from "react";
import { closeThreadNotifications } from "@/lib/notifications/thread-notifications";
import { type AppState, openThreadId, useAppStore } from "@/store";

/** Closes the system notifications about a thread or cloud room when the user opens it in a focused window. */
export function useSeenNotifications(): void {
  const openId = useAppStore((state) => openThreadId(state) ?? openRoomId(state));
  useEffect(() => {
    const close = () => closeThreadNotifications(openId);
    if (document.hasFocus()) close();
    window.addEventListener("focus", close);
    return () => window.removeEventListener("focus", close);
  }, [openId]);
}

function openRoomId({ activeView, isChatCovered, cloudRoom }: AppState): string | undefined {
  return activeView === "room" && !isChatCovered ? cloudRoom?.roomId : undefined;
}
