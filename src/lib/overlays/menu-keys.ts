import type { KeyboardEvent } from "react";

/** The index that an arrow, Home or End key moves to. `current` is -1 if no item has focus. Arrows wrap around. */
export function itemIndexForKey(key: string, current: number, count: number): number | undefined {
  if (count === 0) return undefined;
  if (key === "ArrowDown") return (current + 1) % count;
  if (key === "ArrowUp") return current <= 0 ? count - 1 : current - 1;
  if (key === "Home") return 0;
  if (key === "End") return count - 1;
  return undefined;
}

/**
 * Typeahead. A single or repeated letter moves to the next item that starts with it; a longer prefix stays on the
 * current item while it matches.
 */
export function itemIndexForText(titles: readonly string[], typed: string, current: number): number | undefined {
  const text = typed.toLowerCase();
  const first = text.charAt(0);
  const isOneLetter = text === first.repeat(text.length);
  const begin = isOneLetter ? first : text;
  const start = isOneLetter ? current + 1 : Math.max(current, 0);
  for (let step = 0; step < titles.length; step++) {
    const index = (start + step) % titles.length;
    if (titles[index]?.toLowerCase().startsWith(begin)) return index;
  }
  return undefined;
}

/**
 * A key handler for a panel that is not a menu: the up and down arrows move focus through the elements that match
 * `selector`. In other input fields, the arrow keys keep their normal function.
 */
export function focusItemForArrowKey(event: KeyboardEvent<HTMLElement>, selector: string): void {
  const { key, target, currentTarget: panel } = event;
  const isInOtherField = target instanceof Element && target.matches("input, select") && !target.matches(selector);
  if (!key.startsWith("Arrow") || isInOtherField || event.nativeEvent.isComposing) return;
  const items = [...panel.querySelectorAll<HTMLElement>(selector)];
  // If the focus is on a control between two items, such as a row's own button, continue from the item before it.
  const current = items.findLastIndex(
    (item) => item === target || (target instanceof Node && isBeforeInDocument(item, target)),
  );
  const next = items[itemIndexForKey(key, current, items.length) ?? -1];
  if (!next) return;
  event.preventDefault();
  next.focus();
}

function isBeforeInDocument(node: Node, other: Node): boolean {
  return (node.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;
}
