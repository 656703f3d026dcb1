/** Returns the value of a CSS property, or an empty string. */
export type StyleReader = (property: string) => string;

export const SIDES = ["top", "right", "bottom", "left"] as const;

export function isTransparent(color: string): boolean {
  return color === "transparent" || /^rgba\(.*,\s*0\)$|\/\s*0\)$/.test(color);
}

export function hasBorder(side: (typeof SIDES)[number], style: StyleReader): boolean {
  const line = style(`border-${side}-style`);
  return (
    Number.parseFloat(style(`border-${side}-width`)) > 0 &&
    line !== "" &&
    line !== "none" &&
    !isTransparent(style(`border-${side}-color`))
  );
}
