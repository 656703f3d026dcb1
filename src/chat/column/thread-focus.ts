import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";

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
    if (element?.contains(document.activeElement)) focusThreadWhenLost();
  };
}

/** Something is about to go. If the focus goes with it and nobody else asks for it, the thread gets it. */
export function focusThreadWhenLost(): void {
  requestAnimationFrame(() => isFocusLost() && focusFirstOf([threadColumn()]));
}

function threadColumn(): HTMLElement | null {
  return document.querySelector("[data-reading-column]");
}
