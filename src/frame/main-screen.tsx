import { useEffect, useState, useSyncExternalStore } from "react";
import { BotSettingsHost } from "@/bot-settings";
import { CodeModeLayer } from "@/code";
import { ComputerPanelHost } from "@/computer";
import { ConnectorsPanelHost, fetchConnectedServices } from "@/connectors";
import { InspectorHost } from "@/inspector";
import { useAppMode } from "@/lib/app-mode/app-mode";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { setLanguage } from "@/lib/language/translate";
import { lockLayoutWhilePrinting, useIsPhoneLayout } from "@/lib/layout/layout-class";
import { isPageCovered, subscribeToLayers } from "@/lib/overlays/layers";
import { phoneNav } from "@/lib/phone/phone-nav";
import { NewBotDialogHost } from "@/new-bot";
import { CloudRoomsDialogHost, useCloudRoomsPolling, useCloudRoomsStore, useRoomMessageNotifications } from "@/rooms";
import { AppSettingsHost, UpdateBanner } from "@/settings";
import { ActivityPanelHost, Sidebar } from "@/sidebar";
import { type AppState, useAppStore } from "@/store";
import { TeamLibraryHost } from "@/team-library";
import { ConnectThisPcDialogHost } from "@/this-pc";
import { useThreadHistoryKeys } from "@/threads";
import { LiveCallHost } from "@/voice";
import { ScreenReaderAnnouncer } from "./announcer/screen-reader-announcer";
import { CentralArea } from "./central/central-area";
import { isFullPageView } from "./central/full-page-view";
import { useVmWorkspace, useVmWorkspaceState, VmWorkspaceContext } from "./central/vm-workspace";
import { ComputerAskGate } from "./computer-ask/computer-ask-gate";
import { DesignLayer } from "./design-layer";
import { GentleNudge } from "./nudge/gentle-nudge";
import { CommandPalette } from "./palette/command-palette";
import { PhoneFrame } from "./phone-frame";
import { QuickAsk } from "./quick-ask/quick-ask";
import { Shortcuts } from "./shortcuts/shortcuts";
import { useCoveredChat } from "./use-covered-chat";
import { useDeepLinks } from "./use-deep-links";
import { useFrameKeys } from "./use-frame-keys";
import { usePhoneScreen } from "./use-phone-screen";
import { usePushNotifications } from "./use-push-notifications";
import { useSavedFileNotices } from "./use-saved-file-notices";
import { useSeenNotifications } from "./use-seen-notifications";
import { useViewerRelease } from "./use-viewer-release";
import { WindowCaptionButtons } from "./window-caption-buttons";

/** The signed-in layout: sidebar, main pane, overlays and global shortcuts. */
export function MainScreen() {
  const isPhone = useIsPhoneFrame();
  const isCodeMode = useAppMode() === "code";
  useAppLanguage();
  const phoneScreen = usePhoneScreen(isPhone);
  useCoveredChat(isPhone ? phoneScreen : undefined);
  useFrameKeys();
  useDeepLinks();
  usePushNotifications();
  useThreadHistoryKeys(!isPhone && !isRemoteClient());
  useViewerRelease();
  useSeenNotifications();
  useUnreadBadge();
  useSavedFileNotices();
  usePreloadConnectedServices();
  useCloudRoomsPolling(useAppStore(({ connected }) => connected));
  useRoomMessageNotifications();
  return (
    <>
      {/* Clipped, so that nothing that sticks out, such as a label for screen readers in a list, can scroll the page. */}
      <div inert={isCodeMode} className="relative flex h-full flex-col overflow-clip">
        <UpdateBanner />
        {!isRemoteClient() && <LiveCallHost />}
        <VmWorkspaceContext value={useVmWorkspaceState()}>
          {isPhone ? <PhoneFrame screen={phoneScreen} /> : <DesktopFrame />}
        </VmWorkspaceContext>
      </div>
      <CodeModeLayer />
      <CloudRoomsDialogHost />
      <ConnectThisPcDialogHost />
      <AppSettingsHost />
      <TeamLibraryHost onImported={phoneNav.openChat} />
      <NewBotDialogHost onCreated={phoneNav.openChat} />
      <ConnectorsPanelHost />
    </>
  );
}

/**
 * Whether to show the phone layout. While a dialog is open, the layout stays even if the window's width changes:
 * switching would close the dialog and lose what was typed there.
 */
function useIsPhoneFrame(): boolean {
  useEffect(lockLayoutWhilePrinting, []);
  const isPhone = useIsPhoneLayout();
  const [isPhoneFrame, setIsPhoneFrame] = useState(isPhone);
  const isOutdated = isPhoneFrame !== isPhone;
  // `isOutdated` comes first, so that opening or closing a dialog re-renders the screen only while a layout change is
  // pending.
  const mustStay = useSyncExternalStore(subscribeToLayers, () => isOutdated && isPageCovered());
  if (isOutdated && !mustStay) setIsPhoneFrame(isPhone);
  return isPhoneFrame;
}

function DesktopFrame() {
  const isDesignMode = useAppMode() === "design";
  const isPageOpen = useAppStore(isFullPageView);
  return (
    // On a tablet, the page extends below the system's status bar, so keep that area clear.
    <div className="flex h-full pt-[env(safe-area-inset-top)] pr-[env(safe-area-inset-right)] pl-[env(safe-area-inset-left)]">
      {/* Unlike `visibility`, `content-visibility` also stops layout and animations, which would slow the canvas. */}
      <div
        inert={isDesignMode}
        className="flex min-w-0 flex-1"
        style={{ contentVisibility: isDesignMode ? "hidden" : undefined }}
      >
        {/* Hidden, not removed, so that it keeps its search text and scroll position. */}
        <div className={isPageOpen ? "hidden" : "contents"}>
          <Sidebar belowList={!isRemoteClient() && <GentleNudge />} />
        </div>
        <CentralArea />
        <ComputerPanelHost onOpenWorkspace={useVmWorkspace().open} />
        <BotSettingsHost />
        <InspectorHost />
        <ActivityPanelHost />
      </div>
      {isDesignMode && <DesignLayer />}
      <ComputerAskGate />
      <Shortcuts />
      <CommandPalette />
      <QuickAsk />
      <ScreenReaderAnnouncer />
      <WindowCaptionButtons />
    </div>
  );
}

/** Preloads the list of connected apps, so that the screens that show it open without a wait. */
function usePreloadConnectedServices(): void {
  const connected = useAppStore((state) => state.connected);
  useEffect(() => {
    if (connected) void fetchConnectedServices();
  }, [connected]);
}

/** Keeps the unread count on the app icon up to date. */
function useUnreadBadge(): void {
  const unreadRooms = useCloudRoomsStore(({ rooms }) => rooms.filter(({ unread }) => unread > 0).length);
  const unread = useAppStore(unreadCount) + unreadRooms;
  useEffect(() => {
    desktopBridge()?.setUnreadCount?.(unread);
  }, [unread]);
}

function unreadCount({ bots, groups }: AppState): number {
  return [...bots.filter(({ hidden }) => !hidden), ...groups].filter(({ unread }) => unread).length;
}

/** Applies the user's language setting, or else the browser's language. */
function useAppLanguage(): void {
  const chosen = useAppStore(({ config }) => config?.language);
  useEffect(() => {
    if (chosen !== undefined) void setLanguage(chosen || navigator.language);
  }, [chosen]);
}
