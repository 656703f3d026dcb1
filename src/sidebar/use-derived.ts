import { useRef } from "react";
import { keepUnchanged } from "@/lib/records/same-parts";
import { type AppState, useAppStore } from "@/store";

/**
 * Something that is made of the state. Its parts stay the same as long as they say the same, so that only what has
 * really changed is drawn again.
 */
export function useDerived<Value>(derive: (state: AppState) => Value): Value {
  const last = useRef<Value>(undefined);
  return useAppStore((state) => {
    const value = keepUnchanged(last.current, derive(state));
    last.current = value;
    return value;
  });
}
