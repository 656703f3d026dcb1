import type { DesignStyle } from "@shared/design/types";

/** CSS properties to set. Null or a blank value removes the property. */
export type StylePatch = Readonly<Record<string, string | null>>;

export function setStyleEntries(style: DesignStyle, patch: StylePatch): DesignStyle {
  const next = { ...style };
  for (const [property, value] of Object.entries(patch)) {
    if (value?.trim()) next[property] = value.trim();
    else delete next[property];
  }
  return next;
}
