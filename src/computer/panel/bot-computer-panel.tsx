import { Monitor } from "lucide-react";
import { Suspense, useEffect, useMemo, useRef, useState } from "react";
import { offersLiveBrowser } from "@/lib/computer/browser-engine";
import { describeExecutionTarget } from "@/lib/computer/execution";
import type { PanelView } from "@/lib/computer/panel-view";
import { useLocalComputerStatus } from "@/lib/computer/this-pc-status";
import { focusComposerEnd } from "@/lib/drafts/focus-composer";
import { hasPhoneKeyboard } from "@/lib/keyboard/send-key";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { useContentArea } from "@/lib/layout/use-content-area";
import { isFocusLost } from "@/lib/overlays/focus";
import { onPageKey } from "@/lib/overlays/page-keys";
import type { Bot } from "@/lib/records/bot";
import type { ComputerExecution } from "@/lib/records/computer";
import { taskView } from "@/lib/threads/task-view";
import { useAppStore, useDispatch } from "@/store";
import { Banner, EmptyPage } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useAndroidDevices } from "../android/android-device-status";
import { type ComputerPanelError, isModelError, panelErrorText } from "../check/panel-error";
import { useComputerCheck } from "../check/use-computer-check";
import { useResolvedComputer } from "../check/use-resolved-computer";
import { useThreadComputer } from "../check/use-thread-computer";
import { WorkspaceFilesView } from "../files/workspace-files-view";
import { requestAboutFile } from "../files/workspace-paths";
import { ServedPortPreview } from "../ports/served-port-preview";
import { PanelHeader } from "./panel-header";
import { PanelTabs } from "./panel-tabs";
import { dockingLimits, PANEL_MIN_WIDTH, readPanelWidth } from "./panel-width";
import { ResizeHandle } from "./resize-handle";
import { RoutinesView } from "./routines-view";
import { usePanelView } from "./use-panel-view";

const LivePortal = lazy(() => import("../live/live-portal").then(({ LivePortal }) => ({ default: LivePortal })));
const TerminalTabs = lazy(() =>
  import("../terminal/terminal-tabs").then(({ TerminalTabs }) => ({ default: TerminalTabs })),
);
const ScreenTab = lazy(() => import("../screen/screen-tab").then(({ ScreenTab }) => ({ default: ScreenTab })));
const LiveBrowserTab = lazy(() =>
  import("../live-browser/live-browser-tab").then(({ LiveBrowserTab }) => ({ default: LiveBrowserTab })),
);
const AndroidDevicePanel = lazy(() =>
  import("../android/android-device-panel").then(({ AndroidDevicePanel }) => ({ default: AndroidDevicePanel })),
);

/** The tabs that show the cloud computer, wherever the thread works. */
const CLOUD_VIEWS: ReadonlySet<PanelView> = new Set(["browser", "computer", "terminal"]);

interface BotComputerPanelProps {
  readonly bot: Bot;
  /** Hides the panel while another side panel is shown, but keeps its state and shells. */
  readonly hidden: boolean;
  /** Opens the workspace with two live desktops. Missing if the app's frame does not support it. */
  readonly onOpenWorkspace?: (botId: string) => void;
}

