import { type RefObject, useEffect } from "react";
import { isComposerField } from "@/lib/drafts/focus-composer";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";

/**
 * Focuses the panel on mount, and again when its focused control is removed or disabled. Otherwise focus would fall to
 * the page, where Escape does not close the panel.
 *
 * On mount, the message box keeps the focus if it has it: when the user chooses another bot while the panel is open, a
 * new panel mounts, and what they type next is meant for that bot.
 */
export function usePanelFocus(ref: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const panel = ref.current;
    if (!panel) return undefined;
    let lastFocused: Element | undefined;
    const trackFocus = ({ target }: FocusEvent) => {
      if (target instanceof Element) lastFocused = target;
    };
    const observer = new MutationObserver(() => {
      const isGone = lastFocused && (!lastFocused.isConnected || lastFocused.matches(":disabled"));
      if (isGone && isFocusLost()) focusFirstOf([panel]);
    });
    observer.observe(panel, { subtree: true, childList: true, attributeFilter: ["disabled"] });
    panel.addEventListener("focusin", trackFocus);
    if (!isComposerField(document.activeElement)) focusFirstOf([panel]);
    return () => {
      observer.disconnect();
      panel.removeEventListener("focusin", trackFocus);
    };
  }, [ref]);
}
