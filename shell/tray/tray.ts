import { ignored } from "@shared/errors/ignored";
import type { AppWindow } from "../host/app-window";
import type { Browser } from "../host/browser";
import { renderIcon } from "../host/render-icon";
import type { SystemDesktop } from "../host/system-desktop";
import { resolveWindowState } from "../window/window-state";

/** The icon size in pixels. Windows scales the icon down to its taskbar's size. */
const ICON_SIZE = process.platform === "win32" ? 32 : 22;

interface Options {
  readonly browser: Browser;
  readonly desktop: SystemDesktop;
  readonly window: AppWindow;
  readonly title: string;
  readonly quit: () => void;
}

/**
 * Shows the app's icon in the system tray. While the icon is shown, closing the window only hides it, so that the user
 * still receives notifications of bots. Without a tray, closing the window quits the app.
 */
export async function createTray({ browser, desktop, window, title, quit }: Options): Promise<void> {
  if (!desktop.showTray) return;
  try {
    const { processInfo } = await browser.devtools.send("SystemInfo.getProcessInfo", {});
    const pid = processInfo.find(({ type }) => type === "browser")?.id;
    window.prepareHiding(pid === undefined ? undefined : await desktop.findWindow(pid), resolveWindowState);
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
