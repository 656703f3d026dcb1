import type { DesignStyle } from "@shared/design/types";

const SIDES = ["top", "right", "bottom", "left"];

/**
 * The properties that position a layer in its parent. When a main component becomes a component set, they stay on the
 * set.
 */
export const SET_PLACEMENT_STYLES: ReadonlySet<string> = new Set([
  ...["position", "inset", ...SIDES, "translate", "margin", ...SIDES.map((side) => `margin-${side}`)],
  ...["align-self", "justify-self", "grid-column", "grid-row", "order", "z-index"],
]);

/** The properties for the position and size of an instance, which are never taken from its main component. */
export const INSTANCE_OWN_STYLES: ReadonlySet<string> = new Set([
  ...SET_PLACEMENT_STYLES,
  ...["width", "height", "min-width", "min-height", "max-width", "max-height"],
  ...["flex", "flex-grow", "flex-shrink", "flex-basis"],
]);

/**
 * The properties that can be edited inside an instance and are then stored as overrides. `refreshInstances` reverts
 * edits of all other properties.
 */
export const TRACKED_OVERRIDE_STYLES: readonly string[] = [
  ...["color", "background", "background-color", "background-image", "box-shadow", "opacity", "filter"],
  // These belong to an instance's own background image: without them, it would be tiled instead of filling the layer.
  ...["background-size", "background-position", "background-repeat"],
  // An image that replaces the main component's usually needs a crop of its own.
  ...["object-fit", "object-position"],
  ...["border", "border-color", "border-width", "border-style", "border-radius"],
  ...SIDES.map((side) => `border-${side}`),
  ...["font-family", "font-size", "font-weight", "font-style", "line-height", "letter-spacing"],
  ...["text-align", "text-decoration", "text-transform", "white-space"],
  ...["padding", ...SIDES.map((side) => `padding-${side}`), "gap", "width", "height"],
];

export function filterStyle(style: DesignStyle, keeps: (property: string) => boolean): DesignStyle {
  return Object.fromEntries(Object.entries(style).filter(([property]) => keeps(property)));
}

/** Returns the part of an instance's style that does not come from its main component. */
export function ownStyle(style: DesignStyle): DesignStyle {
  return filterStyle(style, (property) => INSTANCE_OWN_STYLES.has(property));
}

/** Returns the part of a main component's style that its instances inherit. */
export function inheritedStyle(style: DesignStyle): DesignStyle {
  return filterStyle(style, (property) => !INSTANCE_OWN_STYLES.has(property));
}
