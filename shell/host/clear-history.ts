import { ignored } from "@shared/errors/ignored";
import type { DevTools } from "./devtools";

/**
 * Clears a window's history after each load. The browser's Back, for example by a mouse button, would otherwise leave
 * the app for the empty page with which the window opened. Returns a function that stops this.
 */
export function clearHistoryAfterLoads(devtools: DevTools, session: string): () => void {
  return devtools.on("Page.domContentEventFired", (_event, from) => {
    if (from !== session) return;
    devtools.send("Page.resetNavigationHistory", {}, session).catch(ignored("the window is closed"));
  });
}
