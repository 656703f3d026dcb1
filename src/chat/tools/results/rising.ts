import type { CSSProperties } from "react";

const STEP_MS = 32;
const FIRST_ONES = 14;

export const RISING = "transition-[opacity,translate] duration-fold starting:translate-y-1 starting:opacity-0";

/** Lets the parts of a result come up one after another; those further down come together. */
export function riseInTurn(index: number): CSSProperties {
  return { transitionDelay: `${Math.min(index, FIRST_ONES) * STEP_MS}ms` };
}
