import { useCallback, useEffect, useState } from "react";
import { onPanelViewRequest, type PanelView, readPanelView, storePanelView } from "@/lib/computer/panel-view";

/** The panel's selected tab. A choice is remembered per bot; the return to Computer on a thread change is not. */
export function usePanelView(botId: string, threadId: string, isPhone: boolean) {
  const [view, setView] = useState(() => readPanelView(botId));
  const [lastThreadId, setLastThreadId] = useState(threadId);
  /** Whether the thread's shells exist. They start with the first visit of the Terminal tab and outlive it. */
  const [hasShells, setHasShells] = useState(false);
  if (threadId !== lastThreadId) {
    setLastThreadId(threadId);
    if (view !== "live") setView("computer");
    setHasShells(false);
  } else if (view === "terminal" && !hasShells) setHasShells(true);

  const choose = useCallback(
    (chosen: PanelView) => {
      setView(chosen);
      storePanelView(botId, chosen);
    },
    [botId],
  );
  useEffect(() => onPanelViewRequest(choose), [choose]);
  return { view: isPhone && view === "live" ? "computer" : view, choose, hasShells };
}
