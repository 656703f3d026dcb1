/* The words that are selected in the in-place editor, shared with the typography section. */
import { sliceSpans } from "@shared/design/span-editing";
import { SPAN_PROPERTIES, spanStyle } from "@shared/design/spans";
import type { DesignSpan, DesignStyle } from "@shared/design/types";
import { isDeepEqual } from "@/lib/records/structural-sharing";
import { createStore, type Store } from "../store";
import type { StylePatch } from "../style-patch";

export interface TextRange {
  /** The layer's id. */
  readonly node: string;
  readonly apply: (words: StylePatch) => void;
  /** The properties that all selected runs share. */
  readonly look: DesignStyle;
}

const store = createStore<{ range: TextRange | null }>({ range: null });

export const textRangeStore: Store<TextRange | null> = { get: () => store.get().range, subscribe: store.subscribe };

export function setTextRange(range: TextRange | null): void {
  if (!isDeepEqual(range, store.get().range)) store.set({ range });
}

export function rangeLook(runs: readonly DesignSpan[], start: number, end: number): DesignStyle {
  const [first, ...others] = sliceSpans(runs, start, end);
  const shared = Object.entries(spanStyle(first?.style ?? {})).filter(([property, value]) =>
    others.every(({ style }) => style?.[property] === value),
  );
  return Object.fromEntries(shared);
}

/** Separates the properties that words can carry from those that only their layer can. */
export function splitWordStyle(patch: StylePatch): { words: StylePatch; layer: StylePatch } {
  const entries = Object.entries(patch);
  return {
    words: Object.fromEntries(entries.filter(([property]) => SPAN_PROPERTIES.includes(property))),
    layer: Object.fromEntries(entries.filter(([property]) => !SPAN_PROPERTIES.includes(property))),
  };
}
