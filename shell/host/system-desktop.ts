import type { Accelerator } from "./accelerator";
import type { TrayOptions } from "./tray-icon";

/** The browser's window as the operating system knows it. */
export interface SystemWindow {
  /** Takes a minimised window off the taskbar and the window switcher. */
  withdraw(): Promise<void> | void;
  restore(): Promise<void> | void;
}

/** What the browser does not offer: a tray icon, a hidden window, shortcuts in every program, and the power supply. */
export interface SystemDesktop {
  /** Missing where the system has no tray. Rejects if the icon cannot be shown. */
  readonly showTray?: (options: TrayOptions) => Promise<void>;
  /** Resolves to undefined where a window can only be minimised. Call this while the browser has only one window. */
  findWindow(browserPid: number): Promise<SystemWindow | undefined>;
  /** Catches a chord in every program. Resolves to undefined if another program holds it; else to the release function. */
  grabHotKey(accelerator: Accelerator, pressed: () => void): Promise<(() => void) | undefined>;
  /** False too if the system does not say. */
  isOnBattery(): Promise<boolean> | boolean;
  /**
   * Keeps the system awake until the returned function is called; the display may turn off. `ended` is called if it stops
   * working before that.
   */
  preventSleep(ended: () => void): () => void;
}
