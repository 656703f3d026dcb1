import type { ViewerState } from "@shared/bridge";
import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";

/** Whether the shell's live desktop window shows this bot. */
export function useViewerOpen(botId: string): boolean {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    const viewer = desktopBridge()?.zoravarViewer;
    if (!viewer) return undefined;
    let isPushed = false;
    const follow = ({ open, contextId }: ViewerState) => {
      if (contextId === botId || (!open && !contextId)) setOpen(open);
    };
    const unsubscribe = viewer.onState((state) => {
      isPushed = true;
      follow(state);
    });
    viewer.currentState().then(
      (state) => !isPushed && follow(state),
      () => {},
    );
    return () => {
      unsubscribe();
      isPushed = true;
      setOpen(false);
    };
  }, [botId]);
  return isOpen;
}
