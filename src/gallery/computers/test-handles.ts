import type { LiveBrowserServer } from "./live-browser-server";
import type { ScriptedDesktop } from "./scripted-desktop";

/** Let end-to-end tests control what the gallery's computer screens talk to. */
declare global {
  interface Window {
    scriptedDesktop?: ScriptedDesktop;
    liveBrowserServer?: LiveBrowserServer;
  }
}
