/** Duplicates `shared/values/clamp.ts`, because mascots may not import from `shared/`. */
export function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max);
}
