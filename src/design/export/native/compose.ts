/* Writes layers as Jetpack Compose calls. Features without an equivalent in Compose are left out. */
import { ASSET_SOURCE, ASSETS_DIR } from "@shared/design/folder-layout";
import { fontFamilies } from "@shared/design/fonts/catalog";
import type { DesignNode, DesignSpan, DesignStyle } from "@shared/design/types";
import { pxNumber } from "../../model/css-values";
import { DIMENSION_OF, DIMENSIONS } from "../../model/geometry";
import { flexGaps } from "../../model/layout/flex";
import { flowAxisOf, isAbsolute, isFlexFrame, isRowFlex } from "../../model/layout/frame-kinds";
import { gridSpanOf, gridTrackCount } from "../../model/layout/grid";
import { composeFlowRow } from "../../model/layout/grid-export";
import { mainFillColors } from "../../model/paint/fills";
import type { Gradient } from "../../model/paint/gradients";
import { dropShadowOf, firstShadowOf } from "../../model/paint/shadows";
import { borderOf } from "../../model/paint/strokes";
import { resolveTokens } from "../../model/tokens/references";
import type { TokenValues } from "../../model/tokens/token-modes";
import { fitVectorPaths } from "../../model/vector/fit-paths";
import { parsePathData } from "../../model/vector/parse-path-data";
import type { PathCommand } from "../../model/vector/path-commands";
import { isPainted } from "../../model/vector/vector-nodes";
import { type CallArgument, type CodeLayer, type ComponentCall, shownLayers } from "../code-layer";
import { composeColor } from "./colors";
import { kotlinString } from "./literals";
import { type ConditionSyntax, conditionalLayer } from "./native-conditions";
import {
  ANYWHERE,
  clipsContent,
  codeBlock,
  cornerRadius,
  filledSides,
  growthOf,
  hasFreeSpace,
  INDENT,
  inheritedByChildren,
  isInMiddle,
  isPushedToEnd,
  isTextColor,
  lengthCode,
  namedArguments,
  numberCode,
  ownAlignment,
  paddingSides,
  resolveLayer,
  type Stack,
  type Surroundings,
  stackKind,
  strokeRings,
  surroundingsIn,
  withTextColor,
} from "./native-style";

export const KOTLIN_CONDITIONS: ConditionSyntax = {
  ifStatement: (condition) => `if (${condition})`,
  string: kotlinString,
  slot: (identifier) => ({ condition: `${identifier} != null`, content: `${identifier}()` }),
};

const COMPOSE_FONT_WEIGHTS: Readonly<Record<string, string>> = {
  ...{ 100: "Thin", 200: "ExtraLight", 300: "Light", 400: "Normal", normal: "Normal", 500: "Medium" },
  ...{ 600: "SemiBold", 700: "Bold", bold: "Bold", 800: "ExtraBold", 900: "Black" },
};
const MONOSPACE = new Set([
  ...["monospace", "ui-monospace", "consolas", "menlo", "monaco", "courier", "courier new", "sf mono"],
  ...["jetbrains mono", "fira code"],
]);
const SERIF = new Set(["serif", "ui-serif", "georgia", "times", "times new roman", "garamond", "palatino"]);
const CONTAINERS = { column: "Column", row: "Row", stack: "Box" };
/** Lets a layer be taller than the frame around it, to which Compose limits its height by default. */
const UNLIMITED_HEIGHT = "wrapContentHeight(Alignment.Top, unbounded = true)";
const SPACER = "Spacer(modifier = Modifier.weight(1f))";
/** The length from which a text in a row may need to wrap. Shorter ones usually fit beside the other layers. */
const MIN_WRAPPED_TEXT = 20;
const MISSING_IMAGE = "model = null, // Inline image: add it to res/drawable";

interface Scope {
  readonly tokens: TokenValues;
  /** The layout of the frame around the layer; undefined at the root of a function. */
  readonly parent?: Stack;
  /** Whether the layer receives the modifier that is passed to the function. */
  readonly isRoot?: boolean;
  readonly textStyle?: DesignStyle;
  readonly around?: Surroundings;
}

