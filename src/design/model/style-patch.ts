import { missingClosers, normalizeStyle } from "@shared/design/style";
import type { DesignStyle } from "@shared/design/types";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { cssWords } from "./css-values";

/** CSS properties to set. Null or a blank value removes the property. */
export type StylePatch = Readonly<Record<string, string | null>>;

const SIDES = ["top", "right", "bottom", "left"];

/** Replaces the shorthand `inset`, which agents often write, so that each side can be read and changed. */
export function withSides(style: DesignStyle): DesignStyle {
  if (!style.inset) return style;
  const [top = "auto", right = top, bottom = top, left = right] = cssWords(style.inset);
  const sides = Object.entries({ top, right, bottom, left });
  return Object.fromEntries(Object.entries(style).flatMap((entry) => (entry[0] === "inset" ? sides : [entry])));
}

/**
 * Removes the declarations before a shorthand such as `background`, because it resets its longhands. An invalid
 * shorthand removes nothing, because browsers ignore it.
 */
export function sinceShorthand(style: DesignStyle, shorthand: string): DesignStyle {
  const declarations = Object.entries(style);
  const start = declarations.findIndex(([property]) => property === shorthand);
  const isIgnored = () => typeof CSS !== "undefined" && !CSS.supports(shorthand, style[shorthand] ?? "");
  return start > 0 && !isIgnored() ? Object.fromEntries(declarations.slice(start)) : style;
}

export function setStyleEntries(style: DesignStyle, patch: StylePatch): DesignStyle {
  const next = { ...(SIDES.some((side) => side in patch) ? withSides(style) : style) };
  for (const [property, value] of Object.entries(patch)) {
    const text = value?.trim();
    if (text) next[property] = text + missingClosers(text);
    else delete next[property];
  }
  return next;
}

/** Whether the file format accepts every declaration of the patched style. */
export function isStorablePatch(style: DesignStyle, patch: StylePatch): boolean {
  const next = setStyleEntries(style, patch);
  return isShallowEqual(normalizeStyle(next), next);
}
