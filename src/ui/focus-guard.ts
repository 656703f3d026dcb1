/**
 * The `allow` attribute of frames that show pages from bots. It stops such a page from taking the focus, and so
 * receiving what the user types elsewhere, before the user has clicked in the page. Only browsers with the feature
 * `BlockingFocusWithoutUserActivation` support this, such as that of the desktop window.
 */
export const BOT_PAGE_POLICY = "focus-without-user-activation 'none'";

/**
 * The `allow` attribute of frames that show pages from a bot's server. While they have the focus, they can copy text.
 */
export const SERVED_PAGE_POLICY = `${BOT_PAGE_POLICY}; clipboard-write`;

/** The browser lets a page take the focus for this long after the user's last input in it. */
const AFTER_INPUT_MS = 5000;
/** If the focus moves within this time after the user has typed a character, a page has moved it, and not the user. */
const BETWEEN_LETTERS_MS = 500;
/** The time from pressing Tab until the next frame has the focus. */
const TAB_MS = 500;
/**
 * The number of thefts after which the page is reloaded. A page may focus one of its own fields once or twice, for
 * example when it gets a response.
 */
const MOST_THEFTS = 3;

/**
 * A ref for frames that show pages from bots. If such a page takes the focus from the field in which the user is
 * working, gives the focus back to the field. Reloads a page that keeps taking the focus, which ends its permission to
 * do so. Returns the cleanup function.
 */
export function guardFocus(frame: HTMLIFrameElement): () => void {
  const listeners = new AbortController();
  const first = { capture: true, signal: listeners.signal };
  let field: HTMLElement | undefined;
  let isUsed = false;
  let thefts = 0;
  let leftAt = Number.NEGATIVE_INFINITY;
  let letterAt = Number.NEGATIVE_INFINITY;
  let tabAt = Number.NEGATIVE_INFINITY;
  let isUnderPointer = false;
  /**
   * Whether the last pointer event was a touch. The app gets no event for a touch in the frame, so it cannot tell
   * whether the user or the page has moved the focus.
   */
  let usesTouch = false;

  function trackKey({ key, timeStamp }: KeyboardEvent): void {
    if (key === "Tab") tabAt = timeStamp;
    else if (/^.$/u.test(key)) letterAt = timeStamp;
  }
  function trackPointer({ target, pointerType }: PointerEvent): void {
    isUnderPointer = target === frame;
    usesTouch = pointerType === "touch";
  }
  function trackField({ target, timeStamp }: FocusEvent): void {
    if (isUsed) leftAt = timeStamp;
    isUsed = false;
    field = target instanceof HTMLElement ? target : undefined;
  }
  function handleBlur({ target, timeStamp }: FocusEvent): void {
    const { activeElement } = document;
    if (target !== window || !(activeElement instanceof HTMLIFrameElement)) return;
    if (activeElement !== frame) {
      // Another frame has the focus. The app gets no event if the user moves from that frame to this one.
      isUsed = true;
      return;
    }
    // Browsers deliver pointer events once per animation frame. If the user clicks in this frame, the event that sets
    // `isUnderPointer` can therefore arrive after the focus change.
    requestAnimationFrame(() => {
      const isByUser = isUnderPointer || usesTouch || timeStamp - tabAt < TAB_MS;
      const isGuarded = timeStamp - leftAt < AFTER_INPUT_MS || timeStamp - letterAt < BETWEEN_LETTERS_MS;
      if (isByUser || !isGuarded || !field) {
        isUsed = true;
        thefts = 0;
        return;
      }
      thefts++;
      // Reload the frame by moving it within the document.
      if (thefts % MOST_THEFTS === 0) frame.parentNode?.insertBefore(frame, frame.nextSibling);
      field.focus();
    });
  }
  window.addEventListener("keydown", trackKey, first);
  window.addEventListener("pointerover", trackPointer, first);
  window.addEventListener("focusin", trackField, first);
  window.addEventListener("blur", handleBlur, first);
  return () => listeners.abort();
}