/** Writes a layer as a Compose call. A hidden layer results in an empty text. */
export function composeNode(source: CodeLayer, indent: string, scope: Scope): string {
  return conditionalLayer(source, indent, KOTLIN_CONDITIONS, (layer, at) => unconditionalNode(layer, at, scope));
}

function unconditionalNode(source: CodeLayer, indent: string, scope: Scope): string {
  if (source.code?.call) return callNode(source, source.code.call, indent, scope);
  const { layer, tokens } = resolveLayer(source, scope.tokens);
  const textStyle = inheritedByChildren(layer, scope.textStyle);
  const { around = ANYWHERE } = scope;
  const filled = filledSides(layer, around, textStyle);
  // The root of a component does not fill the width by itself: each instance passes its own width as a modifier.
  const isWide = filled.width && !(scope.isRoot && around === ANYWHERE);
  const sizes = layoutSteps(layer.style, { ...filled, width: isWide }, around.frame);
  // Compose measures a layer with a weight last. Without one, a long text would leave no width for the layers after it.
  if (precedesOthers(layer, around)) sizes.push("weight(1f, fill = false)");
  const chain = modifierChain(layer, scope.parent === "stack", sizes);
  const modifier = scope.isRoot ? (chain ? `modifier.then(${chain})` : "modifier") : chain;
  switch (layer.type) {
    case "text":
      return callText(
        "Text",
        textArguments(
          { ...layer, style: { ...layer.style, ...textStyle } },
          isInMiddle(layer) ? `${modifier}.wrapContentHeight()` : modifier,
          indent,
        ),
        indent,
      );
    case "image":
      return callText("AsyncImage", imageArguments(layer, modifier), indent);
    case "vector":
      return vectorNode(layer, textStyle, modifier, indent);
    case "frame":
      return frameNode(layer, modifier, indent, { tokens, textStyle, around: surroundingsIn(layer, around) });
  }
}

function frameNode(
  layer: CodeLayer,
  modifier: string,
  indent: string,
  scope: Pick<Scope, "tokens" | "textStyle"> & { readonly around: Surroundings },
): string {
  const kind = stackKind(layer);
  const flow = composeFlowRow(layer.style);
  const own = modifier ? [`modifier = ${modifier}`] : [];
  const head = callText(
    flow ? "FlowRow" : CONTAINERS[kind],
    [...own, ...(flow ?? arrangementArguments(layer.style, kind))],
    indent,
  );
  const takesSpacers = hasFreeSpace(layer, scope.around);
  const writeChildren = (at: string) =>
    (layer.children ?? []).flatMap((child) => {
      const node = composeNode(child, at, { ...scope, parent: kind });
      if (!node) return [];
      return takesSpacers && isPushedToEnd(child, layer) ? [at + SPACER, node] : [node];
    });
  const inner = indent + INDENT;
  // Called components and slots do not inherit this function's text colour. They read it from `LocalContentColor`.
  const callsOthers = Array.from(shownLayers(layer.children ?? [])).some(({ code }) => code?.call || code?.slot);
  const color = callsOthers ? composeColor(layer.style.color) : undefined;
  const provider = `CompositionLocalProvider(LocalContentColor provides ${color})`;
  const children = color ? [codeBlock(provider, writeChildren(inner + INDENT), inner)] : writeChildren(inner);
  // Fill the empty cells in the last row of a grid: otherwise, the layers in that row would be wider than the others.
  const spacers = Array<string>(flow ? emptyCellCount(layer) : 0).fill(inner + SPACER);
  return codeBlock(head.trimStart(), [...children, ...spacers], indent);
}

function arrangementArguments(style: DesignStyle, kind: Stack): string[] {
  const { "justify-content": justify = "", "align-items": align = "stretch" } = style;
  const isEnd = align === "flex-end" || align === "end";
  const isColumn = kind === "column";
  const spaced = arrangementValue(justify, pxNumber(flexGaps(style).items), isColumn);
  if (isColumn) {
    const alignment = align === "center" ? "CenterHorizontally" : isEnd && "End";
    return [
      ...(spaced ? [`verticalArrangement = ${spaced}`] : []),
      ...(alignment ? [`horizontalAlignment = Alignment.${alignment}`] : []),
    ];
  }
  if (kind === "stack") return [];
  const alignment = align === "center" || align === "stretch" ? "CenterVertically" : isEnd && "Bottom";
  return [
    ...(spaced ? [`horizontalArrangement = ${spaced}`] : []),
    ...(alignment ? [`verticalAlignment = Alignment.${alignment}`] : []),
  ];
}

