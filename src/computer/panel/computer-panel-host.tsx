import { Suspense } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { lazy } from "@/lib/language/use-language";
import { useContentArea } from "@/lib/layout/use-content-area";
import { useReturnFocus } from "@/lib/overlays/use-return-focus";
import { selectedBot, useAppStore } from "@/store";
import { dockingLimits, readPanelWidth } from "./panel-width";

const BotComputerPanel = lazy(() =>
  import("./bot-computer-panel").then(({ BotComputerPanel }) => ({ default: BotComputerPanel })),
);

const RemoteComputerAside = lazy(() =>
  import("../remote/remote-computer-aside").then(({ RemoteComputerAside }) => ({ default: RemoteComputerAside })),
);

interface ComputerPanelHostProps {
  /** Opens the workspace with two live desktops. */
  readonly onOpenWorkspace?: (botId: string) => void;
}

/**
 * The selected bot's computer panel, while it is open. A window that shows another host's workspace gets a simpler
 * panel. Render it as a later sibling of the main pane.
 */
export function ComputerPanelHost(props: ComputerPanelHostProps) {
  const isOpen = useAppStore(({ computerOpen }) => computerOpen);
  return isOpen && <OpenPanel {...props} />;
}

function OpenPanel({ onOpenWorkspace }: ComputerPanelHostProps) {
  const bot = useAppStore(selectedBot);
  const isCovered = useAppStore(({ settingsOpen }) => settingsOpen);
  useReturnFocus();
  if (!bot) return null;
  return (
    <Suspense fallback={<PanelPlaceholder />}>
      {isRemoteClient() ? (
        <RemoteComputerAside key={bot.id} bot={bot} />
      ) : (
        <BotComputerPanel key={bot.id} bot={bot} hidden={isCovered} onOpenWorkspace={onOpenWorkspace} />
      )}
    </Suspense>
  );
}

/** Takes the docked panel's space while its code loads, so that the conversation gets its final width at once. */
function PanelPlaceholder() {
  const { maxWidth, canDock } = dockingLimits(useContentArea().width);
  if (!canDock) return null;
  return <div className="flex-none border-l bg-panel" style={{ width: Math.min(readPanelWidth(), maxWidth) }} />;
}
