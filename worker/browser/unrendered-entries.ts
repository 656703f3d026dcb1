import type { Frame } from "playwright-core";
import { hasScrolling } from "./has-scrolling";

type Unrendered = "entriesAbove" | "entriesBelow" | undefined;

/**
 * Returns where the list in the centre of the viewport has entries that the page renders only once they are scrolled
 * into view; "entriesBelow" if on both sides. No other function that reads the page finds their text.
 */
export async function findUnrenderedEntries(frame: Frame): Promise<Unrendered> {
  return frame.evaluate(findInDocument, await hasScrolling(frame));
}

/**
 * Runs in the page. Such lists reserve the space for their entries with an inline style, and fill only the visible part.
 */
function findInDocument(canScrollPage: boolean): Unrendered {
  /** The minimum reserved space without content: a single line. */
  const MIN_GAP_PX = 25;
  /** Smaller paddings are usually part of a page's design. */
  const MIN_PADDING_PX = 150;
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
      // Skip a list that is cut off, such as the very long layers of code editors, because it can't be scrolled to its end.
      if (bottom - top > box.scrollHeight + 2) continue;
      if (!isFilledBetween(list, Math.max(top, visibleTop), Math.min(bottom, visibleBottom))) continue;
      const isAtEnd = bottom < visibleBottom + 2; // positions can be fractions
      const isLast = (area: DOMRect, node: Node) => bottom - edgeOf(node, area, "bottom", list) < MIN_GAP_PX;
      const isFirst = (area: DOMRect, node: Node) => edgeOf(node, area, "top", list) - top < MIN_GAP_PX;
      if (!isAtEnd && !hasContent(list, "previousNode", isLast)) return "entriesBelow";
      isMissingAbove ||= top < visibleTop && !hasContent(list, "nextNode", isFirst);
    }
  }
  return isMissingAbove ? "entriesAbove" : undefined;

  /**
   * Returns the parts of a box in which a script reserves space for entries: the height of the whole list, or padding in
   * place of the entries that are not rendered.
   */
  function findLists(box: Element): Element[] {
    const reserved = Array.from(box.querySelectorAll<HTMLElement>("[style*=height], [style*=padding]")).filter(
      ({ style }) => {
        const padding = (Number.parseFloat(style.paddingTop) || 0) + (Number.parseFloat(style.paddingBottom) || 0);
        const sizes = [style.height, style.minHeight].map((size) => Number.parseFloat(size) || 0);
        return padding > MIN_PADDING_PX || Math.max(...sizes) > box.clientHeight;
      },
    );
    // Some lists have empty elements before and after their entries.
    const lists = reserved.map((part) => (hasContent(part, "nextNode", () => true) ? part : part.parentElement));
    return [...new Set(lists)].filter((part) => part !== null).slice(0, 5);
  }

  function isFilledBetween(list: Element, top: number, bottom: number): boolean {
    for (let start = top; start + MAX_EMPTY_PX <= bottom; start += MAX_EMPTY_PX) {
      const isInStrip = (area: DOMRect) => area.bottom > start && area.top < start + MAX_EMPTY_PX;
      if (!hasContent(list, "nextNode", isInStrip)) return false;
    }
    return true;
  }

  /** Returns the edge of the list entry that contains a text or picture, including its margin. */
  function edgeOf(node: Node, area: DOMRect, side: "top" | "bottom", list: Element): number {
    let edge = area[side];
    for (let around = node.parentElement; around && around !== list; around = around.parentElement) {
      const box = around.getBoundingClientRect();
      if (box.height > list.scrollHeight / 2) break;
      if (box.height === 0) continue;
      const { marginTop, marginBottom } = getComputedStyle(around);
      if (side === "top") edge = Math.min(edge, box.top - Number.parseFloat(marginTop));
      else edge = Math.max(edge, box.bottom + Number.parseFloat(marginBottom));
    }
    return edge;
  }

  /**
   * Whether a text, picture or field in a box has a matching area. Empty elements only reserve space. Starts at the end
   * with "previousNode": a long page usually has a match among its first or last nodes, and measuring all is slow.
   */
  function hasContent(
    box: Element,
    direction: "nextNode" | "previousNode",
    matches: (area: DOMRect, node: Node) => boolean,
  ) {
    const nodes = document.createTreeWalker(box, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
    if (direction === "previousNode") while (nodes.lastChild());
    do {
      const node = nodes.currentNode;
      const isContent =
        node instanceof Element ? node.shadowRoot || node.matches(WITHOUT_TEXT) : node.nodeValue?.trim();
      if (!isContent) continue;
      range.selectNode(node);
      const area = range.getBoundingClientRect();
      if (area.height > 0 && matches(area, node)) return true;
    } while (nodes[direction]());
    return false;
  }
}
