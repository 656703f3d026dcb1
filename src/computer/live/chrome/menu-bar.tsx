import { BatteryCharging, Search, Wifi } from "lucide-react";
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { currentLanguage, translate } from "@/lib/language/translate";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { formatClockTime } from "@/lib/time/clock-time";
import { dateFormat } from "@/lib/time/date-format";
import { MENU_BAR_HEIGHT } from "../desktop/geometry";
import type { Desktop } from "../desktop/use-desktop";
import { DOCK_APPS } from "./dock-apps";
import { MenuDropdown } from "./menu-dropdown";
import { MENU_TITLES, type MenuName, menuItems } from "./menus";

const MENUS: readonly MenuName[] = ["Orvane", ...MENU_TITLES];
const CLOCK_INTERVAL_MS = 15_000;

interface MenuBarProps {
  readonly desktop: Desktop;
  /** Shows a text in the mascot's speech bubble. */
  readonly onSay: (text: string) => void;
}

export function MenuBar({ desktop, onSay }: MenuBarProps) {
  const { frontApp } = desktop.scene;
  const [openMenu, setOpenMenu] = useState<MenuName>();
  const titles = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!openMenu) return undefined;
    const closeIfOutside = ({ target }: Event) => {
      if (!(target instanceof Node && titles.current?.contains(target))) setOpenMenu(undefined);
    };
    const listening = new AbortController();
    // A press inside an embedded page causes only a blur event here.
    for (const type of ["pointerdown", "blur"]) {
      window.addEventListener(type, closeIfOutside, { capture: type !== "blur", signal: listening.signal });
    }
    return () => listening.abort();
  }, [openMenu]);

  function closeMenu() {
    titles.current?.querySelector<HTMLElement>("[aria-expanded=true]")?.focus();
    setOpenMenu(undefined);
  }

  function handleMenuKey(event: KeyboardEvent) {
    const { key } = event;
    if (!openMenu) return;
    if (key === "Escape") event.preventDefault();
    if (key === "Escape" || key === "Tab") closeMenu();
    if (key !== "ArrowLeft" && key !== "ArrowRight") return;
    event.preventDefault();
    setOpenMenu(MENUS.at((MENUS.indexOf(openMenu) + (key === "ArrowLeft" ? -1 : 1)) % MENUS.length));
  }

  const renderMenu = (name: MenuName, title: ReactNode) => (
    <div key={name} className="relative flex">
      <button
        type="button"
        aria-haspopup="menu"
        aria-expanded={openMenu === name}
        className="rounded-xs px-2.5 -outline-offset-2 aria-expanded:bg-white/20"
        onClick={() => setOpenMenu(openMenu === name ? undefined : name)}
        onPointerEnter={({ pointerType }) => openMenu && pointerType === "mouse" && setOpenMenu(name)}
      >
        {title}
      </button>
      {openMenu === name && <MenuDropdown label={name} items={menuItems(name, desktop, onSay)} onClose={closeMenu} />}
    </div>
  );

  return (
    <div
      className="absolute inset-x-0 top-0 flex select-none justify-between gap-4 whitespace-nowrap bg-(--portal-menu-bar) px-2 text-white"
      style={{ height: MENU_BAR_HEIGHT, zIndex: openMenu ? 70 : 25 }}
    >
      <div ref={titles} className="flex flex-none" onKeyDownCapture={handleMenuKey}>
        {renderMenu("Orvane", <img src="/orvane-icon.png" alt="Orvane menu" className="size-4" />)}
        <b className="self-center px-2.5 font-semibold">{frontApp ? DOCK_APPS[frontApp].label : "Zoravar"}</b>
        {MENU_TITLES.map((name) => renderMenu(name, name))}
      </div>
      <StatusArea desktop={desktop} />
    </div>
  );
}

function StatusArea({ desktop: { thread, scene, dispatch } }: { readonly desktop: Desktop }) {
  const { live, takenOver, current, activity } = scene;
  const badge = "truncate rounded-full bg-white/15 px-2.5 text-sm/5";
  return (
    <div className="flex min-w-0 items-center gap-3.5 pr-2">
      {thread.isWaiting && <span className={badge}>{translate("rooms.waitingForYou", { name: thread.bot.name })}</span>}
      {live && !takenOver && !thread.isWaiting && (
        <span className={badge}>
          <span className="mr-1.5 inline-block size-2 animate-breathe rounded-full bg-(--portal-mascot)" />
          {thread.bot.name} is working
        </span>
      )}
      {!live && current && <span className={badge}>Replay · {activity}</span>}
      <span title="Plugged in">
        <BatteryCharging />
      </span>
      <span title={live ? "Online" : "Connected"}>
        <Wifi />
      </span>
      <button
        type="button"
        aria-label="Search files"
        title="Search files"
        onClick={() => dispatch({ type: "open", app: "files" })}
      >
        <Search />
      </button>
      <Clock />
    </div>
  );
}

function Clock() {
  const [text, setText] = useState(clockText);
  useEffect(() => pollWhileVisible(() => setText(clockText()), CLOCK_INTERVAL_MS), []);
  return <span>{text}</span>;
}

function clockText(): string {
  const now = Date.now();
  return `${dateFormat(currentLanguage(), "day").format(now)}\u00a0\u00a0${formatClockTime(now)}`;
}
