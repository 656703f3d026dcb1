import { type RefObject, useLayoutEffect, useRef } from "react";
import { focusFirstOf, isFocusLost, tabbableElements } from "@/lib/overlays/focus";

/**
 * An action may take keyboard focus away, because it disables the form or removes the button that started it. This hook
 * returns it once the action has ended, or gives it to the first control in `fallback` if the focused element is gone.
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
