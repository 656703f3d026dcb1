/* Writes layers as SwiftUI views. Features without an equivalent in SwiftUI are left out. */
import { ASSETS_DIR } from "@shared/design/folder-layout";
import { fontFamilies } from "@shared/design/fonts/catalog";
import type { DesignNode, DesignSpan, DesignStyle } from "@shared/design/types";
import { pxNumber } from "../../model/css-values";
import { flexGaps } from "../../model/layout/flex";
import { isRowFlex } from "../../model/layout/frame-kinds";
import { swiftUiGrid } from "../../model/layout/grid-export";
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
import type { CallArgument, CodeLayer, ComponentCall } from "../code-layer";
import { swiftColor } from "./colors";
import { swiftString } from "./literals";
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
  lengthCode,
  namedArguments,
  numberCode,
  ownAlignment,
  PAGE,
  paddingSides,
  resolveLayer,
  type Stack,
  type Surroundings,
  stackKind,
  strokeRings,
  surroundingsIn,
  withTextColor,
} from "./native-style";

export const SWIFT_CONDITIONS: ConditionSyntax = {
  ifStatement: (condition) => `if ${condition}`,
  string: swiftString,
  slot: (identifier) => ({ condition: `let ${identifier} = ${identifier}`, content: identifier }),
};

const SWIFT_FONT_WEIGHTS: Readonly<Record<string, string>> = {
  ...{ 100: ".ultraLight", 200: ".thin", 300: ".light", 400: ".regular", normal: ".regular", 500: ".medium" },
  ...{ 600: ".semibold", 700: ".bold", bold: ".bold", 800: ".heavy", 900: ".black" },
};
const SYSTEM_FONTS = new Set([
  ...["system-ui", "-apple-system", "inter", "sans-serif", "ui-sans-serif", "blinkmacsystemfont", "segoe ui", "roboto"],
]);
/**
 * Matches characters that have a meaning in Markdown. SwiftUI parses the text of a `Text` view as Markdown, unless it
 * is marked as verbatim.
 */
