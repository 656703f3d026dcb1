import { clamp } from "../values/clamp";
import { isRecord } from "../values/is-record";
import { MAX_D, MAX_PATHS } from "./limits";
import type { DesignVectorPath } from "./types";
import {
  arrayOrEmpty,
  isFiniteNumber,
  matchingText,
  omitUndefined,
  optionOrUndefined,
  type RawRecord,
  roundTo,
} from "./values";

export const DEFAULT_VIEW_BOX = "0 0 100 100";

const MAX_PAINT = 200;
const MAX_STROKE_WIDTH = 1000;

const PATH_DATA = /^m[mlhvcsqtaze\d.,+\- ]*$/i;
const DASH_PATTERN = /^[\d.,\s]{1,100}$/;
const PAINTS = [
  /^[a-z]{3,30}$/i,
  /^#[0-9a-f]{3,8}$/i,
  /^(?:rgba?|hsla?|oklch|oklab|lab|lch|color)\([\d\s.,%/+a-z-]*\)$/i,
  /^var\(\s*--[\w\u0080-\uffff-]+\s*(?:,[#\w\s.,%()-]*)?\)$/,
];

/** Normalises a vector layer's drawing; undefined if it has no valid path. */
export function normalizeVector(raw: RawRecord): { viewBox: string; paths: DesignVectorPath[] } | undefined {
  const paths = arrayOrEmpty(raw.paths)
    .slice(0, MAX_PATHS)
    .flatMap((path) => normalizePath(path) ?? []);
  return paths.length > 0 ? { viewBox: safeViewBox(raw.viewBox) ?? DEFAULT_VIEW_BOX, paths } : undefined;
}

/** Normalises a path. Invalid path data drops the whole path; any other invalid member is dropped alone. */
export function normalizePath(raw: unknown): DesignVectorPath | undefined {
  if (!isRecord(raw) || typeof raw.d !== "string") return undefined;
  const d = raw.d.trim().replace(/\s+/g, " ");
  if (d.length > MAX_D || !PATH_DATA.test(d)) return undefined;

  const { strokeWidth, strokeDasharray } = raw;
  const opacity = isFiniteNumber(raw.opacity) && raw.opacity >= 0 ? roundTo(raw.opacity, 3) : 1;
  return omitUndefined({
    d,
    fill: safePaint(raw.fill),
    stroke: safePaint(raw.stroke),
    strokeWidth: isFiniteNumber(strokeWidth) ? clamp(roundTo(strokeWidth, 2), 0, MAX_STROKE_WIDTH) : undefined,
    fillRule: optionOrUndefined(["nonzero", "evenodd"] as const, raw.fillRule),
    strokeLinecap: optionOrUndefined(["butt", "round", "square"] as const, raw.strokeLinecap),
    strokeLinejoin: optionOrUndefined(["miter", "round", "bevel"] as const, raw.strokeLinejoin),
    strokeDasharray:
      typeof strokeDasharray === "string" ? matchingText(DASH_PATTERN, strokeDasharray.trim()) : undefined,
    opacity: opacity < 1 ? opacity : undefined,
  });
}

/** Returns the trimmed paint if it is a colour or a variable. References to gradients and patterns are rejected. */
export function safePaint(raw: unknown): string | undefined {
  if (typeof raw !== "string") return undefined;
  const paint = raw.trim();
  return paint.length <= MAX_PAINT && PAINTS.some((pattern) => pattern.test(paint)) ? paint : undefined;
}

/** Returns "minX minY width height", if the value holds four such numbers. */
export function safeViewBox(raw: unknown): string | undefined {
  const text = Array.isArray(raw) ? raw.filter(isFiniteNumber).join(" ") : raw;
  if (typeof text !== "string") return undefined;
  const numbers = text
    .trim()
    .split(/[\s,]+/)
    .map((piece) => roundTo(Number(piece), 3));
  const isValid = numbers.length === 4 && numbers.every(Number.isFinite) && numbers.slice(2).every((side) => side >= 0);
  return isValid ? numbers.join(" ") : undefined;
}
