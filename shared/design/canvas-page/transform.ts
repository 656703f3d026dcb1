/* Computes the geometry of absolutely positioned layers from their CSS alone, without a browser. */
import type { DesignStyle } from "../types";

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Box extends Size {
  readonly x: number;
  readonly y: number;
}

/** An affine matrix in the order of SVG's `matrix()`. */
export type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

type Axis = "x" | "y";

const SIDES = {
  x: { start: "left", end: "right", size: "width" },
  y: { start: "top", end: "bottom", size: "height" },
} as const;

export const IDENTITY: Matrix = [1, 0, 0, 1, 0, 0];
const MIN_DETERMINANT = 1e-9;
const FULL_TURN = { deg: 360, rad: 2 * Math.PI, turn: 1, grad: 400 } as const;
const ORIGIN_WORDS: Readonly<Record<string, string>> = {
  left: "0%",
  top: "0%",
  center: "50%",
  right: "100%",
  bottom: "100%",
};

export function parsePixels(value: string | undefined): number | undefined {
  const digits = /^\s*(-?\d+(?:\.\d+)?)px\s*$/.exec(value ?? "")?.[1];
  return digits === undefined ? undefined : Number(digits);
}

/** The sum of an element's two border widths along an axis. */
function borderSum(style: DesignStyle, axis: Axis): number {
  const leadingPixels = (value = "") => {
    const digits = /^\s*(\d+(?:\.\d+)?)px/.exec(value)?.[1];
    return digits === undefined ? undefined : Number(digits);
  };
  const all = leadingPixels(style.border) ?? parsePixels(style["border-width"]) ?? 0;
  const borderWidth = (name: string) =>
    leadingPixels(style[`border-${name}`]) ?? parsePixels(style[`border-${name}-width`]) ?? all;
  return borderWidth(SIDES[axis].start) + borderWidth(SIDES[axis].end);
}

/**
 * The area inside a frame's borders, in which its absolute layers are placed; undefined if the frame's size is not in
 * pixels.
 */
export function innerBox(style: DesignStyle, size: Partial<Size> = {}): Size | undefined {
  const width = size.width ?? parsePixels(style.width);
  const height = size.height ?? parsePixels(style.height);
  if (width === undefined || height === undefined) return undefined;
  return { width: width - borderSum(style, "x"), height: height - borderSum(style, "y") };
}

/**
 * Returns the box of an absolute layer before its transform. An unknown width or height counts as 0; if the position is
 * unknown, the result is null.
 */
export function placedBox(style: DesignStyle, frame: Size | undefined): Box | null {
  const [x, y] = [sizeAlong(style, "x", frame?.width), sizeAlong(style, "y", frame?.height)];
  return x && y && { x: x.start, y: y.start, width: x.size, height: y.size };
}

function sizeAlong(style: DesignStyle, axis: Axis, room: number | undefined): { start: number; size: number } | null {
  const names = SIDES[axis];
  const [start, end] = [offsetInPixels(style[names.start], room), offsetInPixels(style[names.end], room)];
  const stretched = start !== undefined && end !== undefined && room !== undefined ? room - start - end : undefined;
  const size = offsetInPixels(style[names.size], room) ?? stretched;
  if (start !== undefined) return { start, size: size ?? 0 };
  if (end === undefined) return style[names.end] ? null : { start: 0, size: size ?? 0 };
  return room === undefined || size === undefined ? null : { start: room - end - size, size };
}

/** Converts a CSS offset such as "12px", "25%" or "calc(50% + 12px)" to pixels. */
function offsetInPixels(value: string | undefined, room: number | undefined): number | undefined {
  const inPixels = parsePixels(value);
  if (inPixels !== undefined || !value || room === undefined) return inPixels;
  const [, percent, sign = "+", distance = "0"] =
    /^\s*(?:calc\(\s*)?(-?(?:\d+|\d*\.\d+))%(?:\s*([+-])\s*(\d+|\d*\.\d+)px)?\s*(?:\)\s*)?$/.exec(value) ?? [];
  return percent === undefined ? undefined : (Number(percent) / 100) * room + Number(sign + distance);
}

/**
 * Returns a layer's transform around its origin, in the coordinates of its frame; null if the transform cannot be
 * parsed.
 */
export function transformMatrix(style: DesignStyle, box: Box): Matrix | null {
  const given = (value = "") => (value.trim() === "none" ? "" : value.trim());
  const translate = given(style.translate);
  const transform = (translate && `translate(${translate})`) + given(style.transform);
  if (transform === "") return IDENTITY;
  let product = IDENTITY;
  let rest = transform;
  for (const [call, name = "", list = ""] of transform.matchAll(/([\w-]+)\(([^()]*)\)/g)) {
    const step = functionMatrix(name.toLowerCase(), list.trim().split(/\s*,\s*|\s+/), box);
    if (!step) return null;
    product = multiply(product, step);
    rest = rest.replace(call, "");
  }
  const origin = parseOrigin(style["transform-origin"], box);
  if (rest.trim() !== "" || !origin) return null;
  const [x, y] = [box.x + origin.x, box.y + origin.y];
  return multiply(multiply([1, 0, 0, 1, x, y], product), [1, 0, 0, 1, -x, -y]);
}

