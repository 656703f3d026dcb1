/**
 * Blocks browser-only features in the app's window: tabs, history, "Save as" and "Cast". This function is serialised
 * into the page, so it must not reference anything else in this module.
 */
export function suppressBrowserUi({ isMac }: { isMac: boolean }): void {
  const letters = isMac ? "TNYJOSP" : "TNHJUOSP";
  cancelAfterPage("keydown", ({ key, keyCode, ctrlKey, metaKey, altKey, shiftKey }) => {
    if (key === "F1" || (key === "Escape" && shiftKey)) return true;
    // The browser matches its shortcuts by `keyCode`, independently of the keyboard layout.
    return (isMac ? metaKey : ctrlKey) && !altKey && letters.includes(String.fromCharCode(keyCode));
  });
  // Allow the browser's context menu where there is something to copy, paste or spell-check.
  cancelAfterPage("contextmenu", ({ target }) => {
    const hasUse =
      target instanceof Element && target.closest("input, textarea, [contenteditable], a[href], img, video");
    return !hasUse && getSelection()?.isCollapsed !== false;
  });

  /** Cancels an event after all other listeners have run, because the page's listeners ignore cancelled events. */
  function cancelAfterPage<Name extends "keydown" | "contextmenu">(
    name: Name,
    isUnwanted: (event: WindowEventMap[Name]) => boolean,
  ): void {
    const cancel = (event: WindowEventMap[Name]) => isUnwanted(event) && event.preventDefault();
    const moveToEnd = (event: WindowEventMap[Name]) => {
      window.removeEventListener(name, cancel);
      window.addEventListener(name, cancel);
      // Some text fields stop the propagation of all key events, so that the listener on the window does not get them.
      // Call `cancel` before the propagation stops.
      const stop = event.stopPropagation.bind(event);
      event.stopPropagation = () => {
        cancel(event);
        stop();
      };
    };
    window.addEventListener(name, moveToEnd, true);
  }
}
