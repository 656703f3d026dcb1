import type { ViewerState } from "@shared/bridge";
import { ignored } from "@shared/errors/ignored";
import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { createResponseOrder } from "@/lib/loading/response-order";

/** Whether the shell's live desktop window shows this bot. */
export function useViewerOpen(botId: string): boolean {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    const viewer = desktopBridge()?.zoravarViewer;
    if (!viewer) return undefined;
    const order = createResponseOrder();
    const isCurrent = order.beginRequest();
    const updateOpen = ({ open, contextId }: ViewerState) => {
      if (contextId === botId || (!open && !contextId)) setOpen(open);
    };
    const unsubscribe = viewer.onState((state) => {
      order.supersedeRequests();
      updateOpen(state);
    });
    viewer
      .currentState()
      .then((state) => isCurrent() && updateOpen(state))
      .catch(ignored("the next state that the shell sends shows whether it is open"));
    return () => {
      unsubscribe();
      order.supersedeRequests();
      setOpen(false);
    };
  }, [botId]);
  return isOpen;
}
