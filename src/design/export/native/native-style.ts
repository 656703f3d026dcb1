/* Interprets a layer's CSS for formats that have no CSS. */
import { MAX_SIDE } from "@shared/design/limits";
import type { DesignStyle } from "@shared/design/types";
import { omitUndefined, roundTo } from "@shared/design/values";
import { filterStyle } from "../../model/components/instance-styles";
import { pxNumber } from "../../model/css-values";
import { DIMENSION_OF, type Dimension } from "../../model/geometry";
import { flowAxisOf, isAbsolute, isFlexFrame, isGridFrame, isRowFlex } from "../../model/layout/frame-kinds";
import { paddingValues } from "../../model/layout/padding";
import { actualSizeModeOf, hasVisibleWidth } from "../../model/layout/size-modes";
import { readColor } from "../../model/paint/colors";
import { parseGradient } from "../../model/paint/gradients";
import { parseShadowRings } from "../../model/paint/shadows";
import { resolveTokens } from "../../model/tokens/references";
import type { TokenValues } from "../../model/tokens/token-modes";
import { type CodeLayer, type NativeValueKind, parameterOf, parameterValue } from "../code-layer";

/** One level of indentation in Swift and Kotlin. */
export const INDENT = "    ";

export type Stack = "column" | "row" | "stack";

export interface Stroke {
  readonly width: number;
  /** The distance between the layer's edge and the outer edge of the stroke. */
  readonly distance: number;
  readonly color: string;
}

/** The end of the ids of frames that `separateFlow` adds. No id of the design itself contains a slash. */
export const FLOW_ID_END = "/flow";

const COLOR_PROPERTIES = new Set(["color", "background-color"]);
const SIZE_PROPERTIES = new Set(["width", "height", "font-size"]);
const TEXT_PROPERTIES = new Set(["color", "font-family", "font-size", "font-weight", "text-align"]);

/** Returns the text style that a layer's children inherit. Text in buttons is centred by default, as in browsers. */
export function inheritedByChildren({ type, tag, style }: CodeLayer, inherited: DesignStyle = {}): DesignStyle {
  const isCentredByFlex = type === "text" && isFlexFrame({ style }) && style["justify-content"] === "center";
  const centred = (tag === "button" || isCentredByFlex) && { "text-align": "center" };
  // A line through or under the text of a frame also crosses its layers, whatever they set, except absolute ones.
  const ownLine = style["text-decoration"] ?? style["text-decoration-line"];
  const lines = [isAbsolute({ style }) ? undefined : inherited["text-decoration"], ownLine].filter(Boolean).join(" ");
  const own = filterStyle(style, (property) => TEXT_PROPERTIES.has(property));
  return { ...inherited, ...centred, ...own, "text-decoration": lines };
}

/** Whether a text is vertically centred in a fixed height, as in a button or an avatar with initials. */
export function isInMiddle({ type, tag, style }: CodeLayer): boolean {
  const isCentredByFlex = isFlexFrame({ style }) && style["align-items"] === "center";
  const isCentred = tag === "button" || isCentredByFlex || style["align-content"] === "center";
  return type === "text" && isCentred && lengthCode(style.height) !== undefined;
}

/** Returns the layer with all variables replaced by their values, and the variables for its children. */
export function resolveLayer(layer: CodeLayer, tokens: TokenValues): { layer: CodeLayer; tokens: TokenValues } {
  const entries = Object.entries(layer.style);
  const own = entries.filter(([name]) => name.startsWith("--"));
  const known =
    own.length === 0
      ? tokens
      : new Map([...tokens, ...own.map(([name, value]) => [name, resolveTokens(value, tokens)] as const)]);
  const resolveVariables = (style: DesignStyle) =>
    Object.fromEntries(
      Object.entries(style)
        .filter(([name]) => !name.startsWith("--"))
        .map(([name, value]) => [name, resolveTokens(value, known)]),
    );
  const spans = layer.spans?.map((span) => (span.style ? { ...span, style: resolveVariables(span.style) } : span));
  const paths = layer.paths?.map((path) => ({
    ...path,
    ...(path.fill && { fill: resolveTokens(path.fill, known) }),
    ...(path.stroke && { stroke: resolveTokens(path.stroke, known) }),
  }));
  return {
    layer: {
      ...layer,
      style: withSolidText(resolveVariables(layer.style)),
      ...(spans && { spans }),
      ...(paths && { paths }),
    },
    tokens: known,
  };
}

/**
 * Gives a text that is filled with a gradient the first colour of that gradient, because its own colour is transparent.
 */
