/* Finds and replaces `var()` references to tokens, in CSS values and in layers. */
import { spanStyle } from "@shared/design/spans";
import type { DesignNode, DesignOverride, DesignStyle } from "@shared/design/types";
import { omitUndefined } from "@shared/design/values";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { mapChildren, withFields } from "../layer-tree";
import type { TokenLookup, TokenValues } from "./token-modes";

/** Matches a reference, and captures its name and its fallback. The fallback may contain two levels of parentheses. */
const REFERENCE = /var\(\s*(--[\w\u0080-\uffff-]+)\s*(?:,((?:[^()]|\((?:[^()]|\([^()]*\))*\))*))?\)/g;
const MAX_PASSES = 9;
/**
 * The maximum length of a resolved value. Tokens that contain several references could otherwise grow it exponentially.
 */
const MAX_RESOLVED_LENGTH = 10_000;

export function referenceTo(token: string): string {
  return `var(${token})`;
}

/** Returns the token's name if the value is a single reference without a fallback. */
export function varNameOf(value: string | null | undefined): string | undefined {
  return /^var\(\s*(--[\w\u0080-\uffff-]+)\s*\)$/.exec(value?.trim() ?? "")?.[1];
}

/** Replaces each reference with the value of its token, or else with its fallback. */
export function resolveTokens(value: string, tokens: TokenLookup): string {
  let resolved = value;
  for (let pass = 0; pass < MAX_PASSES && resolved.length < MAX_RESOLVED_LENGTH; pass++) {
    const next = resolved.replace(REFERENCE, (whole, name, fallback) => tokens.get(name) ?? fallback?.trim() ?? whole);
    if (next === resolved) break;
    resolved = next;
  }
  return resolved;
}

/** Replaces the references to the given tokens, and keeps all others. */
export function inlineVarRefs(value: string, tokens: TokenValues): string {
  return value.replace(
    REFERENCE,
    (whole: string, name: string, fallback?: string) =>
      tokens.get(name) ?? (fallback ? whole.replace(fallback, () => inlineVarRefs(fallback, tokens)) : whole),
  );
}

/** Applies a function to every value of the style that contains a reference. */
export function mapVarValues(style: DesignStyle, map: (value: string) => string): DesignStyle {
  return mapRecord(style, (value) => (value.includes("var(") ? map(value) : value));
}

/**
 * Applies a function to every style in a tree: those of layers, spans, vector paints and overrides. Unchanged objects
 * are kept.
 */
export function mapStyles(node: DesignNode, map: (style: DesignStyle) => DesignStyle): DesignNode {
  return mapOwnStyles(
    mapChildren(node, (child) => mapStyles(child, map)),
    map,
  );
}

/** Like `mapStyles`, but without the layer's children. */
export function mapOwnStyles(node: DesignNode, map: (style: DesignStyle) => DesignStyle): DesignNode {
  const mapPaint = (paint: string | undefined) => paint && map({ paint }).paint;
  // If the text style has a new line height, leave it out: only a whole layer can have a line height, not single words.
  const mapWords = (style: DesignStyle) => keepIfEqual(style, spanStyle(map(style)));
  const mapOverride = (override: DesignOverride) =>
    patchIfChanged(override, {
      style: override.style && map(override.style),
      detached: override.detached && mapStyles(override.detached, map),
    });
  return withFields(node, {
    style: map(node.style),
    spans: mapList(node.spans, (span) => patchIfChanged(span, { style: span.style && mapWords(span.style) })),
    paths: mapList(node.paths, (path) =>
      patchIfChanged(path, { fill: mapPaint(path.fill), stroke: mapPaint(path.stroke) }),
    ),
    overrides: node.overrides && mapRecord(node.overrides, mapOverride),
  });
}

function patchIfChanged<Value extends object>(value: Value, fields: Partial<Value>): Value {
  return keepIfEqual(value, omitUndefined({ ...value, ...fields }));
}

function mapList<Item>(list: readonly Item[] | undefined, map: (item: Item) => Item): readonly Item[] | undefined {
  return keepIfEqual(list, list?.map(map));
}

/** Applies a function to every value of a record. An unchanged record is kept. */
export function mapRecord<Value>(record: Readonly<Record<string, Value>>, map: (value: Value) => Value) {
  return keepIfEqual(record, Object.fromEntries(Object.entries(record).map(([key, value]) => [key, map(value)])));
}

function keepIfEqual<Value>(known: Value, next: Value): Value {
  return isShallowEqual(known, next) ? known : next;
}