/** The side panel with the computer of the bot's current thread. Key it by bot. */
export function BotComputerPanel({ bot: wholeBot, hidden, onOpenWorkspace }: BotComputerPanelProps) {
  const bot = useMemo(() => taskView(wholeBot), [wholeBot]);
  const { id: botId, threadId } = bot;
  const execution = wholeBot.tasks.find((task) => task.threadId === threadId)?.execution;
  const dispatch = useDispatch();
  const isPhone = useIsPhoneLayout();
  const hasLiveBrowser = useAppStore(({ config }) => offersLiveBrowser(bot, config));
  const android = useAndroidDevices();
  const hasAndroid = android.devices.length > 0;
  const thread = useThreadComputer(bot);
  const resolved = useResolvedComputer(thread);
  const { computer } = resolved;
  /** Whether the panel shows only the computer's screen. For other computers it shows files and shells. */
  const hasScreen = computer === "off" || computer === "local" || computer === "vm";
  const { view, choose, hasShells } = usePanelView({
    botId,
    threadId,
    computer,
    isPhone,
    hasLiveBrowser,
    hasAndroid,
    hasTerminal: !hasScreen,
  });
  const check = useComputerCheck(thread, resolved, view === "computer");
  /** Whether the open tab shows the error. A computer with a screen shows its errors in its own tab. */
  function showsError(error: ComputerPanelError): boolean {
    if (hasScreen) return view === "browser" && hasLiveBrowser;
    return !isModelError(error);
  }
  function chooseTab(chosen: PanelView) {
    if (chosen !== view && hasScreen) check.clearError();
    choose(chosen);
  }

  const area = useContentArea();
  const { maxWidth, canDock } = dockingLimits(area.width);
  const [dockedWidth, setDockedWidth] = useState(readPanelWidth);
  const [isExpanded, setExpanded] = useState(false);
  const isForced = isPhone || !canDock;
  const isFullScreen = isForced || isExpanded;
  const width = Math.min(dockedWidth, maxWidth);
  /**
   * Whether the panel also covers the sidebar, because the window is too narrow for both. This is not limited to
   * phones: the desktop app uses the desktop layout in narrow windows too.
   */
  const coversSidebar = isFullScreen && area.width < PANEL_MIN_WIDTH;

  useEffect(() => {
    if (!isExpanded || hidden) return undefined;
    return onPageKey(({ key }) => (key === "Escape" ? () => setExpanded(false) : undefined));
  }, [isExpanded, hidden]);

  const panel = useRef<HTMLElement>(null);
  useEffect(() => {
    const focused = document.activeElement;
    // Full screen hides the conversation, including a focused control in it.
    const isHidden = isFullScreen && (isFocusLost() || focused?.closest("main"));
    // Focus the panel if it was opened by keyboard. From the button in the header, Tab would first go through the
    // conversation.
    if (isHidden || focused?.matches("[data-tour=computer]:focus-visible")) panel.current?.focus();
  }, [isFullScreen]);

  function sendQuestionAbout(path: string) {
    dispatch({ type: "send", botId, threadId, text: requestAboutFile(path), sendId: crypto.randomUUID() });
    // Full screen hides the conversation, where the reply appears.
    if (isForced) dispatch({ type: "toggleComputer", open: false });
    setExpanded(false);
    // Focus the message box, where users type next. On the button, each space would send the message again.
    if (!hasPhoneKeyboard()) focusComposerEnd();
  }

  return (
    <section
      ref={panel}
      tabIndex={-1}
      hidden={hidden}
      aria-label={translate("chat.computer")}
      data-covers-main={(isFullScreen && !hidden) || undefined}
      data-covers-sidebar={(coversSidebar && !hidden) || undefined}
      className={classNames(
        "flex flex-none flex-col bg-panel outline-none",
        isFullScreen ? "fixed inset-y-0 right-0 z-30" : "relative border-l",
      )}
      style={isFullScreen ? { left: isPhone || coversSidebar ? 0 : area.left } : { width }}
    >
      {!isFullScreen && <ResizeHandle width={width} maxWidth={maxWidth} onResize={setDockedWidth} />}
      <div className="@container flex min-h-0 flex-1 flex-col">
        <PanelHeader isExpanded={isForced ? undefined : isExpanded} onExpand={setExpanded}>
          <PanelTabs bot={bot} view={view} hasAndroid={hasAndroid} hasTerminal={!hasScreen} onChoose={chooseTab} />
        </PanelHeader>
        {execution && CLOUD_VIEWS.has(view) && <OtherComputerNote execution={execution} />}
        {check.error && showsError(check.error) && (
          <div className="flex-none border-b p-2.5">
            <Banner>{panelErrorText(check.error)}</Banner>
          </div>
        )}
        <Suspense>{view === "live" && <LivePortal bot={bot} fullscreen={isFullScreen} />}</Suspense>
        {view === "computer" && !hasScreen && threadId && (
          <WorkspaceFilesView key={threadId} bot={bot} onAskAbout={sendQuestionAbout} />
        )}
        {view === "computer" && !hasScreen && !threadId && (
          <EmptyPage
            compact
            icon={<Monitor />}
            title="This bot has no thread yet"
            text="Send it a message first. Its files then show here."
          />
        )}
        <Suspense>
          {hasScreen && (
            <ScreenTab
              thread={thread}
              check={check}
              visible={view === "computer" && !hidden}
              onOpenRoutines={() => chooseTab("routines")}
              onOpenWorkspace={onOpenWorkspace}
            />
          )}
        </Suspense>
        {view === "browser" && !hasLiveBrowser && <ServedPortPreview bot={bot} />}
        <Suspense>{view === "browser" && hasLiveBrowser && <LiveBrowserTab bot={bot} />}</Suspense>
        <Suspense>{view === "android" && <AndroidDevicePanel status={android} />}</Suspense>
        {view === "routines" && <RoutinesView key={bot.id} bot={bot} />}
        <Suspense>
          {hasShells && (
            <TerminalTabs
              key={threadId}
              bot={bot}
              visible={view === "terminal" && !hidden}
              isFullScreen={isFullScreen}
            />
          )}
        </Suspense>
      </div>
    </section>
  );
}

/** A note for a thread that works on one of the user's own computers. */
function OtherComputerNote({ execution }: { readonly execution: ComputerExecution }) {
  const { device, folder } = describeExecutionTarget(execution, useLocalComputerStatus());
  return (
    <div className="flex-none px-4 pt-3">
      <Banner tone="accent">
        This thread works {folder && `in ${folder} `}on {device}. Here you see the bot's cloud computer, which has other
        files.
      </Banner>
    </div>
  );
}
