import { escapeAttribute } from "../../values/escape-html";
import type { DesignNode, DesignStyle } from "../types";
import { roundTo } from "../values";
import { DEFAULT_VIEW_BOX } from "../vector";
import {
  type Box,
  IDENTITY,
  innerBox,
  inverseTransform,
  type Matrix,
  multiply,
  parsePixels,
  placedBox,
  type Size,
  transformMatrix,
} from "./transform";

interface Mask {
  /** The mask's box, in the coordinates of its frame. */
  readonly box: Box;
  readonly image: string | { readonly shape: string; readonly matrix: Matrix; readonly strokeRoom: number };
}

/**
 * The length of the rules, in characters, after which no more layers are clipped. Each clipped layer repeats the shape
 * of its mask, so the page of a 2 MB board could otherwise have gigabytes.
 */
const MAX_LENGTH = 8 * 1024 * 1024;

interface Rules {
  readonly texts: string[];
  length: number;
}

/** The default in SVG: a sharp corner extends at most this many stroke widths. */
const MITER_LIMIT = 4;

/**
 * Returns the CSS rules for a board's masks. A mask layer is invisible and clips the absolute layers that follow it in
 * its frame, up to the next mask. Each clipped layer gets the mask's shape as a CSS mask, to which the inverse of the
 * layer's own transform is applied.
 */
export function maskRules(tree: DesignNode, board?: Size): string {
  const rules: Rules = { texts: [], length: 0 };
  addMaskRules(tree, innerBox(tree.style, board), rules);
  return rules.texts.join("\n");
}

function addMaskRules({ children = [] }: DesignNode, frame: Size | undefined, rules: Rules): void {
  let mask: Mask | undefined;
  for (const layer of children) {
    const isPlaced = layer.style.position === "absolute";
    if (isPlaced && layer.mask && !layer.hidden) {
      rules.texts.push(`${layerSelector(layer.id)} { opacity: 0 !important; }`);
      mask = readMask(layer, frame);
    } else if (isPlaced && mask && rules.length < MAX_LENGTH) {
      const declarations = Object.entries(clipStyle(layer.style, mask, frame)).flatMap(([name, value]) => {
        return [`${name}: ${value};`, `-webkit-${name}: ${value};`];
      });
      const text = `${layerSelector(layer.id)} { ${declarations.join(" ")} }`;
      rules.texts.push(text);
      rules.length += text.length;
    }
    addMaskRules(layer, innerBox(layer.style), rules);
  }
}

function layerSelector(id: string): string {
  return `[data-node="${id.replace(/["\\]/g, "\\$&")}"]`;
}

/** Returns undefined if the mask has no size in pixels: such a mask clips nothing. */
function readMask(layer: DesignNode, frame: Size | undefined): Mask | undefined {
  const [width, height] = [parsePixels(layer.style.width), parsePixels(layer.style.height)];
  if (width === undefined || height === undefined) return undefined;
  const box = { ...(placedBox(layer.style, frame) ?? { x: 0, y: 0 }), width, height };
  if (layer.type === "image") return { box, image: layer.src ?? "" };
  const strokes = (layer.paths ?? []).map(({ stroke, strokeWidth = 1 }) => (isPainted(stroke) ? strokeWidth : 0));
  const matrix = transformMatrix(layer.style, box) ?? IDENTITY;
  return { box, image: { shape: shapeMarkup(layer, box), matrix, strokeRoom: MITER_LIMIT * Math.max(0, ...strokes) } };
}

