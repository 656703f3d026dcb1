import {
  ArrowLeft,
  ArrowRight,
  Ellipsis,
  Hand,
  Keyboard,
  Maximize2,
  Plus,
  RefreshCw,
  RotateCw,
  UserRound,
  Wifi,
  X,
} from "lucide-react";
import type { RefObject } from "react";
import { withScheme } from "@/lib/tools/search-results";
import { Button, IconButton, MenuItem, MenuSeparator, PopoverMenu, TextField, usePopover } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { BrowserTab, LiveBrowserSession, LiveBrowserState } from "./live-browser-session";

interface BrowserToolbarProps {
  readonly session: LiveBrowserSession;
  readonly state: LiveBrowserState;
  /** Whether the user controls the browser. */
  readonly driving: boolean;
  readonly profileLabel: string;
  readonly addressField: RefObject<HTMLInputElement | null>;
  readonly onFullScreen: () => void;
  readonly onOpenProfiles: () => void;
  readonly onOpenTyping: () => void;
  readonly onRestart: () => void;
}

export function BrowserToolbar({
  session,
  state,
  driving,
  profileLabel,
  addressField,
  onFullScreen,
  onOpenProfiles,
  onOpenTyping,
  onRestart,
}: BrowserToolbarProps) {
  const { isConnected, isPending, address, control, tabs } = state;
  const menu = usePopover();
  const chooseItem = (act: () => void) => () => {
    menu.close();
    act();
  };
  function navigateToTypedAddress() {
    const wanted = address.trim();
    if (driving && wanted) void session.runAction({ type: "navigate", url: withScheme(wanted) });
  }
  const navigationProps = (type: "back" | "forward" | "reload") => ({
    disabled: !driving,
    onClick: () => void session.runAction({ type }),
  });

  return (
    <div className="flex flex-none flex-col gap-1.5 border-b px-2.5 py-2">
      <div className="flex items-center gap-1">
        <div className="flex min-w-0 flex-1 gap-1 overflow-x-auto [scrollbar-width:none]">
          {tabs.length === 0 && <span className="rounded-md bg-raised px-2.5 py-1 font-medium">New tab</span>}
          {tabs.map((tab) => (
            <TabChip key={tab.tabId} tab={tab} disabled={!driving} session={session} />
          ))}
        </div>
        <IconButton
          icon={<Plus />}
          label="New tab"
          disabled={!driving}
          onClick={() => void session.runAction({ type: "tab-new" })}
        />
        <IconButton icon={<Maximize2 />} label="Full screen" onClick={onFullScreen} />
        <IconButton
          icon={<UserRound />}
          label="Browser profiles"
          hint={`Browser profile: ${profileLabel}`}
          onClick={onOpenProfiles}
        />
        <IconButton icon={<Ellipsis />} label="Browser menu" {...menu.trigger} />
        <PopoverMenu label="Browser menu" {...menu.popover}>
          <MenuItem
            icon={<Keyboard />}
            detail="Into the field selected on the page"
            disabled={!driving}
            onClick={chooseItem(onOpenTyping)}
            title="Type or paste text…"
          />
          <MenuItem icon={<Wifi />} title="Reconnect view" onClick={chooseItem(() => session.reconnect())} />
          <MenuSeparator />
          <MenuItem
            danger
            icon={<RefreshCw />}
            detail="Closes open tabs; saved logins are kept"
            disabled={!isConnected || isPending}
            onClick={chooseItem(onRestart)}
            title="Restart browser…"
          />
        </PopoverMenu>
      </div>
      <form
        className="flex flex-wrap items-center gap-1"
        onSubmit={(event) => {
          event.preventDefault();
          navigateToTypedAddress();
        }}
      >
        <IconButton icon={<ArrowLeft />} label="Back" {...navigationProps("back")} />
        <IconButton icon={<ArrowRight />} label="Forward" {...navigationProps("forward")} />
        <IconButton icon={<RotateCw />} label="Reload page" {...navigationProps("reload")} />
        <TextField
          ref={addressField}
          label="Browser address"
          className="min-w-32 flex-1"
          value={address}
          readOnly={!driving}
          spellCheck={false}
          placeholder={isConnected ? "about:blank" : "Connecting…"}
          onChange={({ target }) => session.editAddress(target.value)}
          onFocus={({ target }) => {
            session.setEditingAddress(true);
            if (driving) target.select();
          }}
          onBlur={() => session.setEditingAddress(false)}
        />
        <Button
          size="large"
          className="phone:grow"
          variant={control.owned ? "raised" : "accent"}
          icon={<Hand />}
          aria-pressed={control.owned}
          busy={isPending}
          disabled={!isConnected || isPending || (control.held && !control.owned)}
          title={controlHint(control)}
          onClick={() => void session.runAction({ type: control.owned ? "release" : "take" })}
        >
          {control.owned ? "Return to bot" : "Take control"}
        </Button>
      </form>
    </div>
  );
}

interface TabChipProps {
  readonly tab: BrowserTab;
  readonly disabled: boolean;
  readonly session: LiveBrowserSession;
}

function TabChip({ tab: { tabId, title, url, active }, disabled, session }: TabChipProps) {
  return (
    <span className={classNames("flex max-w-44 flex-none items-center rounded-md", active && "bg-raised")}>
      <Button
        variant="plain"
        className={classNames("min-w-0 flex-initial", active && "text-ink")}
        title={title || url}
        aria-pressed={active}
        disabled={disabled}
        onClick={() => void session.runAction({ type: "tab-select", tabId })}
      >
        <span className="truncate">{title || "New tab"}</span>
      </Button>
      <IconButton
        icon={<X className="size-3" />}
        label={`Close ${title || "tab"}`}
        disabled={disabled}
        onClick={() => void session.runAction({ type: "tab-close", tabId })}
      />
    </span>
  );
}

function controlHint({ held, owned }: LiveBrowserState["control"]): string {
  if (owned) return "Return to bot — browser tools are paused while you control this profile";
  return held ? "This profile is controlled in another window" : "Take control to click, type, or sign in";
}
