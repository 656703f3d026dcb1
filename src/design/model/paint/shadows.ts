/*
 * Parses and writes `box-shadow`, which contains both real shadows and rings. Rings represent the strokes outside a
 * layer's border.
 */
import { cssWords, pxNumber, pxText, splitCssList } from "../css-values";
import { filterFunctionOf, withFilterFunction } from "./blur";
import { looksLikeColor } from "./colors";

export interface ShadowRing {
  /** The width of the ring, in pixels. */
  readonly spread: number;
  readonly color: string;
}

/** A shadow, with its lengths and colour as written in the CSS. */
export interface Shadow {
  readonly x: string;
  readonly y: string;
  readonly blur: string;
  readonly spread: string;
  readonly color: string;
  readonly isInset?: boolean;
}

const RING = /^(?:0(?:px)?\s+){3}(\d*\.?\d+)px\s+(.+)$/s;

export function parseShadowRings(boxShadow: string | undefined): { rings: ShadowRing[]; shadows: string[] } {
  const entries = splitShadows(boxShadow);
  return {
    rings: entries.flatMap((entry) => parseRing(entry) ?? []),
    shadows: entries.filter((entry) => !parseRing(entry)),
  };
}

export function realShadows(boxShadow: string | undefined): string {
  return parseShadowRings(boxShadow).shadows.join(", ");
}

export function ringCss({ spread, color }: ShadowRing): string {
  return `0 0 0 ${pxText(spread)} ${color}`;
}

/** Joins the existing rings of a `box-shadow` with new shadows; null if there are neither. */
export function withRings(boxShadow: string | undefined, shadows?: string): string | null {
  return [...parseShadowRings(boxShadow).rings.map(ringCss), shadows].filter(Boolean).join(", ") || null;
}

/** Returns the first shadow that the controls can display. */
export function firstShadowOf(boxShadow: string | undefined): Shadow | undefined {
  return splitShadows(boxShadow).map(parseShadow).find(Boolean);
}

/** Replaces, adds or removes the shadow that `firstShadowOf` returns. All other entries keep their original text. */
export function withFirstShadow(boxShadow: string | undefined, shadow: Shadow | null): string | null {
  const entries = splitShadows(boxShadow);
  const index = entries.findIndex(parseShadow);
  const css = shadow ? shadowCss(shadow) : "";
  return (index < 0 ? [...entries, css] : entries.with(index, css)).filter(Boolean).join(", ") || null;
}

/**
 * Returns the first drop-shadow() in a filter, which follows the outline of a drawing or text. Its CSS contains half
 * the blur of a `box-shadow` that looks the same.
 */
export function dropShadowOf(filter: string | undefined): Shadow | undefined {
  const shadow = parseShadow(filterFunctionOf(filter, "drop-shadow") ?? "");
  const blur = pxNumber(shadow?.blur);
  const doubled = blur === null ? shadow?.blur.replace(/^calc\((.*) \/ 2\)$/, "$1") : pxText(2 * blur);
  return shadow && { ...shadow, blur: doubled ?? "0px" };
}

/** Sets or removes the first drop-shadow() in a filter. It has no spread. */
export function withDropShadow(filter: string | undefined, shadow: Shadow | null): string | null {
  const blur = pxNumber(shadow?.blur);
  const halved = blur === null ? `calc(${shadow?.blur} / 2)` : pxText(blur / 2);
  return withFilterFunction(filter, "drop-shadow", shadow && `${shadow.x} ${shadow.y} ${halved} ${shadow.color}`);
}

function shadowCss({ isInset, x, y, blur, spread, color }: Shadow): string {
  return `${isInset ? "inset " : ""}${x} ${y} ${blur} ${spread} ${color}`;
}

function splitShadows(boxShadow: string | undefined): string[] {
  return splitCssList(boxShadow, ",").filter((entry) => entry !== "none");
}

function parseRing(entry: string): ShadowRing | undefined {
  const [, spread, color] = RING.exec(entry) ?? [];
  return color && Number(spread) > 0 && !cssWords(entry).includes("inset")
    ? { spread: Number(spread), color }
    : undefined;
}

function parseShadow(entry: string): Shadow | undefined {
  if (parseRing(entry)) return undefined;
  const allWords = cssWords(entry);
  const words = allWords.filter((word) => word !== "inset");
  // A variable can be either a length or a colour. It counts as the colour only at the end of a shadow without another
  // colour.
  const literalIndex = words.findIndex((word) => looksLikeColor(word) && !word.startsWith("var("));
  const colorIndex = literalIndex < 0 && words.at(-1)?.startsWith("var(") ? words.length - 1 : literalIndex;
  const lengths = words.filter((_, index) => index !== colorIndex).map((word) => (word === "0" ? "0px" : word));
  const [x, y, blur = "0px", spread = "0px"] = lengths;
  if (!x || !y || lengths.length > 4) return undefined;
  return { x, y, blur, spread, color: words[colorIndex] ?? "currentcolor", isInset: words.length < allWords.length };
}
