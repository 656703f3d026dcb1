import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";

/** The column, while it holds the focus of something that stood in it or below it. */
const standIns = new WeakSet<Element>();

/** What a message looks like in the thread on screen; nothing while it is not drawn. */
export function drawnMessage(messageId: string): HTMLElement | undefined {
  const view = threadColumn()?.querySelector(`[data-mid="${CSS.escape(messageId)}"]`)?.lastElementChild;
  return view instanceof HTMLElement ? view : undefined;
}

/** Keys and screen readers go on from this message. Nothing scrolls. */
export function focusMessageView(view: HTMLElement): void {
  if (view.tabIndex < 0) view.tabIndex = -1;
  view.focus({ preventScroll: true });
}

/** The `ref` of what goes away when it is used. */
export function leavesFocusToThread(element: HTMLElement | null): () => void {
  return () => {
    if (element?.contains(document.activeElement)) focusThreadWhenLost({ isFromBelow: isBelowThreadStart(element) });
  };
}

/** Something is about to go. If the focus goes with it and nobody else asks for it, the thread gets it. */
export function focusThreadWhenLost({ isFromBelow = false } = {}): void {
  requestAnimationFrame(() => {
    const column = threadColumn();
    if (!column || !isFocusLost()) return;
    focusFirstOf([column]);
    if (!isFromBelow) return;
    standIns.add(column);
    column.addEventListener("blur", () => standIns.delete(column), { once: true });
  });
}

/** The column's own stop comes before all its messages, but this focus was further on: the way back leads through them. */
export function holdsFocusFromBelow(column: HTMLElement): boolean {
  return standIns.has(column);
}

function isBelowThreadStart(element: HTMLElement): boolean {
  return Boolean((threadColumn()?.compareDocumentPosition(element) ?? 0) & Node.DOCUMENT_POSITION_FOLLOWING);
}

function threadColumn(): HTMLElement | null {
  return document.querySelector("[data-reading-column]");
}
