/* Edits the spans of a text layer. Offsets count UTF-16 code units, and a range excludes its end. */
import { isPlainSpan, mergeSpans, spanStyle, spansText, textRuns } from "./spans";
import type { DesignNode, DesignSpan, DesignStyle } from "./types";

export interface SpanPatch {
  /** The CSS properties to set. Null or "" removes a property. */
  readonly style?: Readonly<Record<string, string | null>>;
  /** The link to set; null removes it. The caller must pass a safe URL. */
  readonly href?: string | null;
}

/** The formatting that all characters of a range have in common. */
export interface SpanLook {
  readonly bold: boolean;
  readonly italic: boolean;
  readonly color: string | null;
  readonly href: string | null;
}

const TOGGLES = {
  bold: { property: "font-weight", on: "700", off: "400", isOn: isBold },
  italic: { property: "font-style", on: "italic", off: "normal", isOn: isItalic },
} as const;

export function sliceSpans(spans: readonly DesignSpan[], from: number, to: number): DesignSpan[] {
  let offset = 0;
  return spans.flatMap((span) => {
    const text = span.text.slice(Math.max(0, from - offset), Math.max(0, to - offset));
    offset += span.text.length;
    return text ? [{ ...span, text }] : [];
  });
}

export function applySpanStyle(
  spans: readonly DesignSpan[],
  start: number,
  end: number,
  patch: SpanPatch,
): DesignSpan[] {
  const from = Math.min(start, end);
  const to = Math.max(start, end);
  const changed = sliceSpans(spans, from, to).map((span) => patchSpan(span, patch));
  return mergeSpans([...sliceSpans(spans, 0, from), ...changed, ...sliceSpans(spans, to, Infinity)]);
}

/**
 * Returns the common formatting of a range. `base` is the layer's own style, which is considered for bold and italic
 * only.
 */
export function spanLook(spans: readonly DesignSpan[], start: number, end: number, base: DesignStyle = {}): SpanLook {
  const runs = sliceSpans(spans, Math.min(start, end), Math.max(start, end));
  const styles = runs.map((run) => ({ ...base, ...run.style }));
  return {
    bold: runs.length > 0 && styles.every(isBold),
    italic: runs.length > 0 && styles.every(isItalic),
    color: commonValue(runs.map((run) => run.style?.color)),
    href: commonValue(runs.map((run) => run.href)),
  };
}

/** Returns the properties that are equal in all runs of a range. */
export function rangeLook(runs: readonly DesignSpan[], start: number, end: number): DesignStyle {
  const [first, ...others] = sliceSpans(runs, start, end);
  const shared = Object.entries(spanStyle(first?.style ?? {})).filter(([property, value]) =>
    others.every(({ style }) => style?.[property] === value),
  );
  return Object.fromEntries(shared);
}

/**
 * Toggles bold or italic over a range. If the layer's own style already provides the result, the spans do not set it.
 */
export function toggleSpanStyle(
  spans: readonly DesignSpan[],
  start: number,
  end: number,
  base: DesignStyle,
  kind: keyof typeof TOGGLES,
): DesignSpan[] {
  const { property, on, off, isOn } = TOGGLES[kind];
  const turnsOn = !spanLook(spans, start, end, base)[kind];
  const value = turnsOn ? on : off;
  return applySpanStyle(spans, start, end, { style: { [property]: turnsOn === isOn(base) ? null : value } });
}

/** Returns the spans for a changed text. Inserted characters take the formatting of the character before them. */
export function spansForText(spans: readonly DesignSpan[], text: string): DesignSpan[] {
  const old = spansText(spans);
  const shorter = Math.min(old.length, text.length);
  let head = 0;
  while (head < shorter && old[head] === text[head]) head++;
  let tail = 0;
  while (head + tail < shorter && old.at(-1 - tail) === text.at(-1 - tail)) tail++;

  const [before] = sliceSpans(spans, head - 1, Math.max(1, head));
  const typed = { ...before, text: text.slice(head, text.length - tail) };
  return mergeSpans([...sliceSpans(spans, 0, head), typed, ...sliceSpans(spans, old.length - tail, old.length)]);
}

export function withRuns(node: DesignNode, runs: readonly DesignSpan[]): DesignNode {
  const { spans: _replaced, ...rest } = node;
  const spans = mergeSpans(runs);
  return { ...rest, text: spansText(spans), ...(!spans.every(isPlainSpan) && { spans }) };
}

export function withText(node: DesignNode, text: string): DesignNode {
  return node.spans?.length ? withRuns(node, spansForText(node.spans, text)) : { ...node, text };
}

/**
 * Moves the styles that all text runs share to the layer. The panel edits the layer's styles, which a run's own styles
 * would override. Underlines, strikethrough and highlights stay on the runs, because a run cannot turn off those of its
 * layer.
 */
export function withSharedLook(layer: DesignNode): DesignNode {
  const runs = textRuns(layer);
  const { "text-decoration": _line, "background-color": _mark, ...shared } = rangeLook(runs, 0, Infinity);
  const cleared = Object.fromEntries(Object.keys(shared).map((property) => [property, null]));
  const style = { ...layer.style, ...shared };
  return withRuns({ ...layer, style }, applySpanStyle(runs, 0, Infinity, { style: cleared }));
}

function patchSpan(span: DesignSpan, patch: SpanPatch): DesignSpan {
  const style = { ...span.style };
  for (const [name, value] of Object.entries(patch.style ?? {})) {
    if (value) style[name] = value;
    else delete style[name];
  }
  return { text: span.text, style, href: patch.href === undefined ? span.href : (patch.href ?? undefined) };
}

function isBold({ "font-weight": weight }: DesignStyle): boolean {
  return weight === "bold" || weight === "bolder" || Number(weight) >= 600;
}

function isItalic(style: DesignStyle): boolean {
  return style["font-style"] === "italic";
}

function commonValue([first, ...others]: readonly (string | undefined)[]): string | null {
  return first !== undefined && others.every((value) => value === first) ? first : null;
}
