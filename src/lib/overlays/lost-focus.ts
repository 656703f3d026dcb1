import { isFocusLost, tabbableElements } from "./focus";

/**
 * Live ranges around the elements that were focused or pressed last: one in the page and one in each layer above it,
 * the newest last. A range keeps its place in the document, and collapses when its element is removed.
 */
let places: readonly Range[] = [];

/**
 * If the focused element has been removed or disabled, for example with the row that it deleted, Tab continues from its
 * place. Otherwise Tab would start again at the top of the page or dialog, or act as a shortcut of the design editor.
 */
export function continueTabFromLostFocus(): void {
  const capture = { capture: true };
  recordPlace(document.activeElement);
  addEventListener("focusin", ({ target }) => void recordPlace(target), capture);
  addEventListener("focusout", handleDisabled, capture);
  addEventListener("pointerdown", ({ target }) => void recordPlace(target), capture);
  addEventListener("keydown", handleTab, capture);
}

function recordPlace(target: EventTarget | null): Range | undefined {
  const layer = target instanceof Element && layerOf(target);
  if (!layer) return undefined;
  const place = document.createRange();
  place.selectNode(target);
  places = [...places.filter((other) => ![null, layer].includes(layerOf(other.startContainer))), place];
  return place;
}

/**
 * Collapses the range of a focused element that was disabled, as if it had been removed. By the next key press, it may
 * be enabled again.
 */
function handleDisabled({ target }: FocusEvent): void {
  if (target instanceof Element && target.matches(":disabled")) recordPlace(target)?.collapse(true);
}

/**
 * Lets the browser move the focus from the lost place, because it also selects a field's text. If no control follows in
 * that direction, focuses the nearest one instead.
 */
function handleTab(event: KeyboardEvent): void {
  if (event.key !== "Tab" || event.ctrlKey || event.altKey || event.metaKey || !isFocusLost()) return;
  const place = places.findLast(({ startContainer }) => layerOf(startContainer));
  const layer = place && layerOf(place.startContainer);
  if (!place?.collapsed || !(layer instanceof HTMLElement)) return;
  const elements = tabbableElements(layer);
  if (elements.some((element) => place.comparePoint(element, 0) < 0 === event.shiftKey)) {
    event.stopImmediatePropagation();
    if (place !== places.at(-1)) continueFrom(place);
    return;
  }
  elements.at(event.shiftKey ? 0 : -1)?.focus();
  if (!isFocusLost()) event.preventDefault();
}

/**
 * Makes the browser continue from this place. It would not do that by itself if the last focused element was in a layer
 * that has closed.
 */
function continueFrom(place: Range): void {
  const marker = document.createElement("span");
  marker.tabIndex = -1;
  place.insertNode(marker);
  marker.focus({ preventScroll: true });
  marker.remove();
}

/** The child of the body that contains the node: the page itself or a layer above it. */
function layerOf(node: Node): Node | null {
  const { parentNode } = node;
  return parentNode && parentNode !== document.body ? layerOf(parentNode) : parentNode && node;
}
