import { foldText } from "./fold-text";

/** Finds all occurrences of a text in an element, ignoring case and accents. A match may span several text nodes. */
export function findText(element: Element, wanted: string): readonly Range[] {
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  const nodes: { readonly node: Node; readonly start: number }[] = [];
  let searched = "";
  for (let node = texts.nextNode(); node; node = texts.nextNode()) {
    nodes.push({ node, start: searched.length });
    searched += foldText(node.textContent ?? "");
  }
  const ranges: Range[] = [];
  const text = foldText(wanted);
  let index = 0;
  const nodeAt = (offset: number) => {
    while ((nodes[index + 1]?.start ?? Number.POSITIVE_INFINITY) <= offset) index += 1;
    return nodes[index] ?? { node: element, start: offset };
  };
  for (let at = text ? searched.indexOf(text) : -1; at >= 0; at = searched.indexOf(text, at + text.length)) {
    const range = new Range();
    const first = nodeAt(at);
    range.setStart(first.node, at - first.start);
    const last = nodeAt(at + text.length - 1);
    range.setEnd(last.node, at + text.length - last.start);
    ranges.push(range);
  }
  return ranges;
}

/**
 * Highlights ranges by name for the CSS selector `::highlight(name)`, without changing the DOM. Returns a function that
 * removes the highlights.
 */
export function highlightRanges(marks: Readonly<Record<string, readonly Range[]>>): () => void {
  if (typeof Highlight === "undefined") return () => {};
  const highlights = Object.entries(marks).map(([name, ranges]) => [name, new Highlight(...ranges)] as const);
  for (const [name, highlight] of highlights) CSS.highlights.set(name, highlight);
  return () => {
    for (const [name, highlight] of highlights) if (CSS.highlights.get(name) === highlight) CSS.highlights.delete(name);
  };
}
