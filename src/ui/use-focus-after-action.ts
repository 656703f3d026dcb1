import { useLayoutEffect, useRef } from "react";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";

/** Disabling a form while its action runs takes keyboard focus away. This hook returns it once the action has ended. */
export function useFocusAfterAction(isRunning: boolean): void {
  const focused = useRef<Element | null>(null);
  useLayoutEffect(() => {
    if (isRunning) focused.current = document.activeElement;
    else if (isFocusLost() && focused.current instanceof HTMLElement) focusFirstOf([focused.current]);
  }, [isRunning]);
}
