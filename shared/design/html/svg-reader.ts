import { clamp } from "../../values/clamp";
import type { DesignNodeInput, DesignStyle, DesignVectorPath } from "../types";
import { roundTo } from "../values";
import { normalizePath, safePaint, safeViewBox } from "../vector";
import { inlineStyle, layerFields } from "./layer-attributes";
import { leadingNumber, shapeData } from "./svg-shapes";
import { type Attributes, type StartTag, type Token, tokenize } from "./tokenizer";

/** The paint properties that a shape inherits from its ancestors. */
const INHERITED = [
  "fill",
  "stroke",
  "stroke-width",
  "fill-rule",
  "stroke-linecap",
  "stroke-linejoin",
  "stroke-dasharray",
  "color",
  "fill-opacity",
  "stroke-opacity",
];

const GROUPS = new Set(["g", "a"]);
/** Elements such as definitions, whose content is not rendered in place. */
const DEFINITIONS = new Set(
  "defs clippath mask pattern lineargradient radialgradient symbol style script title desc".split(" "),
);
const BLACK = "#000000";
/** CSS units in pixels. Icons often measure "1em", the default font size; drawings for print measure "40mm". */
const UNIT_PX = new Map(Object.entries({ em: 16, rem: 16, in: 96, cm: 96 / 2.54, mm: 96 / 25.4, pt: 96 / 72, pc: 16 }));

/** Converts an `svg` element to a vector layer, which must still be normalised. Transforms are ignored. */
export function svgToVector(markup: string): DesignNodeInput | undefined {
  const [svg, ...content] = tokenize(markup.trim());
  return svg?.kind === "start" && svg.name === "svg" ? readVector(svg, content) : undefined;
}

/** Like `svgToVector`, but takes an element that is already tokenised. */
export function readVector({ attributes }: StartTag, content: readonly Token[]): DesignNodeInput | undefined {
  const width = pixelLength(attributes, "width");
  const height = pixelLength(attributes, "height");
  const viewBox = safeViewBox(attributes.get("viewbox")) ?? (width > 0 && height > 0 && `0 0 ${width} ${height}`);
  if (!viewBox) return undefined;

  const fields = layerFields(attributes);
  const [, , viewWidth = 0, viewHeight = 0] = viewBox.split(" ").map(Number);
  // Many logos set only their height. The width must be in proportion, because a vector layer stretches to its box.
  const scale = width / viewWidth || height / viewHeight || 1;
  const style = Object.fromEntries(Object.entries(fields.style).filter(([name]) => !INHERITED.includes(name)));
  style.width ??= `${width || roundTo(viewWidth * scale, 3)}px`;
  style.height ??= `${height || roundTo(viewHeight * scale, 3)}px`;
  const strokeScale = Math.min(pxOf(style.width) / viewWidth, pxOf(style.height) / viewHeight) || 1;
  const paths = readPaths(content, ownPaint(attributes), strokeScale);
  if (paths.length === 0) return undefined;
  const opacity = attributes.get("opacity");
  if (opacity) style.opacity ??= opacity;
  const isMask = attributes.get("data-mask") === "true";
  return { type: "vector", name: "Vector", ...fields, style, viewBox, paths, ...(isMask && { mask: true }) };
}

/** Returns the length of a side in pixels; 0 if it is not set, or is a percentage although there is a `viewBox`. */
function pixelLength(attributes: Attributes, side: "width" | "height"): number {
  const length = attributes.get(side) ?? "";
  if (length.includes("%") && attributes.has("viewbox")) return 0;
  const [unit = "px"] = /(?<![a-z])[a-z]+(?=\s*$)/i.exec(length) ?? [];
  return roundTo((leadingNumber(length) ?? 0) * (UNIT_PX.get(unit.toLowerCase()) ?? 1), 3);
}

/** Parses a length in pixels. Returns NaN for other units. */
function pxOf(length: string): number {
  return length.endsWith("px") ? Number.parseFloat(length) : Number.NaN;
}

/**
 * Strokes of a vector layer are measured in pixels of the board, those of an SVG in units of its `viewBox`.
 * `strokeScale` is the size of such a unit in pixels.
 */
function readPaths(content: readonly Token[], rootPaint: DesignStyle, strokeScale: number): DesignVectorPath[] {
  const paths: DesignVectorPath[] = [];
  const open: { name: string; paint: DesignStyle; opacity: number; isSkipped: boolean }[] = [];
  for (const token of content) {
    const parent = open.at(-1);
    if (token.kind === "end" && token.name === parent?.name) open.pop();
    if (token.kind !== "start") continue;

    const { name } = token;
    const paint = { ...(parent?.paint ?? rootPaint), ...ownPaint(token.attributes) };
    const { opacity: ownOpacity = token.attributes.get("opacity") } = inlineStyle(token.attributes);
    const opacity = (parent?.opacity ?? 1) * opacityNumber(ownOpacity);
    const isSkipped = parent?.isSkipped || DEFINITIONS.has(name);
    if (GROUPS.has(name) || DEFINITIONS.has(name)) {
      if (!token.isSelfClosing) open.push({ name, paint, opacity, isSkipped });
    } else if (!isSkipped) {
      const isScaled = token.attributes.get("vector-effect") !== "non-scaling-stroke";
      const path = readShape(token, paint, opacity, isScaled ? strokeScale : 1);
      if (path) paths.push(path);
    }
  }
  return paths;
}

function readShape(
  { name, attributes }: StartTag,
  paint: DesignStyle,
  opacity: number,
  strokeScale: number,
): DesignVectorPath | undefined {
  const resolveCurrentColor = (value?: string) =>
    value?.trim().toLowerCase() === "currentcolor" ? (safePaint(paint.color) ?? BLACK) : value;
  const fill = resolveCurrentColor(paint.fill) ?? (name === "line" || name === "polyline" ? "none" : BLACK);
  const { stroke = "none", "stroke-width": strokeWidth, "stroke-dasharray": dashes } = paint;
  const hasOwnWidth = strokeWidth || (stroke !== "none" && strokeScale !== 1);
  // A path has one opacity for both: `fill-opacity` fits only without a stroke, `stroke-opacity` only without a fill.
  const paintOpacity =
    stroke === "none" ? paint["fill-opacity"] : fill === "none" ? paint["stroke-opacity"] : undefined;
  return normalizePath({
    d: shapeData(name, attributes),
    fill: /^\s*url\(/i.test(fill) ? BLACK : fill,
    stroke: resolveCurrentColor(paint.stroke),
    strokeWidth: hasOwnWidth ? (leadingNumber(strokeWidth) ?? 1) * strokeScale : undefined,
    fillRule: paint["fill-rule"],
    strokeLinecap: paint["stroke-linecap"],
    strokeLinejoin: paint["stroke-linejoin"],
    strokeDasharray: dashes?.replace(/[\d.]+/g, (length) => `${roundTo(Number(length) * strokeScale, 3)}`),
    opacity: opacity * opacityNumber(paintOpacity),
  });
}

function opacityNumber(value: string | undefined): number {
  const number = leadingNumber(value) ?? 1;
  return clamp(value?.includes("%") ? number / 100 : number, 0, 1);
}

function ownPaint(attributes: Attributes): DesignStyle {
  const style = inlineStyle(attributes);
  const entries = INHERITED.flatMap((name) => {
    const value = style[name] ?? attributes.get(name);
    return value ? [[name, value] as const] : [];
  });
  return Object.fromEntries(entries);
}
