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

/** Returns the z-index of an element that forms a stacking context, given the parent's `display` value. */
export function stackIndex(style: CSSStyleDeclaration, parentDisplay: string): number | undefined {
  const hasEffect = style.position !== "static" || /flex|grid/.test(parentDisplay);
  const index = hasEffect ? Number.parseInt(style.zIndex, 10) : Number.NaN;
  if (Number.isFinite(index)) return index;
  // Boards do not support most of the properties that form a stacking context. A z-index of 0 has the same effect.
  return isStackingContext(style) ? 0 : undefined;
}

/** Whether an element forms a stacking context without a z-index. */
function isStackingContext(style: CSSStyleDeclaration): boolean {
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
