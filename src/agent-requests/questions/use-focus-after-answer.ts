import { useEffect, useRef } from "react";
import { focusComposer } from "@/lib/drafts/focus-composer";
import { hasPhoneKeyboard } from "@/lib/keyboard/send-key";
import { isFocusLost } from "@/lib/overlays/focus";

/**
 * Moves focus to the composer when a card is answered, so that keyboard users do not restart at the top of the page.
 */
export function useFocusAfterAnswer(isOpen: boolean): void {
  const wasOpen = useRef(isOpen);
  useEffect(() => {
    if (wasOpen.current && !isOpen) returnFocus();
    wasOpen.current = isOpen;
  }, [isOpen]);
  // The transcript may replace an answered card with a new component, so unmounting while open also counts as answered.
  useEffect(
    () => () => {
      if (wasOpen.current) returnFocus();
    },
    [],
  );
}

function returnFocus(): void {
  if (isFocusLost() && !hasPhoneKeyboard()) focusComposer();
}
