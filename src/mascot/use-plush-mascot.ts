import { useSyncExternalStore } from "react";
import { Observable } from "@/lib/observable/observable";

type PlushMascot = typeof import("./plush/plush-mascot").PlushMascot;

const loaded = new Observable<{ readonly component?: PlushMascot }>({});
let isLoading = false;

/**
 * Returns the component for plush mascots, which is loaded on first use. The result is undefined until then and after a
 * failure; callers then show a flat mascot. After a failure, the next mascot that is mounted tries again.
 */
export function usePlushMascot(isWanted: boolean): PlushMascot | undefined {
  return useSyncExternalStore(isWanted ? subscribeAndLoad : subscribeToNothing, () =>
    isWanted ? loaded.get().component : undefined,
  );
}

function subscribeAndLoad(changed: () => void): () => void {
  if (!loaded.get().component && !isLoading) void loadPlushMascot();
  return loaded.subscribe(changed);
}

async function loadPlushMascot(): Promise<void> {
  isLoading = true;
  try {
    loaded.change({ component: (await import("./plush/plush-mascot")).PlushMascot });
  } catch (error) {
    console.warn("[plush] Cannot load the plush mascots:", error);
  }
  isLoading = false;
}

function subscribeToNothing(): () => void {
  return () => {};
}
