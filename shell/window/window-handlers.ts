import { ignored } from "@shared/errors/ignored";
import type { AppWindow } from "../host/app-window";
import { setLauncherCount } from "../host/linux/launcher-count";
import type { SessionBus } from "../host/linux/session-bus";
import type { WindowStateStore } from "./window-state-store";

const HIGHEST_COUNT = 999;

/** Sets one of the two unread counts whose sum the app's badge shows. */
export type BadgeSetter = (source: "orvane" | "code", count: unknown) => void;

export function summedBadge(window: Pick<AppWindow, "setBadge">, bus: SessionBus | undefined): BadgeSetter {
  const counts = { orvane: 0, code: 0 };
  return (source, count) => {
    counts[source] = unreadCount(count);
    const total = unreadCount(counts.orvane + counts.code);
    if (bus) setLauncherCount(bus, total);
    window.setBadge(`${total || ""}`).catch(ignored("the window is closing"));
  };
}

interface Options {
  readonly setBadge: BadgeSetter;
  readonly close: () => Promise<void>;
  readonly onSkinChange: () => void;
}

export function registerWindowHandlers(
  window: AppWindow,
  windowState: WindowStateStore,
  { setBadge, close, onSkinChange }: Options,
): void {
  const page = window.messages;
  page.handle("window:minimize", () => window.setState("minimized"));
  page.handle("window:toggle-maximize", () => window.toggleMaximized());
  page.handle("window:close", close);
  page.handle("window:state", async () => ({ maximized: (await window.readPlace()).state === "maximized" }));
  page.handle("app:focus-window", async () => {
    await window.bringForward();
    return true;
  });
  page.handle("zoravar:skin", (skin) => {
    const before = windowState.skin;
    windowState.setSkin(skin);
    if (windowState.skin !== before) onSkinChange();
  });
  page.handle("zoravar:unread-count", (count) => setBadge("orvane", count));
}

/** Clamps a badge count to an integer from 0 to 999; anything but a finite number yields 0. */
function unreadCount(count: unknown): number {
  if (typeof count !== "number" || !Number.isFinite(count)) return 0;
  return Math.min(Math.max(Math.trunc(count), 0), HIGHEST_COUNT);
}
