import type { AppWindow } from "../host/app-window";
import type { Browser } from "../host/browser";
import type { SessionBus } from "../host/linux/session-bus";
import { showStatusNotifier } from "../host/linux/status-notifier";
import type { XDisplay } from "../host/linux/x-display";
import { renderIcon } from "../host/render-icon";
import { findSystemWindow } from "../host/system-window";

const ICON_SIZE = 22;

interface Options {
  readonly browser: Browser;
  readonly bus: SessionBus;
  readonly window: AppWindow;
  readonly display: XDisplay | undefined;
  readonly title: string;
  readonly quit: () => void;
}

/**
 * Puts the app's icon into the system's tray. While it is there, closing the window only hides it, so that results and
 * questions of bots still arrive as notifications. Without a tray, closing the window quits the app.
 */
export async function createTray({ browser, bus, window, display, title, quit }: Options): Promise<void> {
  try {
    window.prepareHiding(await findSystemWindow(browser, display));
    const open = () => void window.bringForward().catch(() => {}); // The browser has exited.
    await showStatusNotifier(bus, {
      id: "orvane-zoravar",
      tooltip: title,
      icon: await renderIcon(window.messages, "/orvane-icon.png", ICON_SIZE),
      menu: [{ label: "Open Orvane", click: open }, "separator", { label: "Quit", click: quit }],
      click: open,
      shown: (isShown) => window.setHidesOnClose(isShown),
    });
  } catch (error) {
    console.warn("[orvane tray] unavailable:", error instanceof Error ? error.message : error);
  }
}
