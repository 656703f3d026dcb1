/* Writes text layers as SVG text, with the lines that the browser has laid out. */
import { attributeText } from "@shared/design/html/entities";
import type { DesignNode } from "@shared/design/types";
import { escapeText } from "@shared/values/escape-html";
import { leadingNumber } from "../../model/css-values";
import { FONT_VARIANTS, type Look } from "../measure/computed-look";
import type { RenderedLayer } from "../measure/rendered-layers";
import type { TextLine, TextRun } from "../measure/text-lines";
import { paddingBoxOf, type RoundedBox } from "./rounded-box";
import { backgroundLayers } from "./svg-background";
import type { SvgDefinitions } from "./svg-definitions";
import { dropShadow } from "./svg-effects";
import { gradientPaint } from "./svg-gradient";
import { parseSvgColor, type SvgAttributes, svgElement, svgNumber, svgPaintAttribute } from "./svg-text";

const NO_FILL: SvgAttributes = { fill: "none" };
const DEFAULT_FONT_SIZE = 16;
/** The distance between a list's marker and its text, as a multiple of the font size. */
const MARKER_GAP = 0.3;

export function isClippedToText(look: Look): boolean {
  return /\btext\b/.test(`${look["background-clip"]} ${look["-webkit-background-clip"]}`);
}

export function textSvg(
  layer: DesignNode,
  { look, lines = [], highlights = [] }: RenderedLayer,
  border: RoundedBox,
  definitions: SvgDefinitions,
): string | undefined {
  const cleaned = lines.map((line) => ({ ...line, runs: cleanRuns(line.runs) })).filter(({ runs }) => runs.length > 0);
  if (cleaned.length === 0) return undefined;
  const hasHighlight = highlights.some(({ color }) => parseSvgColor(color));
  const isRtl = look.direction === "rtl";
  // Programs that display SVG differ in where right-to-left text starts, but agree on its middle.
  const anchor = isRtl ? "middle" : anchorOf(look["text-align"]);
  const attributes: SvgAttributes = {
    "xml:space": "preserve",
    style: ["white-space:pre", ...fontVariants(look)].join(";"),
    ...fontAttributes(look),
    ...textFill(layer, look, border, definitions),
    ...textStroke(look),
    "text-anchor": anchor === "start" ? undefined : anchor,
    direction: isRtl ? "rtl" : undefined,
    filter: dropShadow(look["text-shadow"], definitions),
  };
  return `<text${attributeText(attributes)}>${cleaned.map((line) => lineSvg(line, look, anchor, hasHighlight)).join("")}</text>`;
}

function lineSvg(line: TextLine, look: Look, anchor: string, hasHighlight: boolean): string {
  const { left, right, baseline, runs, marker } = line;
  const x = { start: left, middle: (left + right) / 2, end: right }[anchor] ?? left;
  const y = svgNumber(baseline);
  const size = leadingNumber(look["font-size"]) ?? DEFAULT_FONT_SIZE;
  const gap = (look.direction === "rtl" ? MARKER_GAP : -MARKER_GAP) * size;
  const bullet =
    marker && svgElement("tspan", { x: svgNumber(marker.x + gap), y, "text-anchor": "end" }, escapeText(marker.text));
  const content = runs.map((run) => textRunSvg(run, look, hasHighlight)).join("");
  return (bullet ?? "") + svgElement("tspan", { x: svgNumber(x), y }, content);
}

/** With `hasFixedWidth`, the words stay on their highlights if a program replaces a missing font. */
function textRunSvg({ text, width, look }: TextRun, parent: Look, hasFixedWidth: boolean): string {
  const hasOwnColor = fillColor(look) !== fillColor(parent);
  const attributes = attributeText({
    ...fontAttributes(look, parent),
    style: fontVariants(look, parent).join(";") || undefined,
    ...(hasFixedWidth && width && { textLength: svgNumber(width), lengthAdjust: "spacingAndGlyphs" }),
    ...(hasOwnColor && (svgPaintAttribute("fill", fillColor(look)) ?? NO_FILL)),
  });
  return attributes ? `<tspan${attributes}>${escapeText(text)}</tspan>` : escapeText(text);
}

