/**
 * Calls `poll` on an interval and whenever the page becomes visible, but never while it is hidden. Returns the function
 * that stops it.
 */
export function pollWhileVisible(poll: () => void, intervalMs: number, { immediately = false } = {}): () => void {
  const pollIfVisible = () => {
    if (document.visibilityState === "visible") poll();
  };
  const timer = setInterval(pollIfVisible, intervalMs);
  document.addEventListener("visibilitychange", pollIfVisible);
  if (immediately) pollIfVisible();
  return () => {
    clearInterval(timer);
    document.removeEventListener("visibilitychange", pollIfVisible);
  };
}
