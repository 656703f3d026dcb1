import { useEffect, useState } from "react";
import { StoreBanners } from "@/chat";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { ActivityPanelHost, Sidebar } from "@/sidebar";
import { useAppStore, useDispatch } from "@/store";
import { useThreadHistoryKeys } from "@/threads";
import { ScreenReaderAnnouncer } from "./announcer/screen-reader-announcer";
import { CentralArea } from "./central/central-area";
import { WithoutBots } from "./central/empty-state";
import { ComputerAskGate } from "./computer-ask/computer-ask-gate";
import { GentleNudge } from "./nudge/gentle-nudge";
import { CommandPalette } from "./palette/command-palette";
import { QuickAsk } from "./quick-ask/quick-ask";
import { ShortcutsDialog } from "./shortcuts/shortcuts-dialog";
import { useAppLanguage } from "./use-app-language";
import { useDeepLinks } from "./use-deep-links";
import { useFrameKeys } from "./use-frame-keys";
import { useSeenNotifications } from "./use-seen-notifications";
import { useUnreadBadge } from "./use-unread-badge";
import { WindowCaptionButtons } from "./window-caption-buttons";

/** The signed-in frame: what is shown, what can open over it, and the keys that work everywhere. */
export function MainScreen() {
  const isPhone = useIsPhoneLayout();
  const language = useAppLanguage();
  const [isChatOpen, setChatOpen] = useState(false);
  useFrameKeys(() => setChatOpen(true));
  useDeepLinks(() => setChatOpen(true));
  useThreadHistoryKeys(!isPhone && !isRemoteClient());
  useSeenNotifications();
  useUnreadBadge();
  if (!isPhone) return <DesktopFrame key={language} />;
  return <PhoneFrame key={language} isChatOpen={isChatOpen} setChatOpen={setChatOpen} />;
}

function DesktopFrame() {
  return (
    <div className="flex h-full">
      <Sidebar belowList={!isRemoteClient() && <GentleNudge />} />
      <CentralArea />
      <ComputerAskGate />
      <Shortcuts />
      <CommandPalette />
      <ActivityPanelHost />
      <QuickAsk />
      <ScreenReaderAnnouncer />
      <WindowCaptionButtons />
    </div>
  );
}

interface PhoneFrameProps {
  readonly isChatOpen: boolean;
  readonly setChatOpen: (isOpen: boolean) => void;
}

/** Shows the bots, or the chosen one's chat. */
function PhoneFrame({ isChatOpen, setChatOpen }: PhoneFrameProps) {
  const openChat = () => setChatOpen(true);
  return (
    <div className="phone-shell flex h-full">
      {isChatOpen ? <CentralArea onBack={() => setChatOpen(false)} /> : <PhoneHome onOpen={openChat} />}
      <ComputerAskGate />
      <Shortcuts />
      <CommandPalette onChosen={openChat} />
      <ActivityPanelHost />
      <WindowCaptionButtons />
    </div>
  );
}

/** The list of bots, with what the middle of a wider frame would tell. */
function PhoneHome({ onOpen }: { readonly onOpen: () => void }) {
  const hasBots = useAppStore(({ bots }) => bots.length > 0);
  const dispatch = useDispatch();
  useEffect(() => {
    dispatch({ type: "coverChat", on: true });
    return () => dispatch({ type: "coverChat", on: false });
  }, [dispatch]);
  return (
    <div className="grid min-w-0 flex-1 grid-cols-1 grid-rows-[auto_minmax(0,1fr)]">
      <div>
        <StoreBanners />
      </div>
      <Sidebar onOpen={onOpen} inPlaceOfList={!hasBots && <WithoutBots />} />
    </div>
  );
}

function Shortcuts() {
  const isOpen = useAppStore(({ shortcutsOpen }) => shortcutsOpen);
  const dispatch = useDispatch();
  return isOpen && <ShortcutsDialog onClose={() => dispatch({ type: "toggleShortcuts", open: false })} />;
}