const MARKDOWN = /[*_`~[\]<\\]|:\/\//;

const SPACER = "Spacer(minLength: 0)";

interface Scope {
  readonly tokens: TokenValues;
  readonly parent: Stack;
  readonly textStyle?: DesignStyle;
  readonly around?: Surroundings;
}

/** Writes a layer as a SwiftUI view. A hidden layer results in an empty text. */
export function swiftView(source: CodeLayer, indent: string, scope: Scope): string {
  return conditionalLayer(source, indent, SWIFT_CONDITIONS, (layer, at) => unconditionalView(layer, at, scope));
}

function unconditionalView(source: CodeLayer, indent: string, scope: Scope): string {
  if (source.code?.call) return callView(source, source.code.call, indent, scope);
  const { layer, tokens } = resolveLayer(source, scope.tokens);
  const textStyle = inheritedByChildren(layer, scope.textStyle);
  const { around = ANYWHERE } = scope;
  // Give exported root layers no offset, because their position on the board has no meaning without the board.
  const isPlaced =
    scope.around?.frame !== PAGE.frame && (scope.parent === "stack" || layer.style.position === "absolute");
  const filled = filledSides(layer, around, textStyle);
  const modifiers = [
    ...ownModifiers(layer, textStyle),
    ...layerModifiers(layer, isPlaced, filled, contentAlignment(layer, textStyle)),
    ...alignmentModifier(layer, around),
  ];
  const view =
    layer.type === "frame"
      ? frameView(layer, indent, { tokens, textStyle, around: surroundingsIn(layer, around) })
      : contentView(withTextColor(layer, textStyle, ".foreground"), indent);
  return [view, ...modifiers.map((modifier) => `${indent}${INDENT}${modifier}`)].join("\n");
}

/** Returns the modifier for a layer whose alignment differs from that of its stack. */
function alignmentModifier(layer: Pick<CodeLayer, "style">, { frame, isSized }: Surroundings): string[] {
  const position = ownAlignment(layer, frame);
  if (!position) return [];
  if (isRowFlex(frame)) {
    const vertical = { start: ".top", center: ".center", end: ".bottom" }[position];
    return isSized.height ? [`.frame(maxHeight: .infinity, alignment: ${vertical})`] : [];
  }
  const horizontal = { start: ".leading", center: ".center", end: ".trailing" }[position];
  return isSized.width === false ? [] : [`.frame(maxWidth: .infinity, alignment: ${horizontal})`];
}

function frameView(
  layer: CodeLayer,
  indent: string,
  scope: Omit<Scope, "parent"> & { readonly around: Surroundings },
): string {
  const kind = stackKind(layer);
  const takesSpacers = hasFreeSpace(layer, scope.around);
  const children = (layer.children ?? []).flatMap((child) => {
    const view = swiftView(child, indent + INDENT, { ...scope, parent: kind });
    if (!view) return [];
    return takesSpacers && isPushedToEnd(child, layer) ? [`${indent}${INDENT}${SPACER}`, view] : [view];
  });
  return codeBlock(
    containerOf(layer.style, kind),
    takesSpacers ? justifiedViews(children, layer.style, indent + INDENT) : children,
    indent,
  );
}

function containerOf(style: DesignStyle, kind: Stack): string {
  const { "align-items": align = "stretch" } = style;
  const grid = swiftUiGrid(style);
  if (grid) return grid;
  const spacing = numberCode(pxNumber(flexGaps(style).items) ?? 0);
  const isStart = align === "flex-start" || align === "start";
  const isEnd = align === "flex-end" || align === "end";
  switch (kind) {
    case "column":
      return `VStack(alignment: ${align === "center" ? ".center" : isEnd ? ".trailing" : ".leading"}, spacing: ${spacing})`;
    case "row":
      return `HStack(alignment: ${isStart ? ".top" : isEnd ? ".bottom" : ".center"}, spacing: ${spacing})`;
    case "stack":
      return "ZStack(alignment: .topLeading)";
  }
}

function justifiedViews(
  children: readonly string[],
  { "justify-content": justify }: DesignStyle,
  indent: string,
): string[] {
  const spacer = indent + SPACER;
  if (justify === "flex-end" || justify === "end") return [spacer, ...children];
  if (justify === "center") return [spacer, ...children, spacer];
  if (justify === "space-around") return children.flatMap((child) => [spacer, child, spacer]);
  if (justify === "space-evenly") return [spacer, ...children.flatMap((child) => [child, spacer])];
  if (justify === "space-between")
    return children.flatMap((child, index) => (index > 0 ? [`${indent}Spacer()`, child] : [child]));
  return [...children];
}

function contentView(layer: CodeLayer, indent: string): string {
  if (layer.type === "text") return indent + textOf(layer);
  return layer.type === "image" ? imageView(layer, indent) : vectorView(layer, indent);
}

function textOf({ text = "", spans, code }: CodeLayer): string {
  if (code?.text) return `Text(${code.text})`;
  if (!spans) return plainText(text);
  const runs = spans.map(styledRun);
  return runs.length > 1 ? `(${runs.join(" + ")})` : runs.join("");
}

function plainText(text: string): string {
  return `Text(${MARKDOWN.test(text) ? "verbatim: " : ""}${swiftString(text)})`;
}

function styledRun({ text, style = {}, href }: DesignSpan): string {
  const weight = SWIFT_FONT_WEIGHTS[style["font-weight"] ?? ""];
  const size = lengthCode(style["font-size"]);
  const color = swiftColor(style.color);
  const decoration = style["text-decoration"] ?? "";
  return [
    plainText(text),
    weight && `.fontWeight(${weight})`,
    style["font-style"] === "italic" && ".italic()",
    size && `.font(.system(size: ${size}))`,
    color && `.foregroundColor(${color})`,
    decoration.includes("underline") || href
      ? ".underline()"
      : decoration.includes("line-through") && ".strikethrough()",
  ]
    .filter(Boolean)
    .join("");
}

function imageView({ src = "", style, code }: CodeLayer, indent: string): string {
  const mode = style["object-fit"] === "contain" ? ".fit" : ".fill";
  if (!code?.src && !/^https:/i.test(src)) {
    return `${indent}Image(systemName: "photo") // Inline image: add it to your asset catalog`;
  }
  return [
    `${indent}AsyncImage(url: ${code?.src ? pictureUrl(code.src) : `URL(string: ${swiftString(src)})`}) { image in`,
    `${indent}${INDENT}image.resizable().aspectRatio(contentMode: ${mode})`,
    `${indent}} placeholder: {`,
    `${indent}${INDENT}Color.gray.opacity(0.2)`,
    `${indent}}`,
  ].join("\n");
}