function arrangementValue(justify: string, gap: number | null, isColumn: boolean): string | undefined {
  const spread = /^space-(between|around|evenly)$/.exec(justify)?.[1];
  if (spread) return `Arrangement.Space${spread.charAt(0).toUpperCase()}${spread.slice(1)}`;
  const position = arrangementPosition(justify, isColumn);
  if (gap !== null) return `Arrangement.spacedBy(${numberCode(gap)}.dp${position ? `, Alignment.${position}` : ""})`;
  return position && `Arrangement.${justify === "center" ? "Center" : position}`;
}

function arrangementPosition(justify: string, isColumn: boolean): string | undefined {
  if (justify === "center") return isColumn ? "CenterVertically" : "CenterHorizontally";
  if (justify !== "flex-end" && justify !== "end") return undefined;
  return isColumn ? "Bottom" : "End";
}

function textArguments({ text = "", spans, style, code }: CodeLayer, modifier: string, indent: string): string[] {
  const isUpper = style["text-transform"] === "uppercase";
  const words = code?.text ?? kotlinString(text);
  const size = lengthCode(style["font-size"]);
  const weight = COMPOSE_FONT_WEIGHTS[style["font-weight"] ?? ""];
  const family = fontKind(style["font-family"]);
  const color = composeColor(style.color);
  const align = style["text-align"] ?? "";
  const decoration = decorationOf(style);
  return [
    `text = ${spans ? annotatedString(spans, indent) : words + (isUpper ? ".uppercase()" : "")}`,
    ...(size ? [`fontSize = ${size}.sp`] : []),
    ...(weight ? [`fontWeight = FontWeight.${weight}`] : []),
    ...(family ? [`fontFamily = FontFamily.${family}`] : []),
    ...(style["font-style"] === "italic" ? ["fontStyle = FontStyle.Italic"] : []),
    ...(color ? [`color = ${color}`] : []),
    ...(align === "center" ? ["textAlign = TextAlign.Center"] : []),
    ...(align === "right" || align === "end" ? ["textAlign = TextAlign.End"] : []),
    ...(decoration ? [`textDecoration = ${decoration}`] : []),
    ...(modifier ? [`modifier = ${modifier}`] : []),
  ];
}

function annotatedString(spans: readonly DesignSpan[], indent: string): string {
  const lines = spans.map(({ text, style = {}, href }) => {
    const look = spanStyle(style, href);
    const append = `append(${kotlinString(text)})`;
    return `${indent}${INDENT}${INDENT}${look ? `withStyle(SpanStyle(${look})) { ${append} }` : append}`;
  });
  return ["buildAnnotatedString {", ...lines, `${indent}${INDENT}}`].join("\n");
}

function spanStyle(style: DesignStyle, href: string | undefined): string {
  const weight = COMPOSE_FONT_WEIGHTS[style["font-weight"] ?? ""];
  const size = lengthCode(style["font-size"]);
  return namedArguments(
    {
      fontWeight: weight && `FontWeight.${weight}`,
      fontStyle: style["font-style"] === "italic" ? "FontStyle.Italic" : undefined,
      fontSize: size && `${size}.sp`,
      color: composeColor(style.color),
      textDecoration: decorationOf(style, href),
    },
    " = ",
  );
}

function decorationOf({ "text-decoration": decoration = "" }: DesignStyle, href?: string): string | undefined {
  if (decoration.includes("underline") || href) return "TextDecoration.Underline";
  return decoration.includes("line-through") ? "TextDecoration.LineThrough" : undefined;
}

function fontKind(stack: string | undefined): string | undefined {
  const families = fontFamilies(stack).map((family) => family.toLowerCase());
  if (families.some((family) => MONOSPACE.has(family))) return "Monospace";
  return families.some((family) => SERIF.has(family)) ? "Serif" : undefined;
}

