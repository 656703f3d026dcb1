import type { DesignStyle } from "@shared/design/types";

/**
 * Converts the name of a CSS property to its key in a React style: "backgroundColor", "WebkitMaskImage" or "--custom".
 */
export function reactStyleName(property: string): string {
  if (property.startsWith("--")) return property;
  return property.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());
}

export function reactStyle(style: DesignStyle): Record<string, string> {
  return Object.fromEntries(Object.entries(style).map(([property, value]) => [reactStyleName(property), value]));
}
