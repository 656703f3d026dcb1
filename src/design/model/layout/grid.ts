import type { DesignStyle } from "@shared/design/types";
import { clamp } from "@shared/values/clamp";
import { cssWords, pxNumber } from "../css-values";
import type { StylePatch } from "../style-patch";
import { gapValues } from "./flex";

const MAX_TRACKS = 48;
const EQUAL_REPEAT = /^repeat\(\s*(\d+)\s*,\s*(?:minmax\(\s*0(?:px)?\s*,\s*1fr\s*\)|1fr)\s*\)$/i;

export const GRID_STYLE_RESET: StylePatch = {
  display: null,
  "grid-template-columns": null,
  "grid-template-rows": null,
  gap: null,
  "column-gap": null,
  "row-gap": null,
  "justify-items": null,
  "align-items": null,
};

const SELF_ALIGNMENTS = {
  left: { "justify-self": "start" },
  center: { "justify-self": "center" },
  right: { "justify-self": "end" },
  top: { "align-self": "start" },
  middle: { "align-self": "center" },
  bottom: { "align-self": "end" },
} as const;

export type AlignChoice = keyof typeof SELF_ALIGNMENTS;

export function gridStyleFrom(style: DesignStyle): StylePatch {
  return {
    display: "grid",
    "grid-template-columns": equalTracks(2),
    gap: style.gap ?? "12px",
    "flex-direction": null,
    "flex-wrap": null,
    "justify-content": null,
    "align-items": null,
  };
}

function equalTracks(count: number): string {
  return `repeat(${count}, minmax(0, 1fr))`;
}

/** Returns the number of tracks if the template repeats one equal track, otherwise null. */
export function equalTrackCount(template: string): number | null {
  const count = EQUAL_REPEAT.exec(template.trim())?.[1];
  return count === undefined ? null : Number(count);
}

/** Formats a track template for its input field. For equal tracks, this is their number. */
export function gridColumnsText(template = ""): string {
  return String(equalTrackCount(template) ?? template);
}

export function gridColumnsCss(text: string): string | null {
  if (/^\d+$/.test(text.trim())) return equalTracks(clamp(Number(text), 1, MAX_TRACKS));
  const tracks = cssWords(text).map((word) => (/^\d*\.?\d+$/.test(word) ? `${word}px` : word));
  return tracks.join(" ") || null;
}

/** Returns the number of tracks; 0 if they cannot be counted, as with `auto-fill`. */
export function gridTrackCount(template = ""): number {
  if (template.trim() === "none") return 0;
  let count = 0;
  for (const word of cssWords(template)) {
    const [, times, list] = /^repeat\(\s*(\d+)\s*,(.*)\)$/is.exec(word) ?? [];
    if (times) count += Number(times) * Math.max(1, cssWords(list).length);
    else if (/^repeat\(/i.test(word)) return 0;
    else if (!word.startsWith("[")) count += 1;
  }
  return count;
}

export function gridSpanOf(value = ""): number {
  const [, span, from, to] = /(?:span\s+(\d+)|^(-?\d+)\s*\/\s*(-?\d+))/.exec(value.trim()) ?? [];
  return Math.max(1, Number(span ?? Number(to) - Number(from)) || 1);
}

/**
 * Returns the CSS value with which a layer spans this number of cells. It keeps the start line of `current`, so that
 * the layer stays in its cell.
 */
export function gridSpanCss(span: number, current = ""): string | null {
  const tracks = Math.round(span);
  const start = /^-?\d+(?=\s*(?:\/|$))/.exec(current.trim())?.[0];
  return [start, tracks > 1 && `span ${Math.min(tracks, MAX_TRACKS)}`].filter(Boolean).join(" / ") || null;
}

/** Returns the gaps in pixels. A gap in any other unit counts as 0. */
export function gridGaps(style: DesignStyle): { column: number; row: number } {
  const { column, row } = gapValues(style);
  return { column: pxNumber(column) ?? 0, row: pxNumber(row) ?? 0 };
}

export function gridSelfAlign(choice: AlignChoice): StylePatch {
  return SELF_ALIGNMENTS[choice];
}
