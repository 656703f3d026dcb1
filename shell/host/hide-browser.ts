/**
 * Blocks browser-only features in the app's window: tabs, history, "Save as" and "Cast". This function is serialised
 * into the page, so it must not reference anything else in this module.
 */
export function hideBrowser({ isMac }: { isMac: boolean }): void {
  const letters = isMac ? "TNYJOSP" : "TNHJUOSP";
  cancelAtLast("keydown", ({ key, keyCode, ctrlKey, metaKey, altKey, shiftKey }) => {
    if (key === "F1" || (key === "Escape" && shiftKey)) return true;
    // The browser matches its shortcuts by `keyCode`, whatever the keyboard layout.
    return (isMac ? metaKey : ctrlKey) && !altKey && letters.includes(String.fromCharCode(keyCode));
  });
  // Allow the browser's context menu where there is something to copy, paste or spell-check.
  cancelAtLast("contextmenu", ({ target }) => {
    const hasUse =
      target instanceof Element && target.closest("input, textarea, [contenteditable], a[href], img, video");
    return !hasUse && getSelection()?.isCollapsed !== false;
  });

  /**
   * Cancels an event after the page's own listeners have run, because they ignore events that are already cancelled.
   */
  function cancelAtLast<Name extends "keydown" | "contextmenu">(
    name: Name,
    isUnwanted: (event: WindowEventMap[Name]) => boolean,
  ): void {
    const cancel = (event: WindowEventMap[Name]) => isUnwanted(event) && event.preventDefault();
    const goLast = () => {
      window.removeEventListener(name, cancel);
      window.addEventListener(name, cancel);
    };
    window.addEventListener(name, goLast, true);
  }
}