function imageArguments({ src = "", alt = "", style, code }: CodeLayer, modifier: string): string[] {
  const isWeb = /^https:/i.test(src);
  return [
    code?.src ? `model = ${code.src}` : isWeb ? `model = ${kotlinString(src)}` : MISSING_IMAGE,
    `contentDescription = ${kotlinString(alt)}`,
    `contentScale = ContentScale.${style["object-fit"] === "contain" ? "Fit" : "Crop"}`,
    ...(modifier ? [`modifier = ${modifier}`] : []),
  ];
}

/** Returns the number of empty cells in the last row of a grid. */
function emptyCellCount({ style, children = [] }: CodeLayer): number {
  const columns = gridTrackCount(style["grid-template-columns"]);
  const cells = children.filter(({ hidden }) => !hidden).map((child) => gridSpanOf(child.style["grid-column"]));
  const used = cells.reduce((sum, span) => sum + span, 0) % columns;
  return used > 0 ? columns - used : 0;
}

/**
 * Returns the modifiers for a layer's size and alignment in its frame. `weight` lets a layer fill a share of the free
 * space in a row or column.
 */
function layoutSteps(style: DesignStyle, filled: ReturnType<typeof filledSides>, frame: CodeLayer): string[] {
  const isCell = composeFlowRow(frame.style) !== null;
  const mainSide = isCell ? "width" : DIMENSION_OF[flowAxisOf(frame)];
  const share = isCell ? gridSpanOf(style["grid-column"]) : isFlexFrame(frame) ? growthOf(style) : 0;
  const sizes = DIMENSIONS.flatMap((side) => {
    if (filled[side] && side === mainSide && share > 0) return `weight(${numberCode(share)}f)`;
    if (filled[side]) return side === "width" ? "fillMaxWidth()" : "fillMaxHeight()";
    const length = lengthCode(style[side]);
    if (!length) return [];
    const step = `${side}(${length}.dp)`;
    return side === "height" && extendsPast(frame, style) ? [UNLIMITED_HEIGHT, step] : step;
  });
  const position = ownAlignment({ style }, frame);
  if (!position) return sizes;
  const alignments = isRowFlex(frame)
    ? { start: "Top", center: "CenterVertically", end: "Bottom" }
    : { start: "Start", center: "CenterHorizontally", end: "End" };
  return [`align(Alignment.${alignments[position]})`, ...sizes];
}

/** Whether an absolute layer is taller than the frame around it and not clipped, such as the knob of a slider. */
function extendsPast(frame: CodeLayer, style: DesignStyle): boolean {
  const isClipped = Object.keys(frame.style).some((property) => property.startsWith("overflow"));
  const limit = pxNumber(frame.style.height) ?? Number.POSITIVE_INFINITY;
  return isAbsolute({ style }) && !isClipped && (pxNumber(style.height) ?? 0) > limit;
}

/**
 * Whether a layer has the longest text in a row and other layers follow it, such as the description before a switch.
 */
function precedesOthers({ id, style }: CodeLayer, { frame, isSized }: Surroundings): boolean {
  if (!isRowFlex(frame) || isSized.width === false || style.width) return false;
  const layers = (frame.children ?? []).filter((layer) => !layer.hidden && !isAbsolute(layer));
  if (layers.some((layer) => growthOf(layer.style) > 0) || layers.at(-1)?.id === id) return false;
  // Treat a text that instances can set as long, because theirs is often longer than that of the main component.
  const lengthOf = ({ text = "", code }: CodeLayer) => Math.max(text.length, code?.text ? MIN_WRAPPED_TEXT : 0);
  const lengths = layers.map((layer) => Math.max(...Array.from(shownLayers([layer]), lengthOf)));
  const longest = Math.max(...lengths);
  return longest >= MIN_WRAPPED_TEXT && layers[lengths.indexOf(longest)]?.id === id;
}

