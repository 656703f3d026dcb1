import { useEffect, useRef } from "react";
import { focusComposer } from "@/lib/drafts/focus-composer";
import { currentLayoutClass } from "@/lib/layout/layout-class";
import { isFocusLost } from "@/lib/overlays/focus";

/** Once a card is answered, whoever works by keyboard goes on in the text field, and not from the top of the page. */
export function useFocusAfterAnswer(isOpen: boolean): void {
  const wasOpen = useRef(isOpen);
  useEffect(() => {
    // On the phone, focus would bring up the keyboard.
    if (wasOpen.current && !isOpen && isFocusLost() && currentLayoutClass() !== "phone") focusComposer();
    wasOpen.current = isOpen;
  }, [isOpen]);
}