/**
 * Returns the code for an image's URL. Instances can show images from the web and from the design's assets, which must
 * then be in the app's bundle.
 */
function pictureUrl(source: string): string {
  const inBundle = `Bundle.main.url(forResource: ${source}.removingPercentEncoding, withExtension: nil)`;
  return `${source}.hasPrefix("${ASSETS_DIR}/") ? ${inBundle} : URL(string: ${source})`;
}

/** Returns the modifiers for a text's style or, for a frame, those that its descendants inherit. */
function ownModifiers({ type, style }: CodeLayer, textStyle: DesignStyle): string[] {
  const color = swiftColor(style.color);
  const foreground = color ? [`.foregroundStyle(${color})`] : [];
  const size = lengthCode(style["font-size"]);
  if (type === "frame") return [...foreground, ...(size ? [`.font(.system(size: ${size}))`] : [])];
  if (type !== "text") return [];
  const align = textStyle["text-align"] ?? "";
  return [
    ...fontModifiers(textStyle),
    ...foreground,
    ...(style["font-style"] === "italic" ? [".italic()"] : []),
    ...(style["text-transform"] === "uppercase" ? [".textCase(.uppercase)"] : []),
    ...(textStyle["text-decoration"]?.includes("underline") ? [".underline()"] : []),
    ...(textStyle["text-decoration"]?.includes("line-through") ? [".strikethrough()"] : []),
    ...(align === "center" ? [".multilineTextAlignment(.center)"] : []),
    ...(align === "right" || align === "end" ? [".multilineTextAlignment(.trailing)"] : []),
  ];
}

function fontModifiers(style: DesignStyle): string[] {
  const size = lengthCode(style["font-size"]) ?? "16";
  const [family] = fontFamilies(style["font-family"]);
  const weight = SWIFT_FONT_WEIGHTS[style["font-weight"] ?? ""];
  if (family && !SYSTEM_FONTS.has(family.toLowerCase())) {
    return [`.font(.custom(${swiftString(family)}, size: ${size}))`, ...(weight ? [`.fontWeight(${weight})`] : [])];
  }
  return [`.font(.system(size: ${size}${weight ? `, weight: ${weight}` : ""}))`];
}

/** Returns the alignment of a layer's content for SwiftUI's `.frame()`, which would center it by default. */
function contentAlignment(layer: CodeLayer, textStyle: DesignStyle): string | undefined {
  const { type, style, children = [] } = layer;
  if (type !== "text" && (type !== "frame" || children.length === 0)) return undefined;
  const kind = type === "text" ? "text" : stackKind(layer);
  const align = (kind === "text" ? textStyle["text-align"] : style["align-items"]) ?? "";
  const isEnd = ["right", "end", "flex-end"].includes(align);
  if (isInMiddle(layer)) return align === "center" ? ".center" : isEnd ? ".trailing" : ".leading";
  if (kind === "row") return isEnd ? ".bottomLeading" : align.endsWith("start") ? ".topLeading" : ".leading";
  if (kind === "stack" || swiftUiGrid(style)) return ".topLeading";
  return align === "center" ? ".top" : isEnd ? ".topTrailing" : ".topLeading";
}

