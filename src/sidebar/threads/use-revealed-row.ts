import { useEffect } from "react";
import { useAppStore } from "@/store";

/** Scrolls to the row of the open thread when something has asked the sidebar to show it. */
export function useRevealedRow(openThreadId: string | undefined): void {
  const nonce = useAppStore(({ revealThread }) =>
    openThreadId && revealThread?.threadId === openThreadId ? revealThread.nonce : undefined,
  );
  useEffect(() => {
    if (nonce === undefined || !openThreadId) return;
    const row = document.querySelector(`[data-sidebar-thread-row="${CSS.escape(openThreadId)}"]`);
    row?.scrollIntoView({ block: "nearest" });
  }, [nonce, openThreadId]);
}
