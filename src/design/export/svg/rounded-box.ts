/* Boxes with rounded corners, following the rules of CSS. */
import { leadingNumber } from "../../model/css-values";
import type { Box, Point } from "../../model/geometry";
import type { Look } from "../measure/computed-look";
import { type SvgAttributes, svgElement, svgNumber } from "./svg-text";

/** The radii of the corners, clockwise from the top left. A corner without both radii is square. */
type Radii = readonly [Point, Point, Point, Point];

/** The widths of the four sides: top, right, bottom, left. */
export type Sides = readonly [number, number, number, number];

export interface RoundedBox extends Box {
  readonly radii: Radii;
}

const TOLERANCE = 0.01;

function sideValues(read: (side: string) => number): Sides {
  return [read("top"), read("right"), read("bottom"), read("left")];
}

export function borderWidths(look: Look): Sides {
  return sideValues((side) => {
    const style = look[`border-${side}-style`] ?? "none";
    return style === "none" || style === "hidden" ? 0 : (leadingNumber(look[`border-${side}-width`]) ?? 0);
  });
}

export function paddingWidths(look: Look): Sides {
  return sideValues((side) => leadingNumber(look[`padding-${side}`]) ?? 0);
}

export function borderBoxOf({ x, y, width, height, look }: Box & { readonly look: Look }): RoundedBox {
  const cornerRadius = (name: string): Point => {
    const [across = "0", down = across] = (look[`border-${name}-radius`] ?? "0").split(" ");
    const radiusInPixels = (text: string, whole: number) =>
      Math.max(0, (leadingNumber(text) ?? 0) * (text.endsWith("%") ? whole / 100 : 1));
    return { x: radiusInPixels(across, width), y: radiusInPixels(down, height) };
  };
  const radii = [
    cornerRadius("top-left"),
    cornerRadius("top-right"),
    cornerRadius("bottom-right"),
    cornerRadius("bottom-left"),
  ] as const;
  const [topLeft, topRight, bottomRight, bottomLeft] = radii;
  // If radii overlap, CSS scales all of them down by the same factor.
  const scale = Math.min(
    1,
    width / (topLeft.x + topRight.x || width),
    width / (bottomLeft.x + bottomRight.x || width),
    height / (topLeft.y + bottomLeft.y || height),
    height / (topRight.y + bottomRight.y || height),
  );
  const scaleRadius = (point: Point) => ({ x: point.x * scale, y: point.y * scale });
  return {
    ...{ x, y, width, height },
    radii: [scaleRadius(topLeft), scaleRadius(topRight), scaleRadius(bottomRight), scaleRadius(bottomLeft)],
  };
}

/** Moves the sides inwards, or outwards for negative widths. Square corners stay square. */
export function insetBoxRadii(box: RoundedBox, [top, right, bottom, left]: Sides): RoundedBox {
  const [topLeft, topRight, bottomRight, bottomLeft] = box.radii;
  const reduceRadius = ({ x, y }: Point, across: number, down: number): Point => ({
    x: x === 0 ? 0 : Math.max(0, x - across),
    y: y === 0 ? 0 : Math.max(0, y - down),
  });
  return {
    x: box.x + left,
    y: box.y + top,
    width: Math.max(0, box.width - left - right),
    height: Math.max(0, box.height - top - bottom),
    radii: [
      reduceRadius(topLeft, left, top),
      reduceRadius(topRight, right, top),
      reduceRadius(bottomRight, right, bottom),
      reduceRadius(bottomLeft, left, bottom),
    ],
  };
}

export function evenSides(width: number): Sides {
  return [width, width, width, width];
}

export function paddingBoxOf(border: RoundedBox, look: Look): RoundedBox {
  return insetBoxRadii(border, borderWidths(look));
}

export function isRounded({ radii }: RoundedBox): boolean {
  return radii.some(isCurved);
}

function isCurved({ x, y }: Point): boolean {
  return x > 0 && y > 0;
}

export function roundedRectPath({ x, y, width, height, radii }: RoundedBox): string {
  const square = { x: 0, y: 0 };
  const [topLeft, topRight, bottomRight, bottomLeft] = radii.map((radius) => (isCurved(radius) ? radius : square));
  if (!topLeft || !topRight || !bottomRight || !bottomLeft) return "";
  const formatPoint = (px: number, py: number) => `${svgNumber(px)} ${svgNumber(py)}`;
  const formatArc = (radius: Point, px: number, py: number) =>
    isCurved(radius) ? `A${formatPoint(radius.x, radius.y)} 0 0 1 ${formatPoint(px, py)}` : "";
  const [right, bottom] = [x + width, y + height];
  return [
    `M${formatPoint(x + topLeft.x, y)}`,
    `H${svgNumber(right - topRight.x)}`,
    formatArc(topRight, right, y + topRight.y),
    `V${svgNumber(bottom - bottomRight.y)}`,
    formatArc(bottomRight, right - bottomRight.x, bottom),
    `H${svgNumber(x + bottomLeft.x)}`,
    formatArc(bottomLeft, x, bottom - bottomLeft.y),
    `V${svgNumber(y + topLeft.y)}`,
    formatArc(topLeft, x + topLeft.x, y),
    "Z",
  ].join("");
}

export function boxAttributes({ x, y, width, height }: Box): SvgAttributes {
  return { x: svgNumber(x), y: svgNumber(y), width: svgNumber(width), height: svgNumber(height) };
}

/** Writes a `rect` element if all corners are equal, otherwise a `path`. */
export function roundedRectSvg(box: RoundedBox, attributes: SvgAttributes = {}): string {
  const [first, ...others] = box.radii;
  const isLikeFirst = ({ x, y }: Point) => Math.abs(x - first.x) <= TOLERANCE && Math.abs(y - first.y) <= TOLERANCE;
  if (isRounded(box) && !others.every(isLikeFirst))
    return svgElement("path", { d: roundedRectPath(box), ...attributes });
  const isRound = isCurved(first);
  return svgElement("rect", {
    ...boxAttributes(box),
    rx: isRound ? svgNumber(first.x) : undefined,
    ry: isRound && Math.abs(first.x - first.y) > TOLERANCE ? svgNumber(first.y) : undefined,
    ...attributes,
  });
}
