import { type ReactNode, Suspense, useCallback, useDeferredValue, useMemo, useRef, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { useIsShortWindow } from "@/lib/layout/short-window";
import { SearchField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { AccountMenu } from "./account/account-menu";
import { AppSettingsButton } from "./account/app-settings-button";
import { MobileAppButton } from "./account/mobile-app-button";
import { AttentionList } from "./attention/attention-list";
import { MascotStatusStrip } from "./attention/mascot-status-strip";
import { useAttentionPinned } from "./attention/use-attention-entries";
import { useDensity } from "./density";
import { DiskSpaceCard } from "./footer/disk-space-card";
import { RunningComputers } from "./footer/running-computers";
import { SidebarToolsMenu } from "./footer/sidebar-tools-menu";
import { useToolItems } from "./footer/tool-items";
import { SidebarHeader } from "./header/sidebar-header";
import { OrganizationLogo } from "./organization-logo";
import type { SidebarOverlay } from "./overlays/overlay";
import { normalizeQuery } from "./search";
import { SidebarList } from "./sections/sidebar-list";
import { SidebarContext } from "./sidebar-context";
import { useListFocusRecovery } from "./use-list-focus-recovery";

const SidebarOverlays = lazy(async () => ({
  default: (await import("./overlays/sidebar-overlays")).SidebarOverlays,
}));

export interface SidebarProps {
  /**
   * A card below the list of bots; the list shrinks to make room for it. It is hidden in a short window, which has no
   * room for both, and in the icons density, where it would cover the chat.
   */
  readonly belowList?: ReactNode;
}

const WIDTHS = { comfortable: "w-80", compact: "w-68", icons: "w-20" };

/** The list of bots and group chats, with search, status summaries and the footer menus. */
export function Sidebar({ belowList }: SidebarProps) {
  const chosenDensity = useDensity();
  const { density } = chosenDensity;
  const isTile = density === "icons";
  /** Whether the window is too short to stack the footer's controls, which then share one row. */
  const isShort = useIsShortWindow() && !isTile;

  const [typed, setTyped] = useState("");
  if (isTile && typed) setTyped(""); // the search field is hidden in the icons density
  const query = normalizeQuery(useDeferredValue(typed));

  const panel = useRef<HTMLElement>(null);
  useListFocusRecovery(panel);
  const [overlay, setOverlay] = useState<SidebarOverlay>();
  const closeOverlay = useCallback(() => setOverlay(undefined), []);
  const [unfoldedBots] = useState(() => new Map<string, boolean>());
  const [newFolderId, setNewFolderId] = useState<string>();
  const host = useMemo(() => ({ open: setOverlay, unfoldedBots, newFolderId }), [unfoldedBots, newFolderId]);
  const { isPinned, pin } = useAttentionPinned();
  const tools = useToolItems();

  return (
    <SidebarContext value={host}>
      <aside
        ref={panel}
        data-sidebar
        data-native-view-overlay
        tabIndex={-1}
        aria-label={translate("sidebar.aria")}
        className={classNames(
          "flex h-full flex-none flex-col border-r bg-panel outline-none transition-[width] duration-fold [--under:var(--color-panel)]",
          WIDTHS[density],
        )}
      >
        <SidebarHeader density={chosenDensity} isPinned={isPinned} onPin={pin} />
        <OrganizationLogo compact={isTile} />
        {!isTile && (
          <div className="relative mx-2.5 flex-none">
            <SearchField
              label={translate("sidebar.searchAria")}
              placeholder={translate("sidebar.search")}
              value={typed}
              onChange={({ target }) => {
                setTyped(target.value);
                setNewFolderId(undefined);
              }}
              onKeyDown={(event) => {
                if (event.key !== "Escape" || typed === "" || isImeComposing(event.nativeEvent)) return;
                event.preventDefault();
                setTyped("");
              }}
            />
            {typed === "" && <MascotStatusStrip />}
          </div>
        )}
        {!isTile && isPinned && <AttentionList isCompact={density === "compact"} onUnpin={() => pin(false)} />}
        <SidebarList density={density} typed={typed} query={query} onLanded={() => setTyped("")} />
        {!isTile && !isShort && <div className="flex-none">{belowList}</div>}
        <footer
          className={classNames(
            "flex flex-none gap-0.5 border-t p-2 pb-[max(env(safe-area-inset-bottom),0.5rem)]",
            isShort ? "items-center py-1" : "flex-col",
            isTile && "items-center",
          )}
        >
          {isTile && <MobileAppButton />}
          {isTile || isShort ? (
            <>
              <RunningComputers compact />
              {tools.length > 0 && <SidebarToolsMenu items={tools} isTile />}
            </>
          ) : (
            <div className="grid min-h-9 grid-cols-[auto_minmax(0,1fr)] items-center">
              {tools.length > 0 && <SidebarToolsMenu items={tools} />}
              <RunningComputers />
            </div>
          )}
          {!isTile && !isShort && <DiskSpaceCard />}
          {isTile ? (
            <AppSettingsButton />
          ) : (
            <div className={isShort ? "min-w-0 flex-1" : undefined}>
              <AccountMenu />
            </div>
          )}
        </footer>
      </aside>
      <Suspense>
        {overlay && <SidebarOverlays overlay={overlay} onClose={closeOverlay} onFolderCreated={setNewFolderId} />}
      </Suspense>
    </SidebarContext>
  );
}
