/** Whether the person wants things to stand still, by the app's own setting or the system's. Asked at each use. */
export function prefersReducedMotion(): boolean {
  if (globalThis.document?.documentElement.dataset.reducedMotion === "true") return true;
  return globalThis.matchMedia?.("(prefers-reduced-motion: reduce)").matches ?? false;
}