function withSolidText(style: DesignStyle): DesignStyle {
  const clip = style["background-clip"] ?? style["-webkit-background-clip"];
  const gradient = clip === "text" ? parseGradient(style["background-image"] ?? style.background ?? "") : null;
  const color = gradient?.stops[0]?.color;
  return color ? { ...filterStyle(style, (property) => !property.startsWith("background")), color } : style;
}

export function isTextColor(paint: string | undefined): boolean {
  return paint?.toLowerCase() === "currentcolor";
}

/**
 * Returns the layer with each `currentColor` replaced by the inherited text colour. If no layer of the function sets
 * one, it is replaced by `contentColor`, the code for the colour at the place where the function is called.
 */
export function withTextColor(layer: CodeLayer, textStyle: DesignStyle, contentColor: string): CodeLayer {
  const { color = parameterValue(contentColor) } = textStyle;
  const resolvePaint = (value: string | undefined) => (isTextColor(value) ? color : value);
  const paths = layer.paths?.map((path) =>
    omitUndefined({ ...path, fill: resolvePaint(path.fill), stroke: resolvePaint(path.stroke) }),
  );
  return paths ? { ...layer, paths } : layer;
}

/** Returns the type of stack that corresponds to a frame's layout. */
export function stackKind({ style, children = [] }: CodeLayer): Stack {
  const { display = "" } = style;
  if (display.includes("grid")) return "column";
  if (display.includes("flex")) return style["flex-direction"]?.startsWith("column") ? "column" : "row";
  const isPlaced = ({ style: { position } }: CodeLayer) => position === "absolute" || position === "fixed";
  // Without a layout of its own, a web page places children below each other.
  return children.length < 2 || children.some(isPlaced) ? "stack" : "column";
}

/** Converts a length to code: a number of pixels, or the parameter that replaces it. */
export function lengthCode(value: string | undefined): string | undefined {
  const pixels = pxNumber(value);
  return pixels === null ? parameterOf(value) : numberCode(pixels);
}

export function numberCode(value: number): string {
  return String(roundTo(value));
}

export function cornerRadius({ "border-radius": radius, width, height }: DesignStyle): number {
  // Round layers, such as avatars, often have a radius of 50%. If their size is unknown, return a large radius, which
  // SwiftUI and Compose limit to half of the layer's size.
  if (radius === "50%") return Math.min(pxNumber(width) ?? MAX_SIDE, pxNumber(height) ?? MAX_SIDE) / 2;
  return pxNumber(radius) ?? 0;
}

/** Whether to clip a layer at its rounded corners. Absolute children, such as badges, can extend past them. */
export function clipsContent({ style, children = [] }: Pick<CodeLayer, "style" | "children">): boolean {
  return !children.some(isAbsolute) || /hidden|clip/.test(style.overflow ?? "");
}

/** Returns the strokes around a layer, with the innermost first. */
export function strokeRings(style: DesignStyle): Stroke[] {
  const strokes: Stroke[] = [];
  let covered = 0;
  for (const { spread, color } of parseShadowRings(style["box-shadow"]).rings) {
    if (spread <= covered || !readColor(color)) continue;
    strokes.push({ width: spread - covered, distance: spread, color });
    covered = spread;
  }
  return strokes;
}

export function paddingSides(
  style: DesignStyle,
): { readonly sides: readonly string[]; readonly isEqual: boolean } | undefined {
  const sides = paddingValues(style);
  if (sides.every((side) => side === 0)) return undefined;
  return { sides: sides.map(numberCode), isEqual: sides.every((side) => side === sides[0]) };
}

/** Returns the flex-grow factor of a layer, also from the `flex` shorthand; 0 if there is none. */
export function growthOf({ flex, "flex-grow": grow }: DesignStyle): number {
  return Number(/^\d*\.?\d+(?=\s|$)/.exec(flex ?? grow ?? "")?.[0] ?? 0);
}

/** The frame around a layer, and whether the layer can fill it. */
export interface Surroundings {
  readonly frame: CodeLayer;
  /**
   * Whether the frame's width and height are independent of its content, so that layers can fill them. Undefined if
   * this is unknown, because each instance of a component can be in another frame.
   */
  readonly isSized: { readonly [side in Dimension]: boolean | undefined };
}

const BLOCK: CodeLayer = { id: "", type: "frame", name: "", style: {} };
/** The frame around a single exported layer: a page with a fixed width, whose height depends on its content. */
export const PAGE: Surroundings = { frame: BLOCK, isSized: { width: true, height: false } };
/** The frame around a component, or around one of several exported layers: its width is unknown. */
export const ANYWHERE: Surroundings = { frame: BLOCK, isSized: { width: undefined, height: false } };

