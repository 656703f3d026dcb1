import { Suspense, useDeferredValue, useEffect } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { lazy } from "@/lib/language/use-language";
import { focusFirstOf } from "@/lib/overlays/focus";
import { useReturnFocus } from "@/lib/overlays/use-return-focus";
import { selectedBot, useAppStore } from "@/store";

const BotSettingsPanel = lazy(async () => ({ default: (await import("./bot-settings-panel")).BotSettingsPanel }));
const RemoteAgentSettingsPanel = lazy(async () => ({
  default: (await import("../remote/remote-agent-settings-panel")).RemoteAgentSettingsPanel,
}));

/**
 * The selected bot's settings panel, while it is open. Render it after the main pane, because it is the column to the
 * right.
 */
export function BotSettingsHost() {
  const isOpen = useAppStore(({ settingsOpen }) => settingsOpen);
  // Deferred, so that the render waits for the panel's code instead of committing a fallback that stays for 300 ms.
  const isReady = useDeferredValue(isOpen);
  return <Suspense>{isOpen && isReady && <OpenPanel />}</Suspense>;
}

function OpenPanel() {
  const bot = useAppStore(selectedBot);
  useReturnFocus();
  // Focus the panel when the settings open, even if the message box has the focus. `usePanelFocus` leaves the focus in
  // the message box, because it also runs when the user selects another bot to write to.
  useEffect(() => focusFirstOf([document.querySelector<HTMLElement>("[data-bot-settings]")]), []);
  const Panel = isRemoteClient() ? RemoteAgentSettingsPanel : BotSettingsPanel;
  return bot && <Panel key={bot.id} bot={bot} />;
}
