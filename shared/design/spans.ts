/* The joined spans of a text layer must equal its `text`. Normalisation drops spans that differ from it. */

import { isRecord } from "../values/is-record";
import { MAX_SPANS, MAX_TEXT } from "./limits";
import { normalizeStyle, safeHref } from "./style";
import type { DesignNode, DesignSpan, DesignStyle } from "./types";
import { arrayOrEmpty, omitUndefined, type RawRecord, undefinedIfEmpty } from "./values";

/** The properties that a span may set. None of them affects layout. */
export const SPAN_PROPERTIES: readonly string[] = [
  "font-weight",
  "font-style",
  "font-size",
  "font-family",
  "color",
  "text-decoration",
  "background-color",
  "letter-spacing",
  "text-transform",
];

/** Normalises a text layer's spans. If `text` is empty, it is taken from the spans. */
export function normalizeSpans(raw: unknown, text: string): { text: string; spans: DesignSpan[] } | undefined {
  const spans = mergeSpans(arrayOrEmpty(raw).slice(0, MAX_SPANS).flatMap(readSpan));
  const spelled = spansText(spans);
  if (spans.every(isPlainSpan) || spelled.length > MAX_TEXT) return undefined;
  return text === "" || text === spelled ? { text: spelled, spans } : undefined;
}

/** Keeps only the properties that a span may set. */
export function spanStyle(style: DesignStyle): DesignStyle {
  return Object.fromEntries(Object.entries(style).filter(([name]) => SPAN_PROPERTIES.includes(name)));
}

/** Drops empty spans, styles and links, and joins neighbours with the same formatting. */
export function mergeSpans(spans: readonly DesignSpan[]): DesignSpan[] {
  const merged: DesignSpan[] = [];
  for (const { text, style, href } of spans) {
    if (!text) continue;
    const span = omitUndefined({ text, style: undefinedIfEmpty({ ...style }), href: href || undefined });
    const last = merged.at(-1);
    if (last && looksSame(last, span)) merged[merged.length - 1] = { ...last, text: last.text + text };
    else merged.push(span);
  }
  return merged;
}

/** Returns a text layer's spans, or its whole text as one plain run. */
export function textRuns(node: Pick<DesignNode, "text" | "spans">): readonly DesignSpan[] {
  return node.spans?.length ? node.spans : [{ text: node.text ?? "" }];
}

export function spansText(spans: readonly DesignSpan[]): string {
  return spans.map((span) => span.text).join("");
}

export function isPlainSpan({ style = {}, href }: DesignSpan): boolean {
  return !href && Object.keys(style).length === 0;
}

function readSpan(raw: unknown): DesignSpan[] {
  if (typeof raw === "string") return [{ text: raw }];
  if (!isRecord(raw) || typeof raw.text !== "string") return [];
  const style = normalizeStyle({ ...expandShorthand(raw), ...(isRecord(raw.style) && raw.style) });
  return [{ text: raw.text, style: spanStyle(style), href: safeHref(raw.href) }];
}

/** Converts the short form that agents may write instead of CSS. */
function expandShorthand({ bold, italic, underline, color, size }: RawRecord): RawRecord {
  return {
    ...(bold === true && { "font-weight": "700" }),
    ...(italic === true && { "font-style": "italic" }),
    ...(underline === true && { "text-decoration": "underline" }),
    ...(typeof color === "string" && { color }),
    ...(size !== undefined && { "font-size": size }),
  };
}

function looksSame(first: DesignSpan, second: DesignSpan): boolean {
  const declarations = Object.entries(first.style ?? {});
  return (
    first.href === second.href &&
    declarations.length === Object.keys(second.style ?? {}).length &&
    declarations.every(([name, value]) => second.style?.[name] === value)
  );
}
