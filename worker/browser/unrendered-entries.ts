/**
 * Returns where the list in the centre of the viewport has entries that the page renders only once they are scrolled
 * into view; "entriesBelow" if on both sides. No other function that reads the page finds their text. Runs in the page.
 */
export function findUnrenderedEntries(): "entriesAbove" | "entriesBelow" | undefined {
  /** Smaller gaps are usually margins. */
  const MIN_GAP_PX = 150;
  /** The same where a script reserves the space for entries, which can be single lines. */
  const MIN_RESERVED_GAP_PX = 25;
  const WITHOUT_TEXT = "img, svg, canvas, video, iframe, object, embed, input, textarea, select";
  const range = document.createRange();
  let isMissingAbove = false;
  for (let box = document.elementFromPoint(innerWidth / 2, innerHeight / 2); box; box = box.parentElement) {
    const { overflowY, flexDirection } = getComputedStyle(box);
    const isPage = box === document.scrollingElement;
    const room = box.scrollHeight - box.clientHeight;
    if (room <= 0 || !(isPage || /auto|scroll|overlay/.test(overflowY))) continue;
    if (!hasContent(box, "nextNode", () => true)) continue;
    // In reversed lists, such as chats, `scrollTop` is 0 at the end.
    const hidden = box.scrollTop + (flexDirection === "column-reverse" ? room : 0);
    const visibleTop = isPage ? 0 : box.getBoundingClientRect().top;
    const start = visibleTop - hidden;
    const lists = findLists(box);
    // The page can have a footer below a list, so check each list by itself too.
    for (const part of new Set([box, ...lists])) {
      const { top, bottom } =
        part === box ? { top: start, bottom: start + box.scrollHeight } : part.getBoundingClientRect();
      const minGap = lists.includes(part) ? MIN_RESERVED_GAP_PX : MIN_GAP_PX;
      if (bottom - top < minGap) continue;
      const isAtEnd = bottom < visibleTop + box.clientHeight + 2; // positions can be fractions
      if (!isAtEnd && !hasContent(part, "previousNode", (area) => area.bottom > bottom - minGap)) return "entriesBelow";
      isMissingAbove ||= top < visibleTop && !hasContent(part, "nextNode", (area) => area.top < top + minGap);
    }
  }
  return isMissingAbove ? "entriesAbove" : undefined;

  /** Returns the parts of a box for whose entries a script reserves more space than is visible. */
  function findLists(box: Element): Element[] {
    const reserved = Array.from(box.querySelectorAll<HTMLElement>("[style*=height], [style*=padding]")).filter(
      ({ style }) => {
        const padding = (Number.parseFloat(style.paddingTop) || 0) + (Number.parseFloat(style.paddingBottom) || 0);
        const sizes = [style.height, style.minHeight].map((size) => Number.parseFloat(size) || 0);
        return Math.max(padding, ...sizes) > box.clientHeight;
      },
    );
    // Some lists have empty elements before and after their entries.
    const lists = reserved.map((part) => (hasContent(part, "nextNode", () => true) ? part : part.parentElement));
    return [...new Set(lists)].filter((part) => part !== null).slice(0, 5);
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
