import type { DesignNode, DesignStyle } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { filterStyle } from "../../model/components/instance-styles";
import { isResetBy } from "../../model/shorthands";

/**
 * The values that undo a declaration of these properties. All others use `unset`, which for `display` would mean
 * "inline".
 */
const INITIAL_VALUES = new Map([
  ...["width", "height", "min-width", "min-height"].map((property) => [property, "auto"] as const),
  ...["max-width", "max-height"].map((property) => [property, "none"] as const),
  ["display", "revert"],
]);

/** Whether two layers look the same. Their own visibility is ignored, and with `ignoresStyle` also their own style. */
export function hasSameLook(one: DesignNode, other: DesignNode, ignoresStyle = false): boolean {
  const [children, others] = [visibleChildren(one), visibleChildren(other)];
  return (
    hasSameShape(one, other) &&
    one.text === other.text &&
    one.src === other.src &&
    (ignoresStyle || isDeepEqual(one.style, other.style)) &&
    children.length === others.length &&
    children.every((child, index) => {
      const counterpart = others[index];
      return counterpart !== undefined && hasSameLook(child, counterpart);
    })
  );
}

/** Whether two layers differ only in their text, image, style and children. */
export function hasSameShape(one: DesignNode, other: DesignNode): boolean {
  return isDeepEqual(shapeOf(one), shapeOf(other));
}

function shapeOf({ type, tag, spans, alt, href, link, viewBox, paths }: DesignNode) {
  return { type, tag, spans, alt, href, link, viewBox, paths };
}

export function visibleChildren({ children = [] }: DesignNode): DesignNode[] {
  return children.filter(({ hidden }) => !hidden);
}

/** Returns the declarations that change one style into the other when they are added to it. */
export function styleDifference(from: DesignStyle, to: DesignStyle): DesignStyle {
  const removed = Object.keys(from).filter((property) => !(property in to) && property !== "box-sizing");
  const changed = Object.entries(to).filter(([property, value]) => from[property] !== value);
  return {
    ...Object.fromEntries(removed.map((property) => [property, INITIAL_VALUES.get(property) ?? "unset"])),
    ...Object.fromEntries(changed),
  };
}

/**
 * Like `styleDifference`, but repeats the longhands that a changed shorthand would reset: a call adds its declarations
 * at the end.
 */
export function addedDeclarations(from: DesignStyle, to: DesignStyle): DesignStyle {
  const difference = styleDifference(from, to);
  const isAdded = (property: string) =>
    property in difference || Object.keys(difference).some((changed) => isResetBy(changed, property));
  return {
    ...filterStyle(difference, (property) => !(property in to)),
    ...filterStyle(to, isAdded),
  };
}
