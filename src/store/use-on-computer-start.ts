import { useContext, useEffect, useEffectEvent } from "react";
import type { AppState } from "./app-state";
import { AppStoreContext } from "./hooks";

/**
 * While `isWaiting`, calls back whenever a computer has started. Use it to retry a load that must not start a computer
 * itself.
 */
export function useOnComputerStart(isWaiting: boolean, callback: () => void): void {
  const store = useContext(AppStoreContext); // Null for images that render outside the store's provider.
  const notify = useEffectEvent(callback);
  useEffect(() => {
    if (!isWaiting || !store) return undefined;
    let running = countRunning(store.state());
    return store.subscribe(() => {
      const before = running;
      running = countRunning(store.state());
      if (running > before) notify();
    });
  }, [store, isWaiting]);
}

function countRunning({ bots }: AppState): number {
  return bots.flatMap(({ tasks }) => tasks ?? []).filter(({ computerStatus }) => computerStatus === "running").length;
}
