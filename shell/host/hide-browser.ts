/**
 * Keeps out of the app's window what only a browser would offer: tabs, history, "Save as" and "Cast". It is sent to the
 * page as text and can use nothing of this file.
 */
export function hideBrowser({ isMac }: { isMac: boolean }): void {
  const letters = isMac ? "TNYJOSP" : "TNHJUOSP";
  cancelAtLast("keydown", ({ key, keyCode, ctrlKey, metaKey, altKey, shiftKey }) => {
    if (key === "F1" || (key === "Escape" && shiftKey)) return true;
    // The browser knows its keys by this code, whatever the keyboard's alphabet.
    return (isMac ? metaKey : ctrlKey) && !altKey && letters.includes(String.fromCharCode(keyCode));
  });
  // Where there is something to copy, paste or correct, the browser's menu is the one to do it.
  cancelAtLast("contextmenu", ({ target }) => {
    const hasUse =
      target instanceof Element && target.closest("input, textarea, [contenteditable], a[href], img, video");
    return !hasUse && getSelection()?.isCollapsed !== false;
  });

  /** The page has the first word: its listeners leave alone what has been cancelled. */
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
