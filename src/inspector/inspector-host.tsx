import { Suspense } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { lazy } from "@/lib/language/use-language";
import { useReturnFocus } from "@/lib/overlays/use-return-focus";
import { selectedBot, useAppStore } from "@/store";

const InspectorPanel = lazy(async () => ({ default: (await import("./inspector-panel")).InspectorPanel }));

/**
 * The inspector of the selected bot's thread, while the store says that it is open. Only the gallery opens it: the app
 * has no button for it. Render it after the main pane, because it is the column to the right.
 */
export function InspectorHost() {
  const isOpen = useAppStore(({ inspectorOpen }) => inspectorOpen) && !isRemoteClient();
  return <Suspense>{isOpen && <OpenPanel />}</Suspense>;
}

function OpenPanel() {
  const bot = useAppStore(selectedBot);
  useReturnFocus();
  return bot && <InspectorPanel key={bot.threadId} bot={bot} />;
}
