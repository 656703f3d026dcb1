/* Converts CSS gradients to SVG gradients. */
import { cssWords, leadingNumber, splitCssList } from "../../model/css-values";
import { type Box, centerOf, type Point } from "../../model/geometry";
import { parseCssAngle } from "../../model/paint/gradients";
import type { SvgDefinitions } from "./svg-definitions";
import { parseChannels, type SvgAttributes, svgElement, svgNumber, svgPaintAttribute, svgShare } from "./svg-text";

/** A colour stop. `at` is its position along the gradient, in pixels. */
interface Stop {
  readonly color: string;
  readonly at: number;
}

/**
 * The attributes that paint a gradient. "nothing" stands for an invisible gradient, and undefined for one that SVG
 * cannot express.
 */
type GradientPaint = SvgAttributes | "nothing" | undefined;

const GRADIENT = /^(repeating-)?(linear|radial)-gradient\((.*)\)$/is;
const POSITION = /^-?(?:\d+\.?\d*|\.\d+)(?:px|%)?$/i;
const UNREADABLE = /^(?:-?\.?\d|calc\()/i;
const COLOR_FUNCTION = /^(?:#|(?:rgba?|hsla?|hwb|lab|lch|oklab|oklch|color|color-mix|var)\()/i;
const SHAPE_WORD = /^(?:at|circle|ellipse|(?:closest|farthest)-(?:side|corner))$/i;
const MIN_SPAN = 0.01;

export function gradientPaint(css: string, box: Box, definitions: SvgDefinitions): GradientPaint {
  const [, repeating, kind = "", inside] = GRADIENT.exec(css.trim()) ?? [];
  const pieces = splitCssList(inside, ",");
  if (pieces.length === 0) return undefined;
  const spread = { spreadMethod: repeating ? "repeat" : undefined };
  return kind.toLowerCase() === "linear"
    ? linearPaint(pieces, box, spread, definitions)
    : radialPaint(pieces, box, spread, definitions);
}

function linearPaint(
  pieces: readonly string[],
  box: Box,
  spread: SvgAttributes,
  definitions: SvgDefinitions,
): GradientPaint {
  const angle = gradientAngle(pieces[0] ?? "", box);
  if (angle === undefined && /^to\s/i.test(pieces[0] ?? "")) return undefined;
  const radians = ((angle ?? 180) * Math.PI) / 180;
  const [sin, cos] = [Math.sin(radians), Math.cos(radians)];
  const length = Math.abs(box.width * sin) + Math.abs(box.height * cos);
  const stops = gradientStops(angle === undefined ? pieces : pieces.slice(1), length);
  const [first, last] = [stops?.[0], stops?.at(-1)];
  if (!stops || !first || !last) return undefined;
  const plain = singleColorPaint(stops);
  if (plain) return plain;
  const span = Math.max(MIN_SPAN, last.at - first.at);
  const center = centerOf(box);
  const pointAt = (at: number) => ({
    x: svgNumber(center.x + sin * (at - length / 2)),
    y: svgNumber(center.y - cos * (at - length / 2)),
  });
  const [start, end] = [pointAt(first.at), pointAt(first.at + span)];
  const line = { gradientUnits: "userSpaceOnUse", x1: start.x, y1: start.y, x2: end.x, y2: end.y, ...spread };
  const content = stopsSvg(stops, (at) => (at - first.at) / span);
  return { fill: definitions.reference("fill", (id) => svgElement("linearGradient", { id, ...line }, content)) };
}

function radialPaint(
  pieces: readonly string[],
  box: Box,
  spread: SvgAttributes,
  definitions: SvgDefinitions,
): GradientPaint {
  const [firstWord = ""] = cssWords(pieces[0]);
  const startsWithColor =
    COLOR_FUNCTION.test(firstWord) || (/^[a-z]+$/i.test(firstWord) && !SHAPE_WORD.test(firstWord));
  const { center, radii } = radialShape(startsWithColor ? "" : (pieces[0] ?? ""), box);
  if (!(radii.x > 0 && radii.y > 0)) return undefined;
  const stops = gradientStops(startsWithColor ? pieces : pieces.slice(1), radii.x);
  const last = stops?.at(-1);
  if (!stops || !last) return undefined;
  const plain = singleColorPaint(stops);
  if (plain) return plain;
  const radius = Math.max(MIN_SPAN, last.at);
  const ratio = radii.y / radii.x;
  const isEllipse = Math.abs(ratio - 1) > 0.000001;
  const squeeze = `matrix(1 0 0 ${svgShare(ratio)} 0 ${svgNumber(center.y - center.y * svgShare(ratio))})`;
  const circle = {
    gradientUnits: "userSpaceOnUse",
    cx: svgNumber(center.x),
    cy: svgNumber(center.y),
    r: svgNumber(radius),
    gradientTransform: isEllipse ? squeeze : undefined,
    ...spread,
  };
  const content = stopsSvg(stops, (at) => Math.min(1, Math.max(0, at / radius)));
  return { fill: definitions.reference("fill", (id) => svgElement("radialGradient", { id, ...circle }, content)) };
}

function singleColorPaint(stops: readonly Stop[]): SvgAttributes | "nothing" | undefined {
  const [first] = stops;
  if (!first || stops.some(({ color }) => color !== first.color)) return undefined;
  return svgPaintAttribute("fill", first.color) ?? "nothing";
}

function stopsSvg(stops: readonly Stop[], offsetAt: (at: number) => number): string {
  const paints = stops.map(({ color }) => parseChannels(color) ?? { color: "#000000", opacity: 0 });
  return stops
    .flatMap(({ at }, index) => {
      const paint = paints[index];
      if (!paint) return [];
      // CSS keeps the hue while a colour fades to transparent; SVG also blends the hue of the transparent stop.
      const hues =
        paint.opacity > 0 ? [paint] : [paints[index - 1], paints[index + 1]].filter((hue) => hue !== undefined);
      return hues.map(({ color }) =>
        svgElement("stop", {
          offset: svgShare(offsetAt(at)),
          "stop-color": color,
          "stop-opacity": paint.opacity < 1 ? paint.opacity : undefined,
        }),
      );
    })
    .join("");
}

/**
 * Returns the angle in degrees. For a corner such as "to top left", it depends on the proportions of the box: CSS draws
 * the middle colour through the two neighbouring corners.
 */
function gradientAngle(direction: string, { width, height }: Box): number | undefined {
  const [to, ...sides] = cssWords(direction.toLowerCase());
  if (to !== "to" || sides.length !== 2) return parseCssAngle(direction) ?? undefined;
  const corner = (Math.atan2(height, width) * 180) / Math.PI;
  const isRight = sides.includes("right");
  if (sides.includes("top")) return isRight ? corner : 360 - corner;
  return isRight ? 180 - corner : 180 + corner;
}

/** Parses the colour stops; undefined if one is invalid. */
function gradientStops(pieces: readonly string[], length: number): Stop[] | undefined {
  const written: { readonly color: string; readonly at?: number }[] = [];
  for (const piece of pieces) {
    const words = cssWords(piece);
    const colorEnd = words.findLastIndex((word) => !POSITION.test(word)) + 1;
    const positions = words
      .slice(colorEnd, colorEnd + 2)
      .map((word) => Number.parseFloat(word) * (word.endsWith("%") ? length / 100 : 1));
    if (colorEnd === 0 && positions.length === 1) continue; // A colour hint: a position without a colour.
    const color = words.slice(0, colorEnd).join(" ");
    if (!color || words.slice(0, colorEnd).some((word) => UNREADABLE.test(word))) return undefined;
    if (positions.length === 0) written.push({ color });
    for (const at of positions) written.push({ color, at });
  }
  const [only] = written;
  if (!only) return undefined;
  return placeStops(written.length > 1 ? written : [only, { color: only.color }], length);
}

function placeStops(written: readonly { readonly color: string; readonly at?: number }[], length: number): Stop[] {
  const last = written.length - 1;
  let highest = Number.NEGATIVE_INFINITY;
  const known = written.map(({ at }, index) => {
    const place = at ?? (index === 0 ? 0 : index === last ? length : undefined);
    if (place !== undefined) highest = Math.max(highest, place);
    return place === undefined ? undefined : highest;
  });
  return written.map(({ color }, index) => {
    const before = known.findLastIndex((at, other) => other <= index && at !== undefined);
    const after = known.findIndex((at, other) => other >= index && at !== undefined);
    const [from = 0, to = from] = [known[before], known[after]];
    return { color, at: from + ((to - from) * (index - before)) / (after - before || 1) };
  });
}

function radialShape(text: string, box: Box): { readonly center: Point; readonly radii: Point } {
  const words = cssWords(text.toLowerCase());
  const at = words.indexOf("at");
  const size = at < 0 ? words : words.slice(0, at);
  const center = radialCenter(at < 0 ? [] : words.slice(at + 1), box);
  const lengths = size.filter((word) => POSITION.test(word));
  const isCircle = size.includes("circle") || (lengths.length === 1 && !size.includes("ellipse"));
  const [across, down = across] = lengths;
  if (across !== undefined && down !== undefined) {
    const x = lengthOf(across, box.width);
    return { center, radii: { x, y: isCircle ? x : lengthOf(down, box.height) } };
  }
  const extent = size.find((word) => word.includes("-")) ?? "farthest-corner";
  const pick = extent.startsWith("closest") ? Math.min : Math.max;
  const distances = {
    x: [center.x - box.x, box.x + box.width - center.x].map(Math.abs),
    y: [center.y - box.y, box.y + box.height - center.y].map(Math.abs),
  };
  const isCorner = extent.endsWith("corner");
  if (isCircle) {
    const corners = distances.x.flatMap((x) => distances.y.map((y) => Math.hypot(x, y)));
    const radius = pick(...(isCorner ? corners : [...distances.x, ...distances.y]));
    return { center, radii: { x: radius, y: radius } };
  }
  const stretch = isCorner ? Math.SQRT2 : 1;
  return { center, radii: { x: pick(...distances.x) * stretch, y: pick(...distances.y) * stretch } };
}

const VERTICAL = ["top", "bottom"];
const KEYWORD_SHARES: Readonly<Record<string, string>> = {
  left: "0%",
  top: "0%",
  center: "50%",
  right: "100%",
  bottom: "100%",
};

function radialCenter([first = "center", second = "center"]: readonly string[], box: Box): Point {
  const isSwapped = VERTICAL.includes(first) || second === "left" || second === "right";
  const [across, down] = isSwapped ? [second, first] : [first, second];
  return {
    x: box.x + lengthOf(KEYWORD_SHARES[across] ?? across, box.width),
    y: box.y + lengthOf(KEYWORD_SHARES[down] ?? down, box.height),
  };
}

function lengthOf(text: string, whole: number): number {
  return (leadingNumber(text) ?? 0) * (text.endsWith("%") ? whole / 100 : 1);
}
