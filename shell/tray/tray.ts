import { ignored } from "@shared/errors/ignored";
import type { AppWindow } from "../host/app-window";
import type { Browser } from "../host/browser";
import { renderIcon } from "../host/render-icon";
import type { SystemDesktop } from "../host/system-desktop";

/** Windows scales its icon down to the size of its taskbar. */
const ICON_SIZE = process.platform === "win32" ? 32 : 22;

interface Options {
  readonly browser: Browser;
  readonly desktop: SystemDesktop;
  readonly window: AppWindow;
  readonly title: string;
  readonly quit: () => void;
}

/**
 * Puts the app's icon into the system's tray. While it is there, closing the window only hides it, so that results and
 * questions of bots still arrive as notifications. Without a tray, closing the window quits the app.
 */
export async function createTray({ browser, desktop, window, title, quit }: Options): Promise<void> {
  if (!desktop.showTray) return;
  try {
    const { processInfo } = await browser.devtools.send("SystemInfo.getProcessInfo", {});
    const pid = processInfo.find(({ type }) => type === "browser")?.id;
    window.prepareHiding(pid === undefined ? undefined : await desktop.findWindow(pid));
    const open = () => void window.bringForward().catch(ignored("the browser has exited"));
    await desktop.showTray({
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
