import { KEEP, type RecordStyle } from "../page-snapshot";
import { hasBorder, isTransparent, SIDES } from "../paint";

export function keptStyle(style: CSSStyleDeclaration): RecordStyle {
  const kept: Record<string, string> = {};
  for (const property of KEEP) {
    const value = style.getPropertyValue(property);
    if (value) kept[property] = value;
  }
  return kept;
}

/** Whether an element and its entire content are invisible. */
export function isHidden({ display, visibility, opacity }: CSSStyleDeclaration): boolean {
  return display === "none" || visibility === "hidden" || visibility === "collapse" || Number(opacity) === 0;
}

/** Whether an element's own box is visible. */
export function hasVisibleBox(style: CSSStyleDeclaration): boolean {
  const read = (property: string) => style.getPropertyValue(property);
  const isSet = (property: string) => !["", "none"].includes(read(property));
  return (
    !isTransparent(style.backgroundColor) ||
    isSet("background-image") ||
    isSet("mask-image") ||
    isSet("box-shadow") ||
    SIDES.some((side) => hasBorder(side, read))
  );
}

/** Returns the z-index if it has an effect, given the parent's `display` value. */
export function stackIndex({ zIndex, position }: CSSStyleDeclaration, parentDisplay: string): number | undefined {
  if (zIndex === "auto" || (position === "static" && !/flex|grid/.test(parentDisplay))) return undefined;
  const index = Number.parseInt(zIndex, 10);
  return Number.isFinite(index) ? index : undefined;
}

/** Whether an element forms a stacking context without a z-index: its content never paints below its own background. */
export function isStackingContext(style: CSSStyleDeclaration): boolean {
  const { transform, translate, rotate, scale, perspective, filter, backdropFilter, clipPath, maskImage } = style;
  const effects = [transform, translate, rotate, scale, perspective, filter, backdropFilter, clipPath, maskImage];
  return (
    style.isolation === "isolate" ||
    style.mixBlendMode !== "normal" ||
    Number(style.opacity) < 1 ||
    /fixed|sticky/.test(style.position) ||
    /transform|opacity|filter/.test(style.willChange) ||
    /layout|paint|strict|content/.test(style.contain) ||
    effects.some((effect) => effect && effect !== "none")
  );
}
