import { isComposerField } from "@/lib/drafts/focus-composer";
import { focusFirstOf, reachableByTab } from "@/lib/overlays/focus";
import { onPageKey } from "@/lib/overlays/page-keys";

const PAGES: Readonly<Record<string, number>> = { PageUp: -1, PageDown: 1 };
/** The last lines of one page are the first of the next. */
const PAGE_SHARE = 0.85;

/** The keys of a long column that the browser does not answer, or not where the reader is. Gives back the way to end it. */
export function answerColumnKeys(column: HTMLElement): () => void {
  return onPageKey(({ key, target, shiftKey, ctrlKey, altKey, metaKey }) => {
    if (shiftKey || ctrlKey || altKey || metaKey) return undefined;
    // The browser's own step leads to the oldest message that is drawn.
    const next = key === "Tab" && target === column && firstControlInView(column);
    if (next) return () => focusFirstOf([next]);
    const pages = PAGES[key];
    if (!pages || !hasNoPagesOfItsOwn(target)) return undefined;
    return () => column.scrollBy({ top: pages * PAGE_SHARE * column.clientHeight });
  });
}

function firstControlInView(column: HTMLElement): HTMLElement | undefined {
  const view = column.getBoundingClientRect();
  return reachableByTab(column).find((control) => {
    const { top, bottom } = control.getBoundingClientRect();
    return top >= view.top && bottom <= view.bottom;
  });
}

function hasNoPagesOfItsOwn(target: EventTarget | null): boolean {
  return target === document.body || (isComposerField(target) && target.scrollHeight <= target.clientHeight);
}
