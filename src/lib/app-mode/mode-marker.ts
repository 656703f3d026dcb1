import type { AppMode } from "./app-mode";

const ATTRIBUTE = "data-app-mode";

/** Marks the document as showing a mode over the frame, and keeps the mark until the returned function is called. */
export function markAppMode(mode: Exclude<AppMode, "orvane">): () => void {
  const root = document.documentElement;
  const isMarked = () => root.getAttribute(ATTRIBUTE) === mode;
  const mark = () => isMarked() || root.setAttribute(ATTRIBUTE, mode);
  // The mode that was left may remove its own mark after this one is set.
  const observer = new MutationObserver(mark);
  observer.observe(root, { attributeFilter: [ATTRIBUTE] });
  mark();
  return () => {
    observer.disconnect();
    if (isMarked()) root.removeAttribute(ATTRIBUTE);
  };
}

export function isFrameCoveredByMode(): boolean {
  return document.documentElement.hasAttribute(ATTRIBUTE);
}