/**
 * Returns the inverse of a layer's transform; null if the transform cannot be parsed or flattens the layer to a line.
 */
export function inverseTransform(style: DesignStyle, box: Box): Matrix | null {
  const matrix = transformMatrix(style, box);
  if (!matrix) return null;
  const [a, b, c, d, e, f] = matrix;
  const determinant = a * d - b * c;
  if (Math.abs(determinant) < MIN_DETERMINANT) return null;
  const inverse = [d, -b, -c, a, c * f - d * e, b * e - a * f].map((value) => value / determinant);
  const [ia = 1, ib = 0, ic = 0, id = 1, ie = 0, ig = 0] = inverse;
  return [ia, ib, ic, id, ie, ig];
}

export function multiply(one: Matrix, other: Matrix): Matrix {
  const [a1, b1, c1, d1, e1, f1] = one;
  const [a2, b2, c2, d2, e2, f2] = other;
  return [
    a1 * a2 + c1 * b2,
    b1 * a2 + d1 * b2,
    a1 * c2 + c1 * d2,
    b1 * c2 + d1 * d2,
    a1 * e2 + c1 * f2 + e1,
    b1 * e2 + d1 * f2 + f1,
  ];
}

function functionMatrix(name: string, words: readonly string[], { width, height }: Size): Matrix | null {
  const [first = "", second] = words;
  const numbers = words.map((word) => (word === "" ? Number.NaN : Number(word)));
  const matrix = (...values: readonly (number | undefined)[]): Matrix | null => {
    const [a, b, c, d, e, f] = values.map((value) => value ?? Number.NaN);
    return values.every(Number.isFinite) ? [a ?? 1, b ?? 0, c ?? 0, d ?? 1, e ?? 0, f ?? 0] : null;
  };
  switch (name) {
    case "rotate":
    case "rotatez": {
      const angle = angleOf(first) ?? Number.NaN;
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      return matrix(cos, sin, -sin, cos, 0, 0);
    }
    case "translate":
      return matrix(1, 0, 0, 1, lengthOf(first, width), second === undefined ? 0 : lengthOf(second, height));
    case "translatex":
      return matrix(1, 0, 0, 1, lengthOf(first, width), 0);
    case "translatey":
      return matrix(1, 0, 0, 1, 0, lengthOf(first, height));
    case "scale":
      return matrix(numbers[0], 0, 0, numbers[1] ?? numbers[0], 0, 0);
    case "scalex":
      return matrix(numbers[0], 0, 0, 1, 0, 0);
    case "scaley":
      return matrix(1, 0, 0, numbers[0], 0, 0);
    case "skew":
      return matrix(1, parseTangent(second ?? "0"), parseTangent(first), 1, 0, 0);
    case "skewx":
      return matrix(1, 0, parseTangent(first), 1, 0, 0);
    case "skewy":
      return matrix(1, parseTangent(first), 0, 1, 0, 0);
    case "matrix":
      return numbers.length === 6 ? matrix(...numbers) : null;
    default:
      return null;
  }
}

function parseOrigin(value = "50% 50%", { width, height }: Size): { x: number; y: number } | null {
  const [first = "50%", second = "50%"] = value.trim().split(/\s+/);
  const isSwapped = /^(?:top|bottom)$/.test(first) || /^(?:left|right)$/.test(second);
  const [horizontal, vertical] = isSwapped ? [second, first] : [first, second];
  const x = lengthOf(ORIGIN_WORDS[horizontal] ?? horizontal, width);
  const y = lengthOf(ORIGIN_WORDS[vertical] ?? vertical, height);
  return x === undefined || y === undefined ? null : { x, y };
}

function lengthOf(text: string, whole: number): number | undefined {
  const [, number, unit] = /^(-?\d*\.?\d+)(px|%)?$/.exec(text) ?? [];
  const amount = Number(number);
  if (unit === "%") return (amount / 100) * whole;
  return unit === "px" || amount === 0 ? amount : undefined;
}

/** Parses a CSS angle and returns it in radians. */
function angleOf(text: string): number | undefined {
  const [, number, unit = "deg"] = /^(-?\d*\.?\d+)(deg|rad|turn|grad)?$/.exec(text) ?? [];
  const turn = Object.entries(FULL_TURN).find(([name]) => name === unit)?.[1];
  return number === undefined || turn === undefined ? undefined : (Number(number) / turn) * 2 * Math.PI;
}

function parseTangent(text: string): number | undefined {
  const angle = angleOf(text);
  return angle === undefined ? undefined : Math.tan(angle);
}
