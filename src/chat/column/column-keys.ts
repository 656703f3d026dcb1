import { isComposerField } from "@/lib/drafts/focus-composer";
import { focusFirstOf, tabbableElements } from "@/lib/overlays/focus";
import { onPageKey } from "@/lib/overlays/page-keys";
import { holdsFocusFromBelow } from "./thread-focus";

const PAGES: Readonly<Record<string, number>> = { PageUp: -1, PageDown: 1 };
/** The fraction of the viewport that PageUp and PageDown scroll, so that pages overlap by a few lines. */
const PAGE_SHARE = 0.85;

/**
 * Handles Tab on the transcript, and PageUp and PageDown outside it. Returns the function that removes the listener.
 */
export function listenForColumnKeys(column: HTMLElement): () => void {
  return onPageKey(({ key, target, shiftKey, ctrlKey, altKey, metaKey }) => {
    if (ctrlKey || altKey || metaKey) return undefined;
    const next = key === "Tab" && target === column && nextControl(column, shiftKey);
    if (next) return () => focusFirstOf([next]);
    const pages = PAGES[key];
    if (!pages || shiftKey || !shouldScrollColumn(target)) return undefined;
    return () => column.scrollBy({ top: pages * PAGE_SHARE * column.clientHeight });
  });
}

/**
 * The first (or last) visible control. Native Tab would jump to the oldest rendered message, and Shift+Tab would skip
 * all messages.
 */
function nextControl(column: HTMLElement, isBackwards: boolean): HTMLElement | undefined {
  if (isBackwards && !holdsFocusFromBelow(column)) return undefined;
  const view = column.getBoundingClientRect();
  const isInView = (control: HTMLElement) => {
    const { top, bottom } = control.getBoundingClientRect();
    return top >= view.top && bottom <= view.bottom;
  };
  const controls = tabbableElements(column);
  return isBackwards ? controls.findLast(isInView) : controls.find(isInView);
}

function shouldScrollColumn(target: EventTarget | null): boolean {
  return target === document.body || (isComposerField(target) && target.scrollHeight <= target.clientHeight);
}
