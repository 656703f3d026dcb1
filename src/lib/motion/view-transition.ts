import { ignored } from "@shared/errors/ignored";
import { flushSync } from "react-dom";
import { prefersReducedMotion } from "./reduced-motion";

/**
 * Applies a state change in a view transition. Applies it immediately if motion is reduced or the browser lacks view
 * transitions.
 */
export function withViewTransition(change: () => void): void {
  if (prefersReducedMotion() || typeof document.startViewTransition !== "function") {
    change();
    return;
  }
  const transition = document.startViewTransition(() => flushSync(change));
  transition.ready.catch(ignored("a hidden page and a newer transition skip the animation, but not the change"));
}
