/**
 * Calls `poll` on an interval and whenever the page becomes visible, but never while it is hidden. Returns the function
 * that stops it.
 */
export function pollWhileVisible(poll: () => void, intervalMs: number, { immediately = false } = {}): () => void {
  const tick = () => {
    if (document.visibilityState === "visible") poll();
  };
  const timer = setInterval(tick, intervalMs);
  document.addEventListener("visibilitychange", tick);
  if (immediately) tick();
  return () => {
    clearInterval(timer);
    document.removeEventListener("visibilitychange", tick);
  };
}
