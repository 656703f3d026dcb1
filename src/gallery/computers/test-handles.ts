import type { LiveBrowserServer } from "./live-browser-server";
import type { ScriptedDesktop } from "./scripted-desktop";

/** The simulated backends of the computer screens, for control by end-to-end tests. */
declare global {
  interface Window {
    scriptedDesktop?: ScriptedDesktop;
    liveBrowserServer?: LiveBrowserServer;
  }
}
