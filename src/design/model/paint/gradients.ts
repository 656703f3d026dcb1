import { roundTo } from "@shared/design/values";
import { cssWords, splitCssList } from "../css-values";
import { looksLikeColor } from "./colors";

export type GradientType = "linear" | "radial" | "angular";

export interface GradientStop {
  readonly color: string;
  /** The position of the colour stop, in percent. */
  readonly at: number;
}

export interface Gradient {
  readonly kind: "gradient";
  readonly type: GradientType;
  /** The angle in degrees. It has no effect on a radial gradient. */
  readonly angle: number;
  /** The colour stops in the order of the CSS text, which need not be sorted by position. */
  readonly stops: readonly GradientStop[];
  /** The shape and position of a radial gradient, or the position of an angular gradient. */
  readonly extra?: string;
  readonly repeating?: boolean;
}

interface WrittenStop {
  readonly color: string;
  readonly at?: number;
}

export const DEFAULT_ANGLES: Readonly<Record<GradientType, number>> = { linear: 180, radial: 0, angular: 0 };

const GRADIENT = /^(repeating-)?(linear|radial|conic)-gradient\((.*)\)$/is;
const QUANTITY = /^([+-]?(?:\d+\.?\d*|\.\d+))([a-z]*|%)$/i;
const DEGREES_PER_UNIT = new Map(Object.entries({ deg: 1, turn: 360, rad: 180 / Math.PI, grad: 0.9 }));
/** The angles of directions such as "to top left", by their sides in alphabetical order. */
const DIRECTIONS = new Map([
  ["top", 0],
  ["right top", 45],
  ["right", 90],
  ["bottom right", 135],
  ["bottom", 180],
  ["bottom left", 225],
  ["left", 270],
  ["left top", 315],
]);
const BLANK_STOPS = [
  { color: "#ffffff", at: 0 },
  { color: "#000000", at: 100 },
];

/** Parses a CSS gradient; null if the gradient editor does not support it. */
export function parseGradient(css: string): Gradient | null {
  const [, repeating, name = "", inside] = GRADIENT.exec(css.trim()) ?? [];
  const [first, ...rest] = splitCssList(inside, ",");
  if (first === undefined) return null;
  const type = gradientTypeOf(name.toLowerCase());
  const startsWithStop = looksLikeColor(first);
  const geometry = startsWithStop ? {} : parseGeometry(type, first);
  const stops = parseStops(startsWithStop ? [first, ...rest] : rest);
  if (!geometry || !stops) return null;
  return {
    kind: "gradient",
    type,
    angle: DEFAULT_ANGLES[type],
    ...geometry,
    stops,
    ...(repeating && { repeating: true }),
  };
}

function gradientTypeOf(functionName: string): GradientType {
  return functionName === "linear" || functionName === "radial" ? functionName : "angular";
}

function parseGeometry(type: GradientType, text: string): { angle?: number; extra?: string } | null {
  if (type === "radial") return { extra: text };
  if (type === "linear") {
    const angle = parseCssAngle(text);
    return angle === null ? null : { angle };
  }
  const match = /^(?:from\s+(\S+)\s*)?(at\s.*)?$/is.exec(text);
  const angle = match && parseCssAngle(match[1] ?? "0");
  return angle === null ? null : { angle, ...(match?.[2] && { extra: match[2] }) };
}

function parseStops(pieces: readonly string[]): GradientStop[] | null {
  const stops: WrittenStop[] = [];
  for (const piece of pieces) {
    if (QUANTITY.test(piece)) continue; // A colour hint: a position without a colour.
    const [color = "", ...positions] = cssWords(piece);
    if (!looksLikeColor(color)) return null;
    if (positions.length === 0) stops.push({ color });
    for (const at of positions.slice(0, 2).map(stopPercent)) {
      if (at === null) return null;
      stops.push({ color, at });
    }
  }
  const [first, second] = stops;
  if (!first) return null;
  return fillStopPositions(second ? stops : [first, { color: first.color }]);
}

/** Distributes stops without a position evenly between their neighbours, as CSS does. */
function fillStopPositions(stops: readonly WrittenStop[]): GradientStop[] {
  const last = stops.length - 1;
  const known = stops.map(({ at }, index) => at ?? { [last]: 100, 0: 0 }[index]);
  return stops.map(({ color }, index) => {
    const before = known.findLastIndex((at, other) => other <= index && at !== undefined);
    const after = known.findIndex((at, other) => other >= index && at !== undefined);
    const [from = 0, to = 100] = [known[before], known[after]];
    return { color, at: roundTo(from + ((to - from) * (index - before)) / (after - before || 1)) };
  });
}

/** Parses an angle or a direction such as "to top left", and returns it in degrees. */
export function parseCssAngle(text: string): number | null {
  const [first = "", ...sides] = cssWords(text.toLowerCase());
  if (first === "to") return DIRECTIONS.get(sides.sort().join(" ")) ?? null;
  const degrees = sides.length === 0 ? degreesOf(first) : null;
  return degrees === null ? null : roundTo(degrees);
}

function stopPercent(token: string): number | null {
  const [, amount, unit] = QUANTITY.exec(token) ?? [];
  if (unit === "%") return Number(amount);
  const degrees = degreesOf(token.toLowerCase());
  return degrees === null ? null : degrees / 3.6;
}

function degreesOf(token: string): number | null {
  const [, amount, unit = ""] = QUANTITY.exec(token) ?? [];
  if (unit === "") return Number(amount) === 0 ? 0 : null;
  const factor = DEGREES_PER_UNIT.get(unit);
  return factor === undefined ? null : Number(amount) * factor;
}

export function gradientToCss({ type, angle, stops, extra, repeating }: Gradient): string {
  const degrees = roundTo(angle);
  const geometry = {
    linear: `${degrees}deg`,
    radial: extra,
    angular: [degrees !== 0 && `from ${degrees}deg`, extra].filter(Boolean).join(" "),
  }[type];
  const shown = stops.length > 0 ? stops : BLANK_STOPS;
  const isEven = evenlySpacedStops(shown);
  const pieces = [geometry, ...shown.map(({ color, at }) => (isEven ? color : `${color} ${roundTo(at)}%`))];
  const name = `${repeating ? "repeating-" : ""}${type === "angular" ? "conic" : type}-gradient`;
  return `${name}(${pieces.filter(Boolean).join(", ")})`;
}

function evenlySpacedStops(stops: readonly GradientStop[]): boolean {
  return stops.length > 1 && stops.every(({ at }, index) => Math.abs(at - (100 * index) / (stops.length - 1)) <= 0.01);
}

export function sortStops(stops: readonly GradientStop[]): GradientStop[] {
  return stops.toSorted((one, other) => one.at - other.at);
}

/** Returns the colour of the last stop at or before a position, without interpolation. */
export function gradientColorAt(stops: readonly GradientStop[], position: number): string {
  const sorted = sortStops(stops);
  return (sorted.findLast(({ at }) => at <= position) ?? sorted[0])?.color ?? "#ffffff";
}
