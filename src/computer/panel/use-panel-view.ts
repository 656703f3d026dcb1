import { useCallback, useEffect, useState } from "react";
import { onPanelViewRequest, type PanelView, readPanelView, storePanelView } from "@/lib/computer/panel-view";
import type { ComputerPlace } from "@/lib/records/computer";

interface PanelSituation {
  readonly botId: string;
  readonly threadId: string;
  /** Undefined until it is known. */
  readonly computer: ComputerPlace | undefined;
  readonly isPhone: boolean;
  readonly hasLiveBrowser: boolean;
  readonly hasAndroid: boolean;
  readonly hasTerminal: boolean;
}

/**
 * The panel's selected tab. The user's choice is remembered per bot. Changing the thread or its computer resets the tab
 * without forgetting that choice.
 */
export function usePanelView(situation: PanelSituation) {
  const { botId, threadId, computer, isPhone, hasLiveBrowser, hasAndroid, hasTerminal } = situation;
  const home = computer === "browser" && hasLiveBrowser ? "browser" : "computer";
  const [view, setView] = useState(() => {
    const stored = readPanelView(botId);
    return stored !== "live" && home === "browser" ? home : stored;
  });
  const [last, setLast] = useState({ threadId, computer, home });
  /**
   * Whether the thread's shells exist. They start when the Terminal tab is first opened, and keep running when it is
   * left.
   */
  const [hasShells, setHasShells] = useState(false);
  const isOtherThread = threadId !== last.threadId;
  const isOtherComputer = computer !== undefined && computer !== last.computer;
  if (isOtherThread || isOtherComputer || home !== last.home) {
    setLast({ threadId, computer: computer ?? last.computer, home });
    const isFirstComputer = !isOtherThread && last.computer === undefined && home === "computer";
    if (view !== "live" && !isFirstComputer) setView(home);
    if (isOtherThread) setHasShells(false);
  } else if (hasShells !== hasTerminal && (hasShells || view === "terminal")) setHasShells(hasTerminal);

  const choose = useCallback(
    (chosen: PanelView) => {
      setView(chosen);
      storePanelView(botId, chosen);
    },
    [botId],
  );
  useEffect(() => onPanelViewRequest(choose), [choose]);

  const isGone = (view === "android" && !hasAndroid) || (view === "terminal" && !hasTerminal);
  useEffect(() => {
    if (isGone) choose("computer");
  }, [isGone, choose]);
  return { view: isGone || (isPhone && view === "live") ? "computer" : view, choose, hasShells } as const;
}
