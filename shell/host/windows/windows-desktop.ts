import { DesktopHelper } from "../desktop-helper";
import type { SystemDesktop } from "../system-desktop";
import { windowsHotKey } from "./windows-hot-key";

/** Connects to the Windows desktop through a helper process. `program` is the path of the helper's built script. */
export function openWindowsDesktop(program: string): SystemDesktop {
  const helper = new DesktopHelper(process.execPath, [program]);
  helper.ended.then(() => console.warn("[orvane] the desktop helper ended: no tray icon and no global shortcuts"));
  return {
    async showTray({ tooltip, icon, menu, click, shown }) {
      const clicked = (index: number | undefined) => {
        const item = index === undefined ? undefined : menu[index];
        if (index === undefined) click();
        else if (item && item !== "separator") item.click();
      };
      const labels = menu.map((item) => (item === "separator" ? null : item.label));
      const pixels = { ...icon, data: Buffer.from(icon.data).toString("base64") };
      const request = { kind: "showTray", tooltip, icon: pixels, menu: labels } as const;
      if (!(await helper.request(request, clicked).isDone)) throw new Error("the taskbar does not show the icon");
      shown(true);
      helper.ended.then(() => shown(false));
    },
    async findWindow(pid) {
      if (!(await helper.request({ kind: "findWindow", pid }).isDone)) return undefined;
      const setVisible = async (isVisible: boolean) => {
        await helper.request({ kind: "setWindowVisible", isVisible }).isDone;
      };
      return { withdraw: () => setVisible(false), restore: () => setVisible(true) };
    },
    grabHotKey: (accelerator, pressed) => helper.grabHotKey(windowsHotKey(accelerator), pressed),
    isOnBattery: () => helper.request({ kind: "isOnBattery" }).isDone,
    preventSleep(ended) {
      let isReleased = false;
      const end = () => {
        if (!isReleased) ended();
        isReleased = true;
      };
      helper.request({ kind: "setAwake", isAwake: true }).isDone.then((isDone) => isDone || end());
      helper.ended.then(end);
      return () => {
        isReleased = true;
        helper.request({ kind: "setAwake", isAwake: false });
      };
    },
  };
}
