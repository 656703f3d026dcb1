import { lazy, Suspense } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { useReturnFocus } from "@/lib/overlays/use-return-focus";
import { type AppState, useAppStore } from "@/store";

const InspectorPanel = lazy(async () => ({ default: (await import("./inspector-panel")).InspectorPanel }));

/**
 * The inspector of the selected bot's thread, while the store says that it is open. No control of the app opens it.
 * Render it as a later sibling of the main pane.
 */
export function InspectorHost() {
  const isOpen = useAppStore(({ inspectorOpen }) => inspectorOpen) && !isRemoteClient();
  return <Suspense>{isOpen && <OpenPanel />}</Suspense>;
}

function OpenPanel() {
  const bot = useAppStore(shownBot);
  useReturnFocus();
  return bot && <InspectorPanel key={bot.threadId} bot={bot} />;
}

function shownBot({ bots, groups, selectedId }: AppState) {
  if (groups.some(({ id }) => id === selectedId)) return undefined;
  return bots.find(({ id }) => id === selectedId) ?? bots[0];
}
