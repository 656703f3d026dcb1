import { type RefObject, useLayoutEffect, useRef } from "react";
import { focusFirstOf, isFocusLost, tabbableElements } from "@/lib/overlays/focus";

/**
 * Restores keyboard focus after an action, which can lose it by disabling the form or removing the button that started
 * the action. If the focused element is gone, the first control in `fallback` gets the focus.
 */
export function useFocusAfterAction(isRunning: boolean, fallback?: RefObject<HTMLElement | null>): void {
  const focused = useRef<HTMLElement | null>(null);
  useLayoutEffect(() => {
    const { activeElement, body } = document;
    if (isRunning)
      focused.current = activeElement instanceof HTMLElement && activeElement !== body ? activeElement : null;
    else if (focused.current && isFocusLost()) {
      const area = fallback?.current;
      focusFirstOf([focused.current, ...(area ? tabbableElements(area) : []), area]);
    }
  }, [isRunning, fallback]);
}
