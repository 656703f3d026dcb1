import { type RefObject, useEffect, useRef } from "react";
import { ignoreSecondEnter } from "@/lib/keyboard/ignore-second-enter";
import { hasPhoneKeyboard } from "@/lib/keyboard/send-key";
import { isFocusLost } from "@/lib/overlays/focus";

/**
 * Returns focus to the text field when a focused control in the composer unmounts, such as Stop, Retry or an approval
 * request. Also focuses the field when it is enabled again.
 */
export function useRestoreFieldFocus(
  frame: RefObject<HTMLElement | null>,
  field: RefObject<HTMLElement | null>,
  isDisabled: boolean,
): void {
  useEffect(() => {
    const element = frame.current;
    if (!element) return undefined;
    let focused: Element | null = null;
    const trackFocus = () => {
      focused = element.contains(document.activeElement) ? document.activeElement : null;
    };
    const removals = new MutationObserver(() => {
      if (!focused || focused.isConnected) return;
      focused = null;
      restoreFocus(field.current);
    });
    removals.observe(element, { childList: true, subtree: true });
    document.addEventListener("focusin", trackFocus);
    return () => {
      removals.disconnect();
      document.removeEventListener("focusin", trackFocus);
    };
  }, [frame, field]);

  // The field is disabled until the user has answered an approval request, or has set up a new group chat.
  const wasDisabled = useRef(isDisabled);
  useEffect(() => {
    if (wasDisabled.current && !isDisabled) restoreFocus(field.current);
    wasDisabled.current = isDisabled;
  }, [field, isDisabled]);
}

function restoreFocus(field: HTMLElement | null): void {
  if (!field || !isFocusLost() || hasPhoneKeyboard()) return;
  field.focus();
  ignoreSecondEnter(field);
}
