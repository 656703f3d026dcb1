import { type RefObject, useEffect, useRef } from "react";
import { focusFirstOf, isFocusLost, reachableByTab } from "@/lib/overlays/focus";

/**
 * A change may remove the button that started it, and the keyboard focus with it. Once `isChanging` is false again, the
 * element with the returned ref receives the focus then, or the first control in it.
 */
export function useFocusAfterChange<Target extends HTMLElement>(isChanging: boolean): RefObject<Target | null> {
  const target = useRef<Target>(null);
  const wasChanging = useRef(false);
  useEffect(() => {
    if (wasChanging.current && !isChanging && target.current && isFocusLost()) {
      focusFirstOf([...reachableByTab(target.current), target.current]);
    }
    wasChanging.current = isChanging;
  }, [isChanging]);
  return target;
}
