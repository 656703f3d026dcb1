import type { DesignNode, DesignStyle } from "@shared/design/types";
import { cssWords, splitCssList } from "./css-values";
import { BACKGROUND_PROPERTIES } from "./paint/fills";
import type { StylePatch } from "./style-patch";

/** The value shown for a property that differs between the selected layers. */
export const MIXED = "Mixed";

/** Returns the common style of several layers, with `MIXED` for each property that is not equal in all of them. */
export function mixedStyle(layers: readonly Pick<DesignNode, "style">[]): DesignStyle {
  const [first, ...others] = layers.map(({ style }) => style);
  if (!first) return {};
  const properties = new Set(layers.flatMap(({ style }) => Object.keys(style)));
  const differing = [...properties].filter((property) => others.some((style) => style[property] !== first[property]));
  const mixed: Record<string, string> = { ...first, ...Object.fromEntries(differing.map((each) => [each, MIXED])) };
  // The background properties are compared as one value, because together they form the list of fills.
  const backgrounds: readonly string[] = BACKGROUND_PROPERTIES;
  if (!differing.some((property) => backgrounds.includes(property))) return mixed;
  for (const property of backgrounds) delete mixed[property];
  return { ...mixed, "background-color": MIXED };
}

/**
 * Removes the placeholder `MIXED` from the values of a patch. Properties without any other value are left out, so that
 * the patch does not change them.
 */
export function withoutMixed(patch: StylePatch): StylePatch {
  const entries = Object.entries(patch).flatMap(([property, value]): [string, string | null][] => {
    if (!value?.includes(MIXED)) return [[property, value ?? null]];
    const parts = splitCssList(value, ",").map((part) => cssWords(part).filter((word) => word !== MIXED));
    const kept = parts.flatMap((words) => (words.length > 0 ? words.join(" ") : []));
    return kept.length > 0 ? [[property, kept.join(", ")]] : [];
  });
  return Object.fromEntries(entries);
}
