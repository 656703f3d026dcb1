import { useSyncExternalStore } from "react";
import type { CanvasViewport, ViewportStore } from "../model/viewport";

export function useViewport(store: ViewportStore): CanvasViewport {
  return useSyncExternalStore(store.subscribe, store.get);
}

export function useViewportZoom(store: ViewportStore): number {
  return useSyncExternalStore(store.subscribe, () => store.get().zoom);
}
