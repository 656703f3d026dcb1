import type { DesignStyle } from "@shared/design/types";

const SIDES = ["top", "right", "bottom", "left"];

/** What places a layer in its parent. It stays on a main that becomes a set. */
export const SET_PLACEMENT_STYLES: ReadonlySet<string> = new Set([
  ...["position", ...SIDES, "margin", ...SIDES.map((side) => `margin-${side}`)],
  ...["align-self", "order", "z-index"],
]);

/** The place and size of an instance, which it never takes from its main. */
export const INSTANCE_OWN_STYLES: ReadonlySet<string> = new Set([
  ...SET_PLACEMENT_STYLES,
  ...["width", "height", "min-width", "min-height", "max-width", "max-height"],
  ...["flex", "flex-grow", "flex-shrink", "flex-basis"],
]);

/** Direct edits of these inside an instance become overrides; the refresh takes back all others. */
export const TRACKED_OVERRIDE_STYLES: readonly string[] = [
  ...["color", "background", "background-color", "background-image", "box-shadow", "opacity", "filter"],
  ...["border", "border-color", "border-width", "border-style", "border-radius"],
  ...["font-family", "font-size", "font-weight", "font-style", "line-height", "letter-spacing"],
  ...["text-align", "text-decoration", "text-transform"],
  ...["padding", ...SIDES.map((side) => `padding-${side}`), "gap", "width", "height"],
];

export function filterStyle(style: DesignStyle, keeps: (property: string) => boolean): DesignStyle {
  return Object.fromEntries(Object.entries(style).filter(([property]) => keeps(property)));
}

/** What an instance takes from the style of its main. */
export function inheritedStyle(style: DesignStyle): DesignStyle {
  return filterStyle(style, (property) => !INSTANCE_OWN_STYLES.has(property));
}
