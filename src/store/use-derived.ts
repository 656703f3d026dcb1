import { useRef } from "react";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import type { AppState } from "./app-state";
import { useAppStore } from "./hooks";

/**
 * Selects derived data from the store with structural sharing: deeply equal parts keep their identity, so only real
 * changes cause a re-render.
 */
export function useDerived<Value>(derive: (state: AppState) => Value): Value {
  const last = useRef<Value>(undefined);
  return useAppStore((state) => {
    const value = reuseUnchanged(last.current, derive(state));
    last.current = value;
    return value;
  });
}
