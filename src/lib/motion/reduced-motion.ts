import { useSyncExternalStore } from "react";
import { mediaQuery } from "../layout/media-query";

const SYSTEM_SETTING = "(prefers-reduced-motion: reduce)";

/** Whether the app's or the system's reduced-motion setting is on. Read on every call, not cached. */
export function prefersReducedMotion(): boolean {
  if (globalThis.document?.documentElement.dataset.reducedMotion === "true") return true;
  return mediaQuery(SYSTEM_SETTING)?.matches ?? false;
}

/** Like `prefersReducedMotion`, but re-renders the component on a change. Use it for continuous animations. */
export function useReducedMotion(): boolean {
  return useSyncExternalStore(watchReducedMotion, prefersReducedMotion);
}

function watchReducedMotion(changed: () => void): () => void {
  const system = mediaQuery(SYSTEM_SETTING);
  system?.addEventListener("change", changed);
  const appSetting = new MutationObserver(changed);
  appSetting.observe(document.documentElement, { attributeFilter: ["data-reduced-motion"] });
  return () => {
    system?.removeEventListener("change", changed);
    appSetting.disconnect();
  };
}
