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

/** Runs in the page. */
function findInDocument(canScrollPage: boolean): Unrendered {
  /** Smaller gaps are usually margins. */
  const MIN_GAP_PX = 150;
  /** The minimum gap where a script reserves space for entries, which can be as low as a single line. */
  const MIN_RESERVED_GAP_PX = 25;
  const WITHOUT_TEXT = "img, svg, canvas, video, iframe, object, embed, input, textarea, select";
  const RESERVED = "[style*=height], [style*=padding]";
  const range = document.createRange();
  let isMissingAbove = false;
  for (let box = document.elementFromPoint(innerWidth / 2, innerHeight / 2); box; box = box.parentElement) {
    const { overflowY, flexDirection } = getComputedStyle(box);
    const isPage = box === document.scrollingElement;
    const room = box.scrollHeight - box.clientHeight;
    if (room <= 0 || !(isPage ? canScrollPage : /auto|scroll|overlay/.test(overflowY))) continue;
    if (!hasContent(box, "nextNode", () => true)) continue;
    // In reversed lists, such as chats, `scrollTop` is 0 at the end.
    const hidden = box.scrollTop + (flexDirection === "column-reverse" ? room : 0);
    const visibleTop = isPage ? 0 : box.getBoundingClientRect().top + box.clientTop;
    const start = visibleTop - hidden;
    const lists = findLists(box);
    // The page can have a footer below a list, so check each list by itself too.
    for (const part of new Set([box, ...lists])) {
      const { top, bottom } =
        part === box ? { top: start, bottom: start + box.scrollHeight } : part.getBoundingClientRect();
      const minGap = lists.includes(part) ? MIN_RESERVED_GAP_PX : MIN_GAP_PX;
      // A part that is cut off, such as the very long layers of code editors, can't be scrolled to its end.
      const isCutOff = top < start - 2 || bottom > start + box.scrollHeight + 2; // positions can be fractions
      if (isCutOff || bottom - top < minGap) continue;
      const isAtEnd = bottom < visibleTop + box.clientHeight + 2;
      const isLast = (area: DOMRect, node: Node) =>
        bottom - area.bottom < minGap ||
        (bottom - area.bottom < box.clientHeight && bottom - edgeOf(node, area, "bottom", part) < minGap);
      const isFirst = (area: DOMRect, node: Node) =>
        area.top - top < minGap ||
        (area.top - top < box.clientHeight && edgeOf(node, area, "top", part) - top < minGap);
      if (!isAtEnd && !hasContent(part, "previousNode", isLast)) return "entriesBelow";
      isMissingAbove ||= top < visibleTop && !hasContent(part, "nextNode", isFirst);
    }
  }
  return isMissingAbove ? "entriesAbove" : undefined;

  /**
   * Returns the edge of a text or picture in a part, including the space that the page's styles leave there, such as the
   * margin of a product or the padding of a footer. Scripts reserve the space for entries with inline styles instead,
   * which do not count.
   */
  function edgeOf(node: Node, area: DOMRect, side: "top" | "bottom", part: Element): number {
    const direction = side === "top" ? -1 : 1;
    let edge = area[side];
    let around = node instanceof Element ? node : node.parentElement;
    for (; around && part.contains(around); around = around.parentElement) {
      const style = getComputedStyle(around);
      const [margin, padding] =
        side === "top" ? [style.marginTop, style.paddingTop] : [style.marginBottom, style.paddingBottom];
      const box = around.getBoundingClientRect();
      const isEntry = box.height < part.scrollHeight / 2;
      if (isEntry) edge = direction * Math.max(direction * edge, direction * box[side]);
      else if (!around.matches(RESERVED)) edge += direction * (Number.parseFloat(padding) || 0);
      edge += direction * (Number.parseFloat(margin) || 0);
    }
    return edge;
  }

  /** Returns the parts of a box for whose entries a script reserves more space than is visible. */
  function findLists(box: Element): Element[] {
    const reserved = Array.from(box.querySelectorAll<HTMLElement>(RESERVED)).filter(({ style }) => {
      const padding = (Number.parseFloat(style.paddingTop) || 0) + (Number.parseFloat(style.paddingBottom) || 0);
      const sizes = [style.height, style.minHeight].map((size) => Number.parseFloat(size) || 0);
      return Math.max(padding, ...sizes) > box.clientHeight;
    });
    // Some lists have empty elements before and after their entries.
    const lists = reserved.map((part) => (hasContent(part, "nextNode", () => true) ? part : part.parentElement));
    return [...new Set(lists)].filter((part) => part !== null).slice(0, 5);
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
