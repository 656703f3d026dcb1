import { ignored } from "@shared/errors/ignored";
import { XDisplay } from "@shared/linux/x-display";
import type { SystemDesktop } from "../system-desktop";
import { isOnBattery, preventSleep } from "./linux-power";
import type { SessionBus } from "./session-bus";
import { showStatusNotifier } from "./status-notifier";
import { grabHotKey } from "./x-hot-keys";

/**
 * Connects to the Linux desktop. The tray needs a session bus; hiding the window and global shortcuts need an X server.
 */
export async function openLinuxDesktop(bus: SessionBus | undefined): Promise<SystemDesktop> {
  const display = await XDisplay.open();
  return {
    ...(bus && { showTray: (options) => showStatusNotifier(bus, options) }),
    async findWindow(browserPid) {
      const id = await display?.firstWindowOf(browserPid).catch(ignored("the window is only minimised then"));
      if (!display || id === undefined) return undefined;
      return {
        withdraw: () => display.withdraw(id),
        restore: () => display.mapWindow(id).catch(ignored("the window is closed")),
      };
    },
    async grabHotKey(accelerator, pressed) {
      return display && grabHotKey(display, accelerator, pressed);
    },
    isOnBattery: () => isOnBattery(),
    preventSleep,
  };
}