function modifierChain(
  layer: Pick<CodeLayer, "style" | "children">,
  isPlaced: boolean,
  sizes: readonly string[],
): string {
  const { style } = layer;
  const radius = cornerRadius(style);
  const shapeOf = (corner: number) => (radius > 0 ? `, RoundedCornerShape(${numberCode(corner)}.dp)` : "");
  const shape = shapeOf(radius);
  const [left, top] = [style.left, style.top].map((value) => lengthCode(value) ?? "0");
  const isClipped = clipsContent(layer);
  const border = borderOf(style);
  const borderColor = composeColor(border?.color);
  const opacity = Number(style.opacity ?? 1);
  const steps = [
    isPlaced && `offset(x = ${left}.dp, y = ${top}.dp)`,
    opacity < 1 && `alpha(${numberCode(opacity)}f)`, // `alpha` only affects the modifiers after it.
    ...strokeRings(style)
      .reverse()
      .flatMap(({ width: ring, distance, color }) => [
        `border(${numberCode(ring)}.dp, ${composeColor(color)}${shapeOf(radius + distance)})`,
        `padding(${numberCode(ring)}.dp)`,
      ]),
    ...sizes,
    shadowStep(style, shape + (isClipped ? "" : ", clip = false")),
    shape && isClipped && `clip(${shape.slice(2)})`,
    ...fillSteps(style, isClipped ? "" : shape),
    border && borderColor && `border(${numberCode(border.width)}.dp, ${borderColor}${shape})`,
    paddingStep(style),
  ].filter(Boolean);
  return steps.length > 0 ? `Modifier.${steps.join(".")}` : "";
}

function shadowStep(style: DesignStyle, options: string): string | undefined {
  const shadow = firstShadowOf(style["box-shadow"]) ?? dropShadowOf(style.filter);
  if (!shadow || shadow.isInset) return undefined;
  return `shadow(${numberCode(Math.max(1, (pxNumber(shadow.blur) ?? 0) / 2))}.dp${options})`;
}

function fillSteps(style: DesignStyle, shape: string): string[] {
  const fills = mainFillColors(style);
  const color = composeColor(fills.color);
  const brush = fills.gradient && gradientBrush(fills.gradient);
  return [...(color ? [`background(${color}${shape})`] : []), ...(brush ? [`background(${brush}${shape})`] : [])];
}

function paddingStep(style: DesignStyle): string | undefined {
  const padding = paddingSides(style);
  if (!padding) return undefined;
  const [top, right, bottom, left] = padding.sides.map((side) => `${side}.dp`);
  return padding.isEqual
    ? `padding(${top})`
    : `padding(start = ${left}, top = ${top}, end = ${right}, bottom = ${bottom})`;
}

function gradientBrush({ type, angle, stops }: Gradient): string | undefined {
  const colors = stops.map(({ color }) => composeColor(color));
  if (colors.includes(undefined)) return undefined;
  const formatPoints = stops.map(({ at }, index) => `${numberCode(at / 100)}f to ${colors[index]}`).join(", ");
  if (type === "radial") return `Brush.radialGradient(${formatPoints})`;
  if (type === "angular") return `Brush.sweepGradient(${formatPoints})`;
  const far = "Float.POSITIVE_INFINITY";
  const diagonal = (start: string, end: string) =>
    `Brush.linearGradient(${formatPoints}, start = Offset(${start}), end = Offset(${end}))`;
  switch ((((Math.round(angle / 45) * 45) % 360) + 360) % 360) {
    case 0:
      return `Brush.verticalGradient(${formatPoints}, startY = ${far}, endY = 0f)`;
    case 45:
      return diagonal(`0f, ${far}`, `${far}, 0f`);
    case 90:
      return `Brush.horizontalGradient(${formatPoints})`;
    case 135:
      return diagonal("0f, 0f", `${far}, ${far}`);
    case 225:
      return diagonal(`${far}, 0f`, `0f, ${far}`);
    case 270:
      return `Brush.horizontalGradient(${formatPoints}, startX = ${far}, endX = 0f)`;
    case 315:
      return diagonal(`${far}, ${far}`, "0f, 0f");
    default:
      return `Brush.verticalGradient(${formatPoints})`;
  }
}

function vectorNode(layer: CodeLayer, textStyle: DesignStyle, modifier: string, indent: string): string {
  const colored = withTextColor(layer, textStyle, "contentColor");
  const takesContentColor =
    !textStyle.color && layer.paths?.some(({ fill, stroke }) => [fill, stroke].some(isTextColor));
  if (!takesContentColor) return vectorCanvas(colored, modifier, indent);
  // Read the content colour outside the canvas, because drawing code cannot call composable functions.
  const canvas = vectorCanvas(colored, modifier, indent + INDENT);
  return [`${indent}LocalContentColor.current.let { contentColor ->`, canvas, `${indent}}`].join("\n");
}

