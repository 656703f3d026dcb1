import { lazy, Suspense, useEffect } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { focusReturnTargets } from "@/lib/overlays/layers";
import { useAppStore } from "@/store";

const BotComputerPanel = lazy(() =>
  import("./bot-computer-panel").then(({ BotComputerPanel }) => ({ default: BotComputerPanel })),
);

/** The selected bot's computer panel, while it is open. Render it as a later sibling of the main pane. */
export function ComputerPanelHost() {
  const isOpen = useAppStore(({ computerOpen }) => computerOpen);
  return isOpen && !isRemoteClient() && <OpenPanel />;
}

function OpenPanel() {
  const bot = useAppStore(({ bots, selectedId }) => bots.find(({ id }) => id === selectedId));
  const isCovered = useAppStore(({ settingsOpen }) => settingsOpen);
  useEffect(() => {
    const opener = focusReturnTargets();
    return () => {
      if (isFocusLost()) focusFirstOf(opener);
    };
  }, []);
  return <Suspense>{bot && <BotComputerPanel key={bot.id} bot={bot} hidden={isCovered} />}</Suspense>;
}
