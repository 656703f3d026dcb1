import { useEffect } from "react";
import { useAppStore } from "@/store";

/** Scrolls the open thread's row into view when the store's `revealThread` request names it. */
export function useRevealThreadRow(openThreadId: string | undefined): void {
  const nonce = useAppStore(({ revealThread }) =>
    openThreadId && revealThread?.threadId === openThreadId ? revealThread.nonce : undefined,
  );
  useEffect(() => {
    if (nonce === undefined || !openThreadId) return;
    const row = document.querySelector(`[data-sidebar-thread-row="${CSS.escape(openThreadId)}"]`);
    row?.scrollIntoView({ block: "nearest" });
  }, [nonce, openThreadId]);
}
