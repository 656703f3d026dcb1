/* The text range that is selected in the in-place editor. The typography section of the panel uses it too. */
import { SPAN_PROPERTIES } from "@shared/design/spans";
import type { DesignStyle } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { createStore, type Store } from "../store";
import type { StylePatch } from "../style-patch";

export interface TextRange {
  /** The id of the text layer. */
  readonly node: string;
  /** Whether the layer has other text besides the selected part. */
  readonly isPartial: boolean;
  readonly apply: (words: StylePatch) => void;
  /** Saves the text and ends editing. */
  readonly finish: () => void;
  /** The properties that are equal in all selected runs. */
  readonly look: DesignStyle;
}

const store = createStore<{ range: TextRange | null }>({ range: null });

export const textRangeStore: Store<TextRange | null> = { get: () => store.get().range, subscribe: store.subscribe };

export function setTextRange(range: TextRange | null): void {
  if (!isDeepEqual(range, store.get().range)) store.set({ range });
}

/**
 * Splits a patch into properties that can apply to a part of a text, and those that can only apply to the whole layer.
 */
export function splitWordStyle(patch: StylePatch): { words: StylePatch; layer: StylePatch } {
  const entries = Object.entries(patch);
  return {
    words: Object.fromEntries(entries.filter(([property]) => SPAN_PROPERTIES.includes(property))),
    layer: Object.fromEntries(entries.filter(([property]) => !SPAN_PROPERTIES.includes(property))),
  };
}
