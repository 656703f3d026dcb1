import { missingClosers, normalizeStyle } from "@shared/design/style";
import type { DesignStyle } from "@shared/design/types";
import { isShallowEqual } from "@/lib/records/structural-sharing";

/** CSS properties to set. Null or a blank value removes the property. */
export type StylePatch = Readonly<Record<string, string | null>>;

export function setStyleEntries(style: DesignStyle, patch: StylePatch): DesignStyle {
  const next = { ...style };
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
