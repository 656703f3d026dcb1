/**
 * Whether the user deliberately moved focus into a frame, by pointer or Tab. A framed page can steal focus in many ways
 * that cannot be blocked. A key press that reaches it then was meant for the app and must not count as a user gesture
 * in the page.
 *
 * All frames share this flag, because the app gets no event when Tab moves from one frame to the next.
 */
let hasLeftApp = false;

/** A blur this soon after a typed character is treated as stolen focus, not as a click. */
const BETWEEN_LETTERS_MS = 500;

/** Whether the frame has focus because the user put it there. */
export function isFocusedByUser(frame: HTMLIFrameElement | null): boolean {
  return hasLeftApp && document.activeElement === frame;
}

/** Records a trusted pointer press inside a frame. Only the frame's bridge can observe one. */
export function recordPointerInFrame(): void {
  hasLeftApp = true;
}

/**
 * Tracks how focus enters the frame, and takes it back if the frame steals it while the user types. Returns the cleanup
 * function.
 */
export function watchFrameFocus(frame: HTMLIFrameElement): () => void {
  const listeners = new AbortController();
  const first = { capture: true, signal: listeners.signal };
  let lastLetter: KeyboardEvent | undefined;
  let returning: ReturnType<typeof setTimeout> | undefined;

  function trackKey(event: KeyboardEvent): void {
    hasLeftApp = event.key === "Tab";
    lastLetter = /^.$/u.test(event.key) ? event : undefined;
  }
  function trackReturnToApp({ target }: Event): void {
    if (!(target instanceof HTMLIFrameElement)) hasLeftApp = false;
  }
  /** Acts only during typing: a later blur may be a click in a nested iframe, which the bridge cannot report. */
  function handleBlur({ target, timeStamp }: FocusEvent): void {
    if (target !== window || !lastLetter || timeStamp - lastLetter.timeStamp > BETWEEN_LETTERS_MS) return;
    const field = lastLetter.target;
    returning = setTimeout(() => {
      if (document.activeElement === frame && !hasLeftApp && field instanceof HTMLElement) field.focus();
    });
  }

  window.addEventListener("keydown", trackKey, first);
  window.addEventListener("focusin", trackReturnToApp, first);
  window.addEventListener("pointerdown", trackReturnToApp, first);
  window.addEventListener("blur", handleBlur, first);
  return () => {
    listeners.abort();
    clearTimeout(returning);
  };
}
