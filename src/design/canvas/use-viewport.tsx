import { type ReactNode, useSyncExternalStore } from "react";
import type { CanvasViewport, ViewportStore } from "../model/viewport";

export function useViewport(store: ViewportStore): CanvasViewport {
  return useSyncExternalStore(store.subscribe, store.get);
}

export function useViewportZoom(store: ViewportStore): number {
  return useSyncExternalStore(store.subscribe, () => store.get().zoom);
}

interface ViewportSubscriberProps {
  store: ViewportStore;
  children: (viewport: CanvasViewport) => ReactNode;
}

/** Confines the renders caused by panning and zooming to its children. */
export function ViewportSubscriber({ store, children }: ViewportSubscriberProps) {
  return children(useViewport(store));
}