/** Describes a frame for its children. */
export function surroundingsIn(frame: CodeLayer, around: Surroundings): Surroundings {
  const isSized = (side: Dimension) => lengthCode(frame.style[side]) !== undefined || fillsFrame(frame, side, around);
  // The columns of a grid share its width, but its rows are as high as their content.
  const isGrid = isGridFrame(frame);
  return { frame, isSized: { width: isGrid || isSized("width"), height: !isGrid && isSized("height") } };
}

/** Whether a layer fills the width or height of the frame around it on the canvas. Undefined if this is unknown. */
function fillsFrame(layer: CodeLayer, side: Dimension, { frame, isSized }: Surroundings): boolean | undefined {
  if (layer.style[side] === "100%") return true;
  if (layer.id.endsWith(FLOW_ID_END)) return isSized[side];
  if (growsAlong(side, layer, frame)) return isSized[side] ?? true;
  return actualSizeModeOf(layer, frame, side) === "fill" && isSized[side];
}

function growsAlong(side: Dimension, { style }: CodeLayer, frame: CodeLayer): boolean {
  return growthOf(style) > 0 && isFlexFrame(frame) && side === DIMENSION_OF[flowAxisOf(frame)];
}

/** Returns, for the width and for the height, whether the exported code must make a layer fill its frame. */
export function filledSides(
  layer: CodeLayer,
  around: Surroundings,
  textStyle: DesignStyle = {},
): Readonly<Record<Dimension, boolean>> {
  const { type, style } = layer;
  const isAligned = /center|right|end/.test(textStyle["text-align"] ?? "");
  // In a grid, the width of a text determines the position of the next cell.
  const isWidthVisible = isAligned || hasVisibleWidth(layer) || isGridFrame(around.frame);
  const isVisible = { width: type !== "vector" && isWidthVisible, height: type === "frame" };
  function fills(side: Dimension): boolean {
    if (style[side] === "100%") return true;
    const isNeeded = around !== PAGE && (isVisible[side] || growsAlong(side, layer, around.frame));
    return isNeeded && fillsFrame(layer, side, around) === true;
  }
  return { width: fills("width"), height: fills("height") };
}

/**
 * Whether spacers can distribute the free space along a flex frame. In a frame that fits its content, or beside a layer
 * that grows, they would take space from other layers.
 */
export function hasFreeSpace(frame: CodeLayer, { isSized }: Surroundings): boolean {
  const side = DIMENSION_OF[flowAxisOf(frame)];
  const isGrowing = (child: CodeLayer) => !child.hidden && !isAbsolute(child) && growsAlong(side, child, frame);
  return isFlexFrame(frame) && isSized[side] !== false && !frame.children?.some(isGrowing);
}

const POSITIONS: Readonly<Record<string, "start" | "center" | "end">> = {
  ...{ start: "start", center: "center", end: "end" },
  ...{ "flex-start": "start", "flex-end": "end" },
};

/**
 * Returns a layer's own alignment in a flex frame, if it differs from that of the other layers, as for the user's
 * messages in a chat.
 */
export function ownAlignment({ style }: Pick<CodeLayer, "style">, frame: CodeLayer) {
  if (!isFlexFrame(frame) || isAbsolute({ style })) return undefined;
  const own = POSITIONS[style["align-self"] ?? ""];
  const common = POSITIONS[frame.style["align-items"] ?? ""] ?? (isRowFlex(frame) ? "center" : "start");
  return own === common ? undefined : own;
}

/**
 * Whether an automatic margin pushes a layer to the end of its flex frame, such as a button at the bottom of a screen.
 */
export function isPushedToEnd({ style }: Pick<CodeLayer, "style">, frame: CodeLayer): boolean {
  return isFlexFrame(frame) && style[isRowFlex(frame) ? "margin-left" : "margin-top"] === "auto";
}

/** Returns the type of parameter that can replace a property with one of the two values; undefined if there is none. */
export function nativeKind(tokens: TokenValues) {
  return (property: string, from: string | undefined, to: string | undefined): NativeValueKind | undefined => {
    const values = [from, to].map((value) => resolveTokens(value ?? "", tokens));
    if (COLOR_PROPERTIES.has(property) && values.every(readColor)) return "color";
    return SIZE_PROPERTIES.has(property) && values.every((value) => pxNumber(value) !== null) ? "size" : undefined;
  };
}

/** Formats all arguments that have a value as "name: code" or "name = code". */
export function namedArguments(values: Readonly<Record<string, string | undefined>>, separator = ": "): string {
  return Object.entries(values)
    .flatMap(([name, code]) => (code === undefined ? [] : [name + separator + code]))
    .join(", ");
}

/** Formats a statement with a block in braces. The content must already be indented. */
export function codeBlock(head: string, content: readonly string[], indent: string): string {
  return content.length > 0 ? [`${indent}${head} {`, ...content, `${indent}}`].join("\n") : `${indent}${head} {}`;
}
