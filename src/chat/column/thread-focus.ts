import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";

/**
 * Contains the transcript column while it has the focus in place of a removed element that was later in the tab order.
 */
const standIns = new WeakSet<Element>();

/** A message's element in the open thread, or undefined if it is not rendered. */
export function messageElement(messageId: string): HTMLElement | undefined {
  const view = threadColumn()?.querySelector(`[data-mid="${CSS.escape(messageId)}"]`)?.lastElementChild;
  return view instanceof HTMLElement ? view : undefined;
}

/** Focuses a message without scrolling, so that keyboard and screen reader users continue from it. */
export function focusMessageView(view: HTMLElement): void {
  if (view.tabIndex < 0) view.tabIndex = -1;
  view.focus({ preventScroll: true });
}

/** A `ref` callback: if the element unmounts while it contains the focus, the transcript gets the focus. */
export function returnFocusOnUnmount(element: HTMLElement | null): () => void {
  return () => {
    if (element?.contains(document.activeElement)) focusThreadIfFocusLost({ isFromBelow: isBelowThreadStart(element) });
  };
}

/** Call before removing a focused element. Focuses the transcript if nothing else has focus by the next frame. */
export function focusThreadIfFocusLost({ isFromBelow = false } = {}): void {
  requestAnimationFrame(() => {
    const column = threadColumn();
    if (!column || !isFocusLost()) return;
    focusFirstOf([column]);
    if (!isFromBelow) return;
    standIns.add(column);
    column.addEventListener("blur", () => standIns.delete(column), { once: true });
  });
}

/**
 * Whether the column took over focus from an element later in the tab order. Shift+Tab must then go through the
 * messages.
 */
export function holdsFocusFromBelow(column: HTMLElement): boolean {
  return standIns.has(column);
}

function isBelowThreadStart(element: HTMLElement): boolean {
  return Boolean((threadColumn()?.compareDocumentPosition(element) ?? 0) & Node.DOCUMENT_POSITION_FOLLOWING);
}

function threadColumn(): HTMLElement | null {
  return document.querySelector("[data-reading-column]");
}
