/**
 * A page in a frame has many ways to take the focus, and none of them can be forbidden. A key that then reaches it was
 * meant for the app, so it is no press in the page. The person's own ways into a page are two: the pointer, and Tab.
 *
 * It is one fact for all frames: the app hears nothing of a Tab that leads from one to the next.
 */
let hasLeftApp = false;

/** So soon after a letter, nobody has clicked elsewhere. */
const BETWEEN_LETTERS_MS = 500;

/** Whether the focus is in the frame because the person has put it there. */
export function isEntered(frame: HTMLIFrameElement | null): boolean {
  return hasLeftApp && document.activeElement === frame;
}

/** For a real press of the pointer in a frame, which only its bridge hears. */
export function notePointerInFrame(): void {
  hasLeftApp = true;
}

/** Watches how the focus gets into the frame, and returns it to whoever is in the middle of a word. The answer ends it. */
export function watchFrameFocus(frame: HTMLIFrameElement): () => void {
  const ending = new AbortController();
  const first = { capture: true, signal: ending.signal };
  let lastLetter: KeyboardEvent | undefined;
  let returning: ReturnType<typeof setTimeout> | undefined;

  function noteKey(event: KeyboardEvent): void {
    hasLeftApp = event.key === "Tab";
    lastLetter = /^.$/u.test(event.key) ? event : undefined;
  }
  function noteReturn({ target }: Event): void {
    if (!(target instanceof HTMLIFrameElement)) hasLeftApp = false;
  }
  /** Later than that, it may have been a click in a frame inside the page, of which nobody hears. */
  function answerBlur({ target, timeStamp }: FocusEvent): void {
    if (target !== window || !lastLetter || timeStamp - lastLetter.timeStamp > BETWEEN_LETTERS_MS) return;
    const field = lastLetter.target;
    returning = setTimeout(() => {
      if (document.activeElement === frame && !hasLeftApp && field instanceof HTMLElement) field.focus();
    });
  }

  window.addEventListener("keydown", noteKey, first);
  window.addEventListener("focusin", noteReturn, first);
  window.addEventListener("pointerdown", noteReturn, first);
  window.addEventListener("blur", answerBlur, first);
  return () => {
    ending.abort();
    clearTimeout(returning);
  };
}
