import type { AppMode } from "./app-mode";

const ATTRIBUTE = "data-app-mode";

/**
 * Sets the document's `data-app-mode` attribute while code or design mode covers the frame. Returns a function that
 * removes it.
 */
export function markAppMode(mode: Exclude<AppMode, "orvane">): () => void {
  const root = document.documentElement;
  const isMarked = () => root.getAttribute(ATTRIBUTE) === mode;
  const setMode = () => isMarked() || root.setAttribute(ATTRIBUTE, mode);
  // The previous mode may remove the attribute after this mode has set it, so set it again.
  const observer = new MutationObserver(setMode);
  observer.observe(root, { attributeFilter: [ATTRIBUTE] });
  setMode();
  return () => {
    observer.disconnect();
    if (isMarked()) root.removeAttribute(ATTRIBUTE);
  };
}

export function isFrameCoveredByMode(): boolean {
  return document.documentElement.hasAttribute(ATTRIBUTE);
}
