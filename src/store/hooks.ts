import { createContext, useContext, useRef, useSyncExternalStore } from "react";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import type { AppAction } from "./actions";
import type { AppState } from "./app-state";
import type { AppStore } from "./app-store";

export const AppStoreContext = createContext<AppStore | undefined>(undefined);

/** The store itself, for operations that are not actions, such as `selectThread` and `refreshInstances`. */
export function useStore(): AppStore {
  const store = useContext(AppStoreContext);
  if (!store) throw new Error("useStore outside provider");
  return store;
}

export function useDispatch(): (action: AppAction) => void {
  return useStore().dispatch;
}

/**
 * Selects a value from the state. The component re-renders only when the value changes; arrays and objects are compared
 * shallowly.
 */
export function useAppStore<Selected>(select: (state: AppState) => Selected): Selected {
  const store = useStore();
  const last = useRef<{ readonly state: AppState; readonly select: typeof select; readonly selected: Selected }>(null);
  const readSelected = () => {
    const state = store.state();
    const known = last.current;
    if (known?.state === state && known.select === select) return known.selected;
    const now = select(state);
    const selected = known && isShallowEqual(known.selected, now) ? known.selected : now;
    last.current = { state, select, selected };
    return selected;
  };
  return useSyncExternalStore(store.subscribe, readSelected);
}
