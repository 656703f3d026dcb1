import { isComposerField } from "@/lib/drafts/focus-composer";
import { focusFirstOf, reachableByTab } from "@/lib/overlays/focus";
import { onPageKey } from "@/lib/overlays/page-keys";
import { holdsFocusFromBelow } from "./thread-focus";

const PAGES: Readonly<Record<string, number>> = { PageUp: -1, PageDown: 1 };
/** The last lines of one page are the first of the next. */
const PAGE_SHARE = 0.85;

/** The keys of a long column that the browser does not answer, or not where the reader is. Gives back the way to end it. */
export function answerColumnKeys(column: HTMLElement): () => void {
  return onPageKey(({ key, target, shiftKey, ctrlKey, altKey, metaKey }) => {
    if (ctrlKey || altKey || metaKey) return undefined;
    const next = key === "Tab" && target === column && nextControl(column, shiftKey);
    if (next) return () => focusFirstOf([next]);
    const pages = PAGES[key];
    if (!pages || shiftKey || !hasNoPagesOfItsOwn(target)) return undefined;
    return () => column.scrollBy({ top: pages * PAGE_SHARE * column.clientHeight });
  });
}

/** The browser's own step leads to the oldest message that is drawn, or backwards past all of them. */
function nextControl(column: HTMLElement, isBackwards: boolean): HTMLElement | undefined {
  if (isBackwards && !holdsFocusFromBelow(column)) return undefined;
  const view = column.getBoundingClientRect();
  const isInView = (control: HTMLElement) => {
    const { top, bottom } = control.getBoundingClientRect();
    return top >= view.top && bottom <= view.bottom;
  };
  const controls = reachableByTab(column);
  return isBackwards ? controls.findLast(isInView) : controls.find(isInView);
}

function hasNoPagesOfItsOwn(target: EventTarget | null): boolean {
  return target === document.body || (isComposerField(target) && target.scrollHeight <= target.clientHeight);
}
