import type { Browser } from "./browser";
import type { XDisplay } from "./linux/x-display";

/** The browser's window as the operating system knows it. */
export interface SystemWindow {
  /** Takes a minimised window off the taskbar and the window switcher. */
  withdraw(): void;
  restore(): void;
}

/** Resolves to undefined where a window can only be minimised. Call this while the app has only one window. */
export async function findSystemWindow(
  browser: Browser,
  display: XDisplay | undefined,
): Promise<SystemWindow | undefined> {
  const { processInfo } = await browser.devtools.send("SystemInfo.getProcessInfo", {});
  const pid = processInfo.find(({ type }) => type === "browser")?.id;
  const id = pid === undefined ? undefined : await display?.firstWindowOf(pid).catch(() => undefined);
  if (!display || id === undefined) return undefined;
  return { withdraw: () => display.withdraw(id), restore: () => display.map(id) };
}
