import type { RefObject } from "react";

/** The time from pressing Tab until the next frame has the focus. */
const TAB_MS = 500;

/**
 * Calls `end` when the page in the frame takes back the focus from a text field to which the user has gone on. `end`
 * must remove the frame; the field then gets the focus again. The browser's own protection pauses for 5 seconds after
 * each input in the page. Returns the cleanup function.
 */
export function watchForStolenFocus(frame: RefObject<HTMLIFrameElement | null>, end: () => void): () => void {
  const listeners = new AbortController();
  const first = { capture: true, signal: listeners.signal };
  let wasUsed = false;
  let field: HTMLElement | undefined;
  let tabAt = Number.NEGATIVE_INFINITY;
  /** The app gets no event for a touch in the frame, so it cannot tell one from a theft. */
  let usesTouch = false;

  function trackInput(event: KeyboardEvent | PointerEvent): void {
    if (event instanceof PointerEvent) usesTouch = event.pointerType === "touch";
    else if (event.key === "Tab") tabAt = event.timeStamp;
  }
  function trackField({ target }: FocusEvent): void {
    if (target === frame.current) return;
    const isField = target instanceof HTMLElement && target.matches("input, textarea, [contenteditable]");
    field = isField ? target : undefined;
  }
  function handleBlur({ target, timeStamp }: FocusEvent): void {
    if (target !== window || !frame.current || document.activeElement !== frame.current) return;
    const left = field;
    field = undefined;
    // Pointer moves are handled once per rendered frame, so a click can focus the page before `:hover` applies.
    requestAnimationFrame(() => {
      const isByUser = usesTouch || timeStamp - tabAt < TAB_MS || frame.current?.matches(":hover");
      if (isByUser || !wasUsed || !left) {
        wasUsed = true;
        return;
      }
      wasUsed = false;
      end();
      left.focus();
    });
  }
  window.addEventListener("keydown", trackInput, first);
  window.addEventListener("pointerdown", trackInput, first);
  window.addEventListener("focusin", trackField, first);
  window.addEventListener("blur", handleBlur, first);
  return () => listeners.abort();
}
