import { useSyncExternalStore } from "react";
import { mediaQuery } from "./media-query";

/** Matches a phone in landscape, or a laptop at 200 % zoom. */
const SHORT_WINDOW = "(max-height: 559px)";

/** Whether the window is so low that footers below lists must shrink to leave room for the lists. */
export function useIsShortWindow(): boolean {
  return useSyncExternalStore(watchHeight, () => mediaQuery(SHORT_WINDOW)?.matches ?? false);
}

function watchHeight(changed: () => void): () => void {
  const query = mediaQuery(SHORT_WINDOW);
  query?.addEventListener("change", changed);
  return () => query?.removeEventListener("change", changed);
}
