import { useSyncExternalStore } from "react";

const SYSTEM_SETTING = "(prefers-reduced-motion: reduce)";

/** Whether the person wants things to stand still, by the app's own setting or the system's. Asked at each use. */
export function prefersReducedMotion(): boolean {
  if (globalThis.document?.documentElement.dataset.reducedMotion === "true") return true;
  return globalThis.matchMedia?.(SYSTEM_SETTING).matches ?? false;
}

/** The same for what moves for as long as it is shown. */
export function useReducedMotion(): boolean {
  return useSyncExternalStore(watchReducedMotion, prefersReducedMotion);
}

function watchReducedMotion(changed: () => void): () => void {
  const system = globalThis.matchMedia?.(SYSTEM_SETTING);
  system?.addEventListener("change", changed);
  const appSetting = new MutationObserver(changed);
  appSetting.observe(document.documentElement, { attributeFilter: ["data-reduced-motion"] });
  return () => {
    system?.removeEventListener("change", changed);
    appSetting.disconnect();
  };
}
