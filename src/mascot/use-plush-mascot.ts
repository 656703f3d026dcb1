import { useSyncExternalStore } from "react";

type PlushMascot = typeof import("./plush/plush-mascot").PlushMascot;

const listeners = new Set<() => void>();
let loaded: PlushMascot | undefined;
let isLoading = false;

/**
 * Returns the component for plush mascots, which is loaded on first use. The result is undefined until then and after a
 * failure; callers then show a flat mascot. After a failure, the next mascot that is mounted tries again.
 */
export function usePlushMascot(isWanted: boolean): PlushMascot | undefined {
  return useSyncExternalStore(isWanted ? subscribeAndLoad : subscribeToNothing, () => (isWanted ? loaded : undefined));
}

function subscribeAndLoad(changed: () => void): () => void {
  listeners.add(changed);
  if (!loaded && !isLoading) void loadPlushMascot();
  return () => listeners.delete(changed);
}

async function loadPlushMascot(): Promise<void> {
  isLoading = true;
  try {
    loaded = (await import("./plush/plush-mascot")).PlushMascot;
  } catch (error) {
    console.warn("[plush] Cannot load the plush mascots:", error);
  }
  isLoading = false;
  for (const changed of [...listeners]) changed();
}

function subscribeToNothing(): () => void {
  return () => {};
}
