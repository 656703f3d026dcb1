/* `box-shadow` holds both real shadows and rings, which are how the strokes outside the border are stored. */
import { cssWords, pxText, splitCssList } from "../css-values";
import { looksLikeColor } from "./colors";

export interface ShadowRing {
  /** In pixels. */
  readonly spread: number;
  readonly color: string;
}

/** CSS values, as they are written. */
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
  const entries = entriesOf(boxShadow);
  return { rings: entries.flatMap((entry) => ringOf(entry) ?? []), shadows: entries.filter((entry) => !ringOf(entry)) };
}

export function realShadows(boxShadow: string | undefined): string {
  return parseShadowRings(boxShadow).shadows.join(", ");
}

export function ringCss({ spread, color }: ShadowRing): string {
  return `0 0 0 ${pxText(spread)} ${color}`;
}

/** The value's rings followed by the given shadows; null if that leaves nothing. */
export function withRings(boxShadow: string | undefined, shadows?: string): string | null {
  return [...parseShadowRings(boxShadow).rings.map(ringCss), shadows].filter(Boolean).join(", ") || null;
}

/** The first shadow that the controls can show. */
export function firstShadowOf(boxShadow: string | undefined): Shadow | undefined {
  return entriesOf(boxShadow).map(shadowOf).find(Boolean);
}

/** Replaces, adds or removes the shadow of `firstShadowOf`. All other entries stay as they are written. */
export function withFirstShadow(boxShadow: string | undefined, shadow: Shadow | null): string | null {
  const entries = entriesOf(boxShadow);
  const index = entries.findIndex(shadowOf);
  const css = shadow ? shadowCss(shadow) : "";
  return (index < 0 ? [...entries, css] : entries.with(index, css)).filter(Boolean).join(", ") || null;
}

function shadowCss({ isInset, x, y, blur, spread, color }: Shadow): string {
  return `${isInset ? "inset " : ""}${x} ${y} ${blur} ${spread} ${color}`;
}

function entriesOf(boxShadow: string | undefined): string[] {
  return splitCssList(boxShadow, ",").filter((entry) => entry !== "none");
}

function ringOf(entry: string): ShadowRing | undefined {
  const [, spread, color] = RING.exec(entry) ?? [];
  return color && Number(spread) > 0 && !cssWords(entry).includes("inset")
    ? { spread: Number(spread), color }
    : undefined;
}

function shadowOf(entry: string): Shadow | undefined {
  if (ringOf(entry)) return undefined;
  const allWords = cssWords(entry);
  const words = allWords.filter((word) => word !== "inset");
  // A variable may be a length too; it is taken for the colour only at the end of a shadow that has no other.
  const literalIndex = words.findIndex((word) => looksLikeColor(word) && !word.startsWith("var("));
  const colorIndex = literalIndex < 0 && words.at(-1)?.startsWith("var(") ? words.length - 1 : literalIndex;
  const lengths = words.filter((_, index) => index !== colorIndex).map((word) => (word === "0" ? "0px" : word));
  const [x, y, blur = "0px", spread = "0px"] = lengths;
  if (!x || !y || lengths.length > 4) return undefined;
  return { x, y, blur, spread, color: words[colorIndex] ?? "currentcolor", isInset: words.length < allWords.length };
}
