import type { ElementHandle, Frame, Page } from "playwright-core";
import { hasScrolling } from "./has-scrolling";
import { readFrame } from "./observation";

interface ScrollDistance {
  /** The distance, as a multiple of the visible part's size. Negative values scroll up or left. */
  readonly screens: number;
  readonly isSideways: boolean;
}

/**
 * Scrolls like a mouse wheel over `element`, or else over the centre of the viewport: the innermost scrollable part
 * that can still move. This includes embedded pages and web components.
 */
export async function scrollPage(
  page: Page,
  element: ElementHandle | undefined,
  distance: ScrollDistance,
): Promise<void> {
  let start = element ?? (await elementAtCentre(page.mainFrame()));
  for (;;) {
    const frame = await start.ownerFrame();
    if (!frame) return;
    const isEmbedded = frame.parentFrame() !== null;
    const isLocked = !(await hasScrolling(frame, distance.isSideways));
    if ((await start.evaluate(scrollFrom, { ...distance, isEmbedded, isLocked })) || !isEmbedded) return;
    start = await frame.frameElement();
  }
}

async function elementAtCentre(frame: Frame): Promise<ElementHandle> {
  const handle = await frame.evaluateHandle(() => {
    const [x, y] = [innerWidth / 2, innerHeight / 2];
    let found = document.elementFromPoint(x, y) ?? document.documentElement;
    for (let inner: Element | null | undefined = found; inner; ) {
      found = inner;
      inner = found.shadowRoot?.elementFromPoint(x, y);
      if (inner === found) break;
    }
    return found;
  });
  const embedded = await handle.contentFrame();
  return (embedded && (await readFrame(embedded, elementAtCentre))) ?? handle;
}

/**
 * Scrolls the innermost part around an element that can still move. If a dialog or the whole page has only parts that
 * are elsewhere, such as the terms above the buttons of a dialog, scrolls the largest one. Returns whether anything has
 * moved. Runs in the page.
 */
function scrollFrom(
  element: Element,
  {
    screens,
    isSideways,
    isEmbedded,
    isLocked,
  }: ScrollDistance & { readonly isEmbedded: boolean; readonly isLocked: boolean },
): boolean {
  const DIALOGS = "dialog, [role=dialog], [role=alertdialog], [aria-modal=true]";
  const page = document.scrollingElement ?? document.documentElement;
  const boxes: Element[] = [];
  for (let next: Element | null = element; next; ) {
    if (canScroll(next)) boxes.push(next);
    if (boxes.length === 0 && next.matches(DIALOGS)) boxes.push(...findLargestIn(next));
    const root: Node = next.getRootNode();
    next = next.assignedSlot ?? next.parentElement ?? (root instanceof ShadowRoot ? root.host : null);
  }
  // Users can't scroll a locked page, so scroll it only to read the text behind a dialog, such as a cookie banner.
  // Leave a page that is only slightly taller than the window: scrolling would just move an app's header out of view.
  const hasText = !isEmbedded && page.scrollHeight > 1.5 * page.clientHeight;
  if ([...boxes, ...(!isLocked || hasText ? [page] : [])].some(scroll)) return true;
  const isUnmoved = boxes.length === 0 && page.scrollTop === 0 && page.scrollLeft === 0;
  return isUnmoved && findLargestIn(page).some(scroll);

  function canScroll(box: Element): boolean {
    const room = isSideways ? box.scrollWidth - box.clientWidth : box.scrollHeight - box.clientHeight;
    return room > 0 && /auto|scroll|overlay/.test(getComputedStyle(box)[isSideways ? "overflowX" : "overflowY"]);
  }

  function findLargestIn(part: Element): Element[] {
    const area = (box: Element) => box.clientWidth * box.clientHeight;
    const found = [...part.querySelectorAll("*")].filter(
      (box) => canScroll(box) && !box.matches("textarea, select") && box.checkVisibility({ visibilityProperty: true }),
    );
    return found.sort((one, other) => area(other) - area(one)).slice(0, 1);
  }

  function scroll(box: Element): boolean {
    const { scrollLeft, scrollTop } = box;
    const distance = screens * (isSideways ? box.clientWidth : box.clientHeight);
    box.scrollBy({ [isSideways ? "left" : "top"]: distance, behavior: "instant" });
    return box.scrollLeft !== scrollLeft || box.scrollTop !== scrollTop;
  }
}