function vectorCanvas(layer: DesignNode, modifier: string, indent: string): string {
  const drawings = fitVectorPaths(layer).paths.flatMap((path, index) => {
    const name = `path${index + 1}`;
    const fill = composeColor(path.fill);
    const stroke = isPainted(path.stroke) ? composeColor(path.stroke) : undefined;
    const capitalized = (word: string | undefined) => word && word.charAt(0).toUpperCase() + word.slice(1);
    const line = namedArguments(
      {
        width: `${numberCode(path.strokeWidth ?? 1)}f * s`,
        cap: path.strokeLinecap && `StrokeCap.${capitalized(path.strokeLinecap)}`,
        join: path.strokeLinejoin && `StrokeJoin.${capitalized(path.strokeLinejoin)}`,
      },
      " = ",
    );
    return [
      `val ${name} = Path().apply {`,
      ...(path.fillRule === "evenodd" ? [`${INDENT}fillType = PathFillType.EvenOdd`] : []),
      ...parsePathData(path.d).map((command) => INDENT + pathCommand(command)),
      "}",
      ...(fill ? [`drawPath(${name}, color = ${fill})`] : []),
      ...(stroke ? [`drawPath(${name}, color = ${stroke}, style = Stroke(${line}))`] : []),
    ];
  });
  const lines = ["val s = density", ...drawings].map((line) => indent + INDENT + line);
  return codeBlock(`Canvas(modifier = ${modifier || "Modifier"})`, lines, indent);
}

function pathCommand(command: PathCommand): string {
  const joinCoordinates = (...points: readonly { x: number; y: number }[]) =>
    points.flatMap(({ x, y }) => [`${numberCode(x)}f * s`, `${numberCode(y)}f * s`]).join(", ");
  switch (command.c) {
    case "M":
      return `moveTo(${joinCoordinates(command.p)})`;
    case "L":
      return `lineTo(${joinCoordinates(command.p)})`;
    case "C":
      return `cubicTo(${joinCoordinates(command.c1, command.c2, command.p)})`;
    case "Z":
      return "close()";
  }
}

function callNode(
  instance: CodeLayer,
  { name, arguments: values, style }: ComponentCall,
  indent: string,
  { tokens, around = ANYWHERE }: Scope,
): string {
  const list = values.map((argument) => `${argument.identifier} = ${argumentCode(argument, indent, tokens)}`);
  const sizes = layoutSteps(style, filledSides(instance, around), around.frame);
  const modifier = modifierChain({ style }, style.position === "absolute", sizes);
  return `${indent}${name}(${[...list, ...(modifier ? [`modifier = ${modifier}`] : [])].join(", ")})`;
}

function argumentCode(argument: CallArgument, indent: string, tokens: TokenValues): string {
  switch (argument.kind) {
    case "show":
      return String(argument.value);
    case "slot":
      return `{\n${composeNode(argument.value, indent + INDENT, { tokens })}\n${indent}}`;
    case "color":
    case "size":
      return composeValue(argument.value, tokens);
    case "style":
      return "";
    case "src":
      return pictureString(argument.value);
    default:
      return kotlinString(argument.value);
  }
}

/**
 * Returns the address from which the image loader loads an image. The design's own images must be copied to the app's
 * assets.
 */
export function pictureString(source: string): string {
  return kotlinString(
    ASSET_SOURCE.test(source) ? `file:///android_asset/${source.slice(ASSETS_DIR.length + 1)}` : source,
  );
}

/** Converts a colour or length to Compose code. */
export function composeValue(css: string, tokens: TokenValues): string {
  const value = resolveTokens(css, tokens);
  const length = pxNumber(value);
  return length === null ? (composeColor(value) ?? "Color.Unspecified") : `${numberCode(length)}f`;
}

/** Writes a call with one argument per line; without arguments, only the name. */
function callText(name: string, values: readonly string[], indent: string): string {
  if (values.length === 0) return indent + name;
  const lines = values.map((value) => `${indent}${INDENT}${value}${value === MISSING_IMAGE ? "" : ","}`);
  return [`${indent}${name}(`, ...lines, `${indent})`].join("\n");
}
