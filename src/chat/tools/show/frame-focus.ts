/**
 * Whether the user deliberately moved focus into a frame, by pointer or Tab. A framed page can also steal the focus, in
 * many ways that cannot be blocked. The keys that the user then presses were meant for the app, so they must not count
 * as user gestures in the page.
 *
 * All frames share this flag, because the app gets no event when Tab moves from one frame to the next.
 */
let hasLeftApp = false;

/** Whether the frame has focus because the user put it there. */
export function isFocusedByUser(frame: HTMLIFrameElement | null): boolean {
  return hasLeftApp && document.activeElement === frame;
}

/** Records a trusted pointer press inside a frame. Only the frame's bridge can observe one. */
export function recordPointerInFrame(): void {
  hasLeftApp = true;
}

/** Tracks how focus enters frames. Returns the cleanup function. */
export function watchFrameFocus(): () => void {
  const listeners = new AbortController();
  const first = { capture: true, signal: listeners.signal };

  function trackKey(event: KeyboardEvent): void {
    hasLeftApp = event.key === "Tab";
  }
  function trackReturnToApp({ target }: Event): void {
    if (!(target instanceof HTMLIFrameElement)) hasLeftApp = false;
  }

  window.addEventListener("keydown", trackKey, first);
  window.addEventListener("focusin", trackReturnToApp, first);
  window.addEventListener("pointerdown", trackReturnToApp, first);
  return () => listeners.abort();
}
