import type { CSSProperties } from "react";

const STEP_MS = 32;
const MAX_STAGGERED = 14;

export const ENTER_ANIMATION = "transition-[opacity,translate] duration-fold starting:translate-y-1 starting:opacity-0";

/** The delay that staggers the entry animation of a result's items. It is capped for long lists. */
export function staggerDelay(index: number): CSSProperties {
  return { transitionDelay: `${Math.min(index, MAX_STAGGERED) * STEP_MS}ms` };
}
