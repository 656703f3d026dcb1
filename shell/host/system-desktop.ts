import type { Accelerator } from "./accelerator";
import type { TrayOptions } from "./tray-icon";

/** The browser's window, controlled through the operating system. */
export interface SystemWindow {
  /** Removes a minimised window from the taskbar and the window switcher. */
  withdraw(): Promise<void> | void;
  restore(): Promise<void> | void;
}

/** Desktop features that the browser does not offer. */
export interface SystemDesktop {
  /** Undefined on systems without a tray. Rejects if the icon cannot be shown. */
  readonly showTray?: (options: TrayOptions) => Promise<void>;
  /**
   * Finds the browser's only window; call this before it opens others. Resolves to undefined where a window can only be
   * minimised.
   */
  findWindow(browserPid: number): Promise<SystemWindow | undefined>;
  /**
   * Registers a system-wide hot key. Resolves to the function that releases it, or to undefined if another program has
   * registered it.
   */
  grabHotKey(accelerator: Accelerator, pressed: () => void): Promise<(() => void) | undefined>;
  /** Also false if the system does not report its power supply. */
  isOnBattery(): Promise<boolean> | boolean;
  /**
   * Keeps the system awake until the returned function is called; the display may turn off. `ended` is called if the
   * blocker stops working earlier.
   */
  preventSleep(ended: () => void): () => void;
}
