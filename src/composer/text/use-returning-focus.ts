import { type RefObject, useEffect, useRef } from "react";
import { currentLayoutClass } from "@/lib/layout/layout-class";
import { isFocusLost } from "@/lib/overlays/focus";

/**
 * Most of what stands around the text goes once it is used: Stop, Retry, a chip's cross, a request for permission. The
 * focus that it had goes back to the text.
 */
export function useReturningFocus(
  frame: RefObject<HTMLElement | null>,
  field: RefObject<HTMLElement | null>,
  isAsked: boolean,
): void {
  useEffect(() => {
    const element = frame.current;
    if (!element) return undefined;
    let focused: Element | null = null;
    const remember = () => {
      focused = element.contains(document.activeElement) ? document.activeElement : null;
    };
    const removals = new MutationObserver(() => {
      if (!focused || focused.isConnected) return;
      focused = null;
      giveBack(field.current);
    });
    removals.observe(element, { childList: true, subtree: true });
    document.addEventListener("focusin", remember);
    return () => {
      removals.disconnect();
      document.removeEventListener("focusin", remember);
    };
  }, [frame, field]);

  // The field itself had the focus when it was closed for the request.
  const wasAsked = useRef(isAsked);
  useEffect(() => {
    if (wasAsked.current && !isAsked) giveBack(field.current);
    wasAsked.current = isAsked;
  }, [field, isAsked]);
}

function giveBack(field: HTMLElement | null): void {
  // On the phone, focus would bring up the keyboard.
  if (isFocusLost() && currentLayoutClass() !== "phone") field?.focus();
}