function layerModifiers(
  layer: Pick<CodeLayer, "type" | "style" | "children">,
  isPlaced: boolean,
  fills: ReturnType<typeof filledSides>,
  alignment?: string,
): string[] {
  const { type, style } = layer;
  const padding = paddingSides(style);
  const [top, right, bottom, left] = padding?.sides ?? [];
  const frame = namedArguments({ width: lengthCode(style.width), height: lengthCode(style.height) });
  // Without a minimum of 0, a picture that is larger than its frame would enlarge the frame.
  const minimum = type === "image" ? "0" : undefined;
  const filled = namedArguments({
    ...(fills.width && { minWidth: minimum, maxWidth: ".infinity" }),
    ...(fills.height && { minHeight: minimum, maxHeight: ".infinity" }),
  });
  const opacity = Number(style.opacity ?? 1);
  const offset = [style.left, style.top].map((value) => lengthCode(value) ?? "0");
  return [
    ...(padding?.isEqual ? [`.padding(${top})`] : []),
    ...(padding && !padding.isEqual
      ? [`.padding(EdgeInsets(top: ${top}, leading: ${left}, bottom: ${bottom}, trailing: ${right}))`]
      : []),
    ...(frame ? [`.frame(${frame}${alignment ? `, alignment: ${alignment}` : ""})`] : []),
    ...(filled ? [`.frame(${filled}, alignment: ${alignment ?? (type === "image" ? ".center" : ".topLeading")})`] : []),
    ...paintModifiers(layer),
    ...(opacity < 1 ? [`.opacity(${numberCode(opacity)})`] : []),
    ...(isPlaced ? [`.offset(x: ${offset[0]}, y: ${offset[1]})`] : []),
  ];
}

function paintModifiers(layer: Pick<CodeLayer, "type" | "style" | "children">): string[] {
  const { type, style } = layer;
  const fills = mainFillColors(style);
  const gradient = fills.gradient && swiftGradient(fills.gradient, pxNumber(style.width) ?? undefined);
  const color = swiftColor(fills.color);
  const radius = cornerRadius(style);
  const roundedRectangle = (corner: number) =>
    `RoundedRectangle(cornerRadius: ${numberCode(corner)}, style: .continuous)`;
  const border = borderOf(style);
  const borderColor = swiftColor(border?.color);
  const shadow = firstShadowOf(style["box-shadow"]) ?? dropShadowOf(style.filter);
  const [x = 0, y = 0, blur = 0] = [shadow?.x, shadow?.y, shadow?.blur].map((value) => pxNumber(value) ?? 0);
  const shadowColor = swiftColor(shadow?.color) ?? "Color.black.opacity(0.15)";
  const isClipped = radius > 0 && clipsContent(layer);
  const backgroundShape = radius > 0 && !isClipped ? `, in: ${roundedRectangle(radius)}` : "";
  return [
    ...(gradient ? [`.background(${gradient}${backgroundShape})`] : []),
    ...(color ? [`.background(${color}${backgroundShape})`] : []),
    ...(isClipped ? [`.clipShape(${roundedRectangle(radius)})`] : type === "image" ? [".clipped()"] : []),
    ...(border && borderColor
      ? [`.overlay(${roundedRectangle(radius)}.stroke(${borderColor}, lineWidth: ${numberCode(border.width)}))`]
      : []),
    ...strokeRings(style).map((ring) => {
      const distance = ring.distance - ring.width / 2;
      const stroke = `${roundedRectangle(radius > 0 ? radius + distance : 0)}.stroke(${swiftColor(ring.color)}, lineWidth: ${numberCode(ring.width)})`;
      return `.overlay(${stroke}.padding(${numberCode(-distance)}))`;
    }),
    ...(shadow && !shadow.isInset
      ? [`.shadow(color: ${shadowColor}, radius: ${numberCode(blur / 2)}, x: ${numberCode(x)}, y: ${numberCode(y)})`]
      : []),
  ];
}