/**
 * Applies `text-transform`, and removes the space at the end of a line. Control characters, which texts copied from a
 * PDF may contain, are removed too: an XML file with one cannot be opened.
 */
function cleanRuns(runs: readonly TextRun[]): TextRun[] {
  const cleaned = runs.map((run) => ({
    ...run,
    text: withCase(run.text.replace(/[\n\r\t]/g, " ").replace(/\p{Cc}/gu, ""), run.look["text-transform"]),
  }));
  const last = cleaned.findLastIndex(({ text }) => text.trim() !== "");
  return cleaned.slice(0, last + 1).map((run, index) => {
    const text = index === last ? run.text.trimEnd() : run.text;
    return text === run.text ? run : { text, look: run.look };
  });
}

function withCase(text: string, transform: string | undefined): string {
  if (transform === "uppercase") return text.toUpperCase();
  if (transform === "lowercase") return text.toLowerCase();
  if (transform !== "capitalize") return text;
  return text.replace(/(^|[^\p{L}\p{N}'])(\p{L})/gu, (_match, before, letter) => before + letter.toUpperCase());
}

function anchorOf(align = "start"): "start" | "middle" | "end" {
  if (align === "center" || align === "-webkit-center") return "middle";
  return align === "right" || align === "end" || align === "-webkit-right" ? "end" : "start";
}

/** Returns the font attributes. With `parent`, only those that differ from it are included. */
function fontAttributes(look: Look, parent?: Look): SvgAttributes {
  const attributeValue = (property: string, usual?: string) => {
    const own = look[property];
    return own === (parent ? parent[property] : usual) ? undefined : own;
  };
  const spacing = attributeValue("letter-spacing", "normal");
  const decoration = attributeValue("text-decoration-line", "none");
  return {
    "font-family": attributeValue("font-family")?.replaceAll('"', "'"),
    "font-size": attributeValue("font-size"),
    "font-weight": attributeValue("font-weight", "400"),
    "font-style": attributeValue("font-style", "normal"),
    "letter-spacing": spacing === "normal" ? "0" : spacing,
    // Words cannot remove the line of their text, but some programs would understand "none" that way.
    "text-decoration": decoration === "none" ? undefined : decoration,
  };
}

/** Returns the CSS declarations for OpenType features. With `parent`, only those that differ from it are included. */
function fontVariants(look: Look, parent?: Look): string[] {
  return FONT_VARIANTS.flatMap((property) => {
    const value = look[property] ?? "normal";
    return value === (parent?.[property] ?? "normal") ? [] : [`${property}:${value}`];
  });
}

function fillColor(look: Look): string | undefined {
  return look["-webkit-text-fill-color"] ?? look.color;
}

function textFill(layer: DesignNode, look: Look, border: RoundedBox, definitions: SvgDefinitions): SvgAttributes {
  const plain = svgPaintAttribute("fill", fillColor(look)) ?? NO_FILL;
  if (!isClippedToText(look)) return plain;
  const [first] = backgroundLayers(layer, look);
  const gradient = first && gradientPaint(first.image, paddingBoxOf(border, look), definitions);
  if (gradient && gradient !== "nothing") return gradient;
  return svgPaintAttribute("fill", look["background-color"]) ?? plain;
}

function textStroke(look: Look): SvgAttributes | undefined {
  const width = leadingNumber(look["-webkit-text-stroke-width"]) ?? 0;
  const paint = width > 0 && svgPaintAttribute("stroke", look["-webkit-text-stroke-color"]);
  return paint ? { ...paint, "stroke-width": svgNumber(width) } : undefined;
}
