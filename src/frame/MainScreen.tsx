import { useState } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { ActivityPanelHost, Sidebar } from "@/sidebar";
import { useAppStore, useDispatch } from "@/store";
import { useThreadHistoryKeys } from "@/threads";
import { ScreenReaderAnnouncer } from "./announcer/ScreenReaderAnnouncer";
import { CentralArea } from "./central/CentralArea";
import { ComputerAskGate } from "./computer-ask/ComputerAskGate";
import { GentleNudge } from "./nudge/GentleNudge";
import { CommandPalette } from "./palette/CommandPalette";
import { QuickAsk } from "./quick-ask/QuickAsk";
import { ShortcutsDialog } from "./shortcuts/ShortcutsDialog";
import { useAppLanguage } from "./use-app-language";
import { useFrameKeys } from "./use-frame-keys";
import { useSeenNotifications } from "./use-seen-notifications";
import { useWindowBridge } from "./use-window-bridge";
import { WindowCaptionButtons } from "./WindowCaptionButtons";

/** The signed-in frame: what is shown, what can open over it, and the keys that work everywhere. */
export function MainScreen() {
  const isPhone = useIsPhoneLayout();
  const language = useAppLanguage();
  useFrameKeys();
  useThreadHistoryKeys(!isPhone && !isRemoteClient());
  useSeenNotifications();
  useWindowBridge();
  return isPhone ? <PhoneFrame key={language} /> : <DesktopFrame key={language} />;
}

function DesktopFrame() {
  return (
    <div className="flex h-full">
      <Sidebar />
      <CentralArea />
      <ComputerAskGate />
      <Shortcuts />
      <CommandPalette />
      <ActivityPanelHost />
      <QuickAsk />
      {!isRemoteClient() && <GentleNudge />}
      <ScreenReaderAnnouncer />
      <WindowCaptionButtons />
    </div>
  );
}

/** Shows the bots, or the chosen one's chat. */
function PhoneFrame() {
  const [isChatOpen, setChatOpen] = useState(false);
  const openChat = () => setChatOpen(true);
  return (
    <div className="phone-shell h-full">
      {isChatOpen ? <CentralArea onBack={() => setChatOpen(false)} /> : <Sidebar onOpen={openChat} />}
      <ComputerAskGate />
      <Shortcuts />
      <CommandPalette onChosen={openChat} />
      <WindowCaptionButtons />
    </div>
  );
}

function Shortcuts() {
  const isOpen = useAppStore(({ shortcutsOpen }) => shortcutsOpen);
  const dispatch = useDispatch();
  return isOpen && <ShortcutsDialog onClose={() => dispatch({ type: "toggleShortcuts", open: false })} />;
}
