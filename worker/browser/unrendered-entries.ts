import type { Frame } from "playwright-core";
import { hasScrolling } from "./has-scrolling";

type Unrendered = "entriesAbove" | "entriesBelow" | undefined;

/**
 * Returns where a list in the viewport probably has entries that the page renders only once they are scrolled into
 * view; "entriesBelow" if on both sides. No other function that reads the page finds their text.
 */
export async function findUnrenderedEntries(frame: Frame): Promise<Unrendered> {
  return frame.evaluate(findInDocument, await hasScrolling(frame));
}

/**
 * Runs in the page. Such lists reserve space for their entries with an inline style, and fill only the visible part.
 */
function findInDocument(canScrollPage: boolean): Unrendered {
  /** The minimum reserved space without content. Smaller spaces are usually part of a page's design. */
  const MIN_GAP_PX = 100;
  /** Lists render all entries in view. Where more than this is empty there, the page has nothing to show. */
  const MAX_EMPTY_PX = 200;
  const WITHOUT_TEXT = "img, svg, canvas, video, iframe, object, embed, input, textarea, select, [style*='url(']:empty";
  const range = document.createRange();
  let isMissingAbove = false;
  for (let box = document.elementFromPoint(innerWidth / 2, innerHeight / 2); box; box = box.parentElement) {
    const { overflowY, flexDirection } = getComputedStyle(box);
    const isPage = box === document.scrollingElement;
    const room = box.scrollHeight - box.clientHeight;
    if (room <= 0 || !(isPage ? canScrollPage : /auto|scroll|overlay/.test(overflowY))) continue;
    const visibleTop = isPage ? 0 : box.getBoundingClientRect().top + box.clientTop;
    const visibleBottom = visibleTop + box.clientHeight;
    // In reversed lists, such as chats, `scrollTop` is 0 at the end.
    const start = visibleTop - box.scrollTop - (flexDirection === "column-reverse" ? room : 0);
    for (const list of findLists(box)) {
      const { top, bottom } =
        list === box ? { top: start, bottom: start + box.scrollHeight } : list.getBoundingClientRect();
      // Skip a list that can't be scrolled to its end because it is cut off, such as the long layers of code editors.
      if (bottom - top > box.scrollHeight + 2) continue;
      if (!isFilledBetween(list, Math.max(top, visibleTop), Math.min(bottom, visibleBottom))) continue;
      const isComplete =
        hasContent(list, "previousNode", (area) => bottom - area.bottom < MIN_GAP_PX) &&
        hasContent(list, "nextNode", (area) => area.top - top < MIN_GAP_PX);
      if (isComplete) continue;
      if (bottom > visibleBottom + 2) return "entriesBelow"; // positions can be fractions
      isMissingAbove ||= top < visibleTop;
    }
  }
  return isMissingAbove ? "entriesAbove" : undefined;

  /**
   * Returns the parts of a box in which a script reserves space for entries: the height of the whole list, or padding
   * in place of the entries that are not rendered.
   */
  function findLists(box: Element): Element[] {
    const reserved = box.querySelectorAll<HTMLElement>("[style*=height], [style*=padding], [style*=flex-basis]");
    const lists = Array.from(reserved).flatMap((part) => {
      const { paddingTop, paddingBottom, height, minHeight, flexBasis } = part.style;
      const padding = (Number.parseFloat(paddingTop) || 0) + (Number.parseFloat(paddingBottom) || 0);
      const sizes = [height, minHeight, flexBasis].map((size) => Number.parseFloat(size) || 0);
      if (padding < MIN_GAP_PX && Math.max(...sizes) <= box.clientHeight) return [];
      // Some lists have empty elements before and after their entries.
      let list: Element | null = part;
      while (list && list !== box && !hasContent(list, "nextNode", () => true)) list = list.parentElement;
      return list ?? [];
    });
    return [...new Set(lists)].slice(0, 5);
  }

  function isFilledBetween(list: Element, top: number, bottom: number): boolean {
    let start = top;
    do {
      const end = Math.min(start + MAX_EMPTY_PX, bottom);
      if (!hasContent(list, "nextNode", (area) => area.bottom > start && area.top < end)) return false;
      start += MAX_EMPTY_PX;
    } while (start + MAX_EMPTY_PX <= bottom);
    return true;
  }

  /**
   * Whether a text, picture or field in a box has a matching area. Empty elements only reserve space. Starts at the end
   * with "previousNode": a long page usually has a match among its first or last nodes, and measuring all is slow.
   */
  function hasContent(box: Element, direction: "nextNode" | "previousNode", matches: (area: DOMRect) => boolean) {
    const nodes = document.createTreeWalker(box, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
    if (direction === "previousNode") while (nodes.lastChild());
    do {
      const node = nodes.currentNode;
      const isContent =
        node instanceof Element ? node.shadowRoot || node.matches(WITHOUT_TEXT) : node.nodeValue?.trim();
      if (!isContent) continue;
      range.selectNode(node);
      const area = range.getBoundingClientRect();
      if (area.height > 0 && matches(area)) return true;
    } while (nodes[direction]());
    return false;
  }
}