function swiftGradient({ type, angle, stops }: Gradient, width = 200): string | undefined {
  const colors = stops.map(({ color }) => swiftColor(color));
  if (colors.includes(undefined)) return undefined;
  const list = stops.map(({ at }, index) => `.init(color: ${colors[index]}, location: ${numberCode(at / 100)})`);
  const start = `stops: [${list.join(", ")}]`;
  if (type === "radial")
    return `RadialGradient(${start}, center: .center, startRadius: 0, endRadius: ${numberCode(width / 2)})`;
  if (type === "angular")
    return `AngularGradient(${start}, center: .center, angle: .degrees(${numberCode(angle - 90)}))`;
  const radians = (angle * Math.PI) / 180;
  const [dx, dy] = [Math.sin(radians) / 2, -Math.cos(radians) / 2];
  const unitPoint = (x: number, y: number) => `UnitPoint(x: ${numberCode(0.5 + x)}, y: ${numberCode(0.5 + y)})`;
  return `LinearGradient(${start}, startPoint: ${unitPoint(-dx, -dy)}, endPoint: ${unitPoint(dx, dy)})`;
}

function vectorView(layer: DesignNode, indent: string): string {
  const { paths, stretch } = fitVectorPaths(layer);
  const drawings = paths.flatMap((path) => {
    const outline = [`Path { p in`, ...parsePathData(path.d).map((command) => INDENT + pathCommand(command)), "}"];
    const fill = swiftColor(path.fill);
    const stroke = isPainted(path.stroke) ? swiftColor(path.stroke) : undefined;
    const rule = path.fillRule === "evenodd" ? ", style: FillStyle(eoFill: true)" : "";
    const line = namedArguments({
      lineWidth: numberCode(path.strokeWidth ?? 1),
      lineCap: path.strokeLinecap && `.${path.strokeLinecap}`,
      lineJoin: path.strokeLinejoin && `.${path.strokeLinejoin}`,
    });
    return [
      ...(fill ? [[...outline, `.fill(${fill}${rule})`]] : []),
      ...(stroke ? [[...outline, `.stroke(${stroke}, style: StrokeStyle(${line}))`]] : []),
    ];
  });
  const [first] = drawings;
  if (!first) return `${indent}Color.clear`;
  const indentLines = (lines: readonly string[], at: string) => lines.map((line) => at + line).join("\n");
  if (drawings.length === 1 && !stretch) return indentLines(first, indent);
  return codeBlock(
    "ZStack(alignment: .topLeading)",
    drawings.map((lines) => indentLines(lines, indent + INDENT)),
    indent,
  );
}

function pathCommand(command: PathCommand): string {
  const cgPoint = ({ x, y }: { x: number; y: number }) => `CGPoint(x: ${numberCode(x)}, y: ${numberCode(y)})`;
  switch (command.c) {
    case "M":
      return `p.move(to: ${cgPoint(command.p)})`;
    case "L":
      return `p.addLine(to: ${cgPoint(command.p)})`;
    case "C":
      return `p.addCurve(to: ${cgPoint(command.p)}, control1: ${cgPoint(command.c1)}, control2: ${cgPoint(command.c2)})`;
    case "Z":
      return "p.closeSubpath()";
  }
}

function callView(
  instance: CodeLayer,
  { name, arguments: values, style }: ComponentCall,
  indent: string,
  { tokens, around = ANYWHERE }: Scope,
): string {
  const list = values.map((argument) => `${argument.identifier}: ${argumentCode(argument, indent, tokens)}`);
  const fills = { width: style.width === "100%" || growthOf(style) > 0, height: style.height === "100%" };
  const modifiers = [
    ...layerModifiers({ type: "frame", style }, style.position === "absolute", fills),
    ...alignmentModifier(instance, around),
  ];
  return [`${indent}${name}(${list.join(", ")})`, ...modifiers.map((line) => indent + INDENT + line)].join("\n");
}

function argumentCode(argument: CallArgument, indent: string, tokens: TokenValues): string {
  switch (argument.kind) {
    case "show":
      return String(argument.value);
    case "slot":
      return `AnyView(\n${swiftView(argument.value, indent + INDENT, { tokens, parent: "column" })}\n${indent})`;
    case "color":
    case "size":
      return swiftValue(argument.value, tokens);
    case "style":
      return "";
    default:
      return swiftString(argument.value);
  }
}

/** Converts a colour or length to Swift code. */
export function swiftValue(css: string, tokens: TokenValues): string {
  const value = resolveTokens(css, tokens);
  return lengthCode(value) ?? swiftColor(value) ?? "0";
}