function clipStyle(style: DesignStyle, mask: Mask, frame: Size | undefined): DesignStyle {
  const placed = placedBox(style, frame);
  const layer = placed ?? { x: parsePixels(style.left) ?? 0, y: parsePixels(style.top) ?? 0, width: 0, height: 0 };
  if (typeof mask.image === "string") {
    return maskStyle(cssUrl(mask.image), {
      ...mask.box,
      x: mask.box.x - layer.x,
      y: mask.box.y - layer.y,
    });
  }
  const { shape, matrix, strokeRoom } = mask.image;
  const inverse = (placed && inverseTransform(style, placed)) ?? IDENTITY;
  const toLayer = multiply(multiply([1, 0, 0, 1, -layer.x, -layer.y], inverse), matrix);
  // The image must cover the whole mask, even where the layer's content overflows the layer's box.
  const bounds = transformedBounds(mask.box, strokeRoom, toLayer);
  const placement = multiply([1, 0, 0, 1, -bounds.x, -bounds.y], toLayer).map((value) => roundTo(value, 3));
  const size = `width="${bounds.width}" height="${bounds.height}"`;
  const drawing = `<g transform="matrix(${placement.join(" ")})">${shape}</g>`;
  const document = `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${drawing}</svg>`;
  return maskStyle(`url("data:image/svg+xml,${encodeURIComponent(document)}")`, bounds);
}

function maskStyle(image: string, { x, y, width, height }: Box): DesignStyle {
  return {
    "mask-image": image,
    "mask-size": `${roundTo(width, 3)}px ${roundTo(height, 3)}px`,
    "mask-position": `${roundTo(x, 3)}px ${roundTo(y, 3)}px`,
    "mask-repeat": "no-repeat",
    "mask-origin": "border-box",
    "mask-clip": "no-clip",
  };
}

/**
 * Returns the bounds of a transformed box. They are whole pixels, because the browser would scale an image of another
 * size.
 */
function transformedBounds(box: Box, room: number, [a, b, c, d, e, f]: Matrix): Box {
  const xs = [box.x - room, box.x + box.width + room];
  const ys = [box.y - room, box.y + box.height + room];
  const corners = xs.flatMap((x) => ys.map((y) => ({ x: a * x + c * y + e, y: b * x + d * y + f })));
  const across = wholeRange(corners.map(({ x }) => x));
  const down = wholeRange(corners.map(({ y }) => y));
  return { x: across.start, y: down.start, width: across.length, height: down.length };
}

function wholeRange(values: readonly number[]): { start: number; length: number } {
  const rounded = values.map((value) => roundTo(value, 3)); // Rounding errors may have turned 20 into 19.999999.
  const start = Math.floor(Math.min(...rounded));
  return { start, length: Math.ceil(Math.max(...rounded)) - start };
}

function shapeMarkup({ type, style, viewBox, paths = [] }: DesignNode, { x, y, width, height }: Box): string {
  const place = `x="${x}" y="${y}" width="${width}" height="${height}"`;
  if (type !== "vector")
    return `<rect ${place} ${cornerRadii(style["border-radius"], { width, height })} fill="#000"/>`;
  const drawn = paths.map((path) => {
    const stroke = isPainted(path.stroke)
      ? ` stroke="#000" stroke-width="${path.strokeWidth ?? 1}" vector-effect="non-scaling-stroke"`
      : "";
    const rule = path.fillRule ? ` fill-rule="${path.fillRule}"` : "";
    return `<path d="${escapeAttribute(path.d)}" fill="${isPainted(path.fill) ? "#000" : "none"}"${rule}${stroke}/>`;
  });
  const view = `viewBox="${viewBox ?? DEFAULT_VIEW_BOX}" preserveAspectRatio="none" overflow="visible"`;
  return `<svg ${place} ${view}>${drawn.join("")}</svg>`;
}

function cornerRadii(radius = "0px", { width, height }: Size): string {
  const percent = /^\s*(\d*\.?\d+)%/.exec(radius)?.[1];
  const corner = Math.min(parsePixels(radius) ?? 0, width / 2, height / 2);
  const [x, y] = percent
    ? [width, height].map((side) => (Math.min(50, Number(percent)) / 100) * side)
    : [corner, corner];
  return `rx="${x}" ry="${y}"`;
}

function isPainted(paint: string | undefined): boolean {
  return paint !== undefined && paint !== "none";
}

/**
 * Returns a `url()` value. The address may come from another program, so it must not be able to end the string, the
 * rule or the style element.
 */
function cssUrl(address: string): string {
  return `url("${address.replace(/["\\<>\n\r\f]/g, (character) => encodeURIComponent(character))}")`;
}
