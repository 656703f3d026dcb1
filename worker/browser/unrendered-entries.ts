/**
 * Returns where the list in the centre of the viewport has entries that the page renders only once they are scrolled
 * into view; "entriesBelow" if on both sides. No other function that reads the page finds their text. Runs in the page.
 */
export function findUnrenderedEntries(): "entriesAbove" | "entriesBelow" | undefined {
  /** Smaller gaps are usually margins. */
  const MIN_GAP_PX = 150;
  const WITHOUT_TEXT = "img, svg, canvas, video, iframe, object, embed, input, textarea, select";
  const range = document.createRange();
  let isMissingAbove = false;
  for (let box = document.elementFromPoint(innerWidth / 2, innerHeight / 2); box; box = box.parentElement) {
    const { overflowY, flexDirection } = getComputedStyle(box);
    const isPage = box === document.scrollingElement;
    const room = box.scrollHeight - box.clientHeight;
    if (room < MIN_GAP_PX || !(isPage || /auto|scroll|overlay/.test(overflowY))) continue;
    if (!hasContent(box, "nextNode", () => true)) continue;
    // In reversed lists, such as chats, `scrollTop` is 0 at the end.
    const hidden = box.scrollTop + (flexDirection === "column-reverse" ? room : 0);
    const start = (isPage ? 0 : box.getBoundingClientRect().top) - hidden;
    const end = start + box.scrollHeight;
    const isAtEnd = hidden > room - 2; // positions can be fractions
    if (!isAtEnd && !hasContent(box, "previousNode", ({ bottom }) => bottom > end - MIN_GAP_PX)) return "entriesBelow";
    isMissingAbove ||= hidden > 0 && !hasContent(box, "nextNode", ({ top }) => top < start + MIN_GAP_PX);
  }
  return isMissingAbove ? "entriesAbove" : undefined;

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
