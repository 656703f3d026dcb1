import { useEffect } from "react";
import { closeThreadNotifications } from "@/lib/notifications/thread-notifications";
import { openThreadId, useAppStore } from "@/store";

/** Takes back what was shown outside the app about a thread, once the person looks at it. */
export function useSeenNotifications(): void {
  const threadId = useAppStore(openThreadId);
  useEffect(() => {
    const close = () => closeThreadNotifications(threadId);
    if (document.hasFocus()) close();
    window.addEventListener("focus", close);
    return () => window.removeEventListener("focus", close);
  }, [threadId]);
}
