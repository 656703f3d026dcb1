/**
 * Returns where the list in the centre of the viewport has entries that the page renders only once they are scrolled
 * into view; "entriesBelow" if on both sides. No other function that reads the page finds their text. Runs in the page.
 */
export function findUnrenderedEntries(): "entriesAbove" | "entriesBelow" | undefined {
  /** Smaller gaps are usually margins. */
  const MIN_GAP_PX = 150;
  const WITHOUT_TEXT = "img, svg, canvas, video, iframe, object, embed, input, textarea, select";
  let isMissingAbove = false;
  for (let box = document.elementFromPoint(innerWidth / 2, innerHeight / 2); box; box = box.parentElement) {
    const { overflowY, flexDirection } = getComputedStyle(box);
    const isPage = box === document.scrollingElement;
    const room = box.scrollHeight - box.clientHeight;
    if (room < MIN_GAP_PX || !(isPage || /auto|scroll|overlay/.test(overflowY))) continue;
    const content = measureContent(box);
    if (!content) continue;
    // In reversed lists, such as chats, `scrollTop` is 0 at the end.
    const hidden = box.scrollTop + (flexDirection === "column-reverse" ? room : 0);
    const start = (isPage ? 0 : box.getBoundingClientRect().top) - hidden;
    const isAtEnd = hidden > room - 2; // positions can be fractions
    if (!isAtEnd && start + box.scrollHeight - content.bottom > MIN_GAP_PX) return "entriesBelow";
    isMissingAbove ||= hidden > 0 && content.top - start > MIN_GAP_PX;
  }
  return isMissingAbove ? "entriesAbove" : undefined;

  /** Returns the vertical extent of the texts, pictures and fields in a box. Empty elements only reserve space. */
  function measureContent(box: Element): { readonly top: number; readonly bottom: number } | undefined {
    const range = document.createRange();
    const nodes = document.createTreeWalker(box, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
    let [top, bottom] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
    while (nodes.nextNode()) {
      const node = nodes.currentNode;
      const isContent =
        node instanceof Element ? node.shadowRoot || node.matches(WITHOUT_TEXT) : node.nodeValue?.trim();
      if (!isContent) continue;
      range.selectNode(node);
      const area = range.getBoundingClientRect();
      if (area.height === 0) continue;
      top = Math.min(top, area.top);
      bottom = Math.max(bottom, area.bottom);
    }
    return bottom > top ? { top, bottom } : undefined;
  }
}
