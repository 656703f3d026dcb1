import { lazy, Suspense } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { useReturnFocus } from "@/lib/overlays/use-return-focus";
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
  useReturnFocus();
  return <Suspense>{bot && <BotComputerPanel key={bot.id} bot={bot} hidden={isCovered} />}</Suspense>;
}
