import type { AppWindow } from "../host/app-window";
import type { Browser } from "../host/browser";
import type { SessionBus } from "../host/linux/session-bus";
import { XDisplay } from "../host/linux/x-display";
import { type GlobalShortcuts, globalShortcuts } from "../shortcuts/global-shortcuts";
import { registerQuickSwitcher } from "../shortcuts/quick-switcher";
import { createTray } from "./tray";

interface Options {
  readonly browser: Browser;
  readonly bus: SessionBus | undefined;
  readonly window: AppWindow;
  /** Resolves when the page has loaded: until then, it needs the processor more than the tray does. */
  readonly firstLoad: Promise<void>;
  readonly title: string;
  readonly leaveCode: () => void;
  readonly quit: () => void;
}

/** Adds the tray icon and the quick switcher's shortcut. Returns the service for further shortcuts. */
export function joinDesktop({ browser, bus, window, firstLoad, title, leaveCode, quit }: Options): GlobalShortcuts {
  const display = firstLoad.then(() => XDisplay.open());
  const shortcuts = globalShortcuts(display);
  if (bus) display.then((opened) => createTray({ browser, bus, window, display: opened, title, quit }));
  registerQuickSwitcher(shortcuts, (accelerator) => {
    window.bringForward().catch(() => {}); // The browser has exited.
    leaveCode();
    window.messages.send("quick-switcher:open", accelerator);
  });
  return shortcuts;
}
