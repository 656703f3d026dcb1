import { ASSET_SOURCE } from "@shared/design/folder-layout";
import { roundTo } from "@shared/design/values";
import { hasBorder, isTransparent, SIDES } from "./paint";
import type { ReadRecord } from "./read-record";

type Style = Record<string, string>;
type KeptStyle = ReadRecord["s"];

const MAX_REMOTE_SOURCE = 4000;
const MAX_INLINE_SOURCE = 200_000;
const MAX_VALUE = 2000;
const INLINE_IMAGE = /^data:image\/(?:png|jpe?g|gif|webp|avif|svg\+xml)[;,]/i;
const URL_FUNCTION = /url\((?:\s*"((?:\\.|[^"\\])*)"\s*|\s*'([^']*)'\s*|([^)]*))\)/gi;
const CORNERS = ["top-left", "top-right", "bottom-right", "bottom-left"];
/**
 * The colour that the browser uses for inset borders without a colour of their own, such as those of an `hr` element.
 */
const INSET_GREY = "rgb(238, 238, 238)";
const DEFAULT_FONT_SIZE = 16;
const NORMAL_LINE_HEIGHT = 1.3;

/** Parses the number at the start of a CSS value; 0 if there is none. */
export function numberOf(value = ""): number {
  return Number.parseFloat(value) || 0;
}

export function px(value: number): string {
  return `${Math.round(value)}px`;
}

/** Returns the URL if a board is allowed to load it. */
export function imageSource(address: string): string | undefined {
  if (ASSET_SOURCE.test(address)) return address;
  if (/^https:/i.test(address)) return address.length <= MAX_REMOTE_SOURCE ? address : undefined;
  return INLINE_IMAGE.test(address) && address.length <= MAX_INLINE_SOURCE ? address : undefined;
}

/** Returns the CSS value if a board can load all of its images. */
function backgroundImage(value = ""): string | undefined {
  if (value === "" || value === "none" || value.length > MAX_VALUE) return undefined;
  return urlsIn(value).every(imageSource) ? value : undefined;
}

export function urlsIn(value: string): string[] {
  return [...value.matchAll(URL_FUNCTION)].map(([, first, second, third]) => first ?? second ?? third?.trim() ?? "");
}

/** Returns the CSS declarations for a background image, if a board can load it. */
export function backgroundStyle(s: KeptStyle): Style {
  if (!backgroundImage(s["background-image"])) return {};
  const names = ["background-image", "background-size", "background-position", "background-repeat"];
  return Object.fromEntries(names.flatMap((name) => (s[name] ? [[name, s[name]]] : [])));
}

export function bordersOf(s: KeptStyle): { readonly left: number; readonly top: number; readonly right: number } {
  const widthOf = (side: "left" | "top" | "right") =>
    hasBorder(side, styleReader(s)) ? numberOf(s[`border-${side}-width`]) : 0;
  return { left: widthOf("left"), top: widthOf("top"), right: widthOf("right") };
}

function styleReader(s: KeptStyle): (property: string) => string {
  return (property) => s[property] ?? "";
}

/** Returns the CSS declarations for a box: its background, border and effects. */
export function boxStyle(s: KeptStyle): Style {
  const style: Style = {};
  const copy = (...names: string[]) => {
    for (const name of names) if (s[name]) style[name] = s[name];
  };
  const mask = s["mask-image"] || "none";
  // Without its mask, a small icon would appear as a filled rectangle.
  const hasLostMask = mask !== "none" && (!backgroundImage(mask) || urlsIn(mask).some((url) => /^https?:/i.test(url)));
  if (!hasLostMask && !fillsText(s)) {
    if (!isTransparent(s["background-color"] ?? "transparent")) copy("background-color");
    Object.assign(style, backgroundStyle(s));
    if (mask !== "none") copy("mask-image", "mask-size", "mask-position", "mask-repeat");
  }
  for (const side of SIDES) {
    if (!hasBorder(side, styleReader(s))) continue;
    const [width, line, color] = ["width", "style", "color"].map((part) => s[`border-${side}-${part}`]);
    const isGrey = line === "inset" && color === s.color;
    style[`border-${side}`] = [width, line, isGrey ? INSET_GREY : color].join(" ");
  }
  const radii = CORNERS.map((corner) => s[`border-${corner}-radius`] ?? "0px");
  if (radii.some((radius) => numberOf(radius) > 0)) style["border-radius"] = borderRadius(radii);
  if (s["box-shadow"] !== "none") copy("box-shadow");
  if (s.opacity && Number(s.opacity) < 1) style.opacity = `${Number(s.opacity)}`;
  copy("transform");
  if (s.filter !== "none" && !s.filter?.includes("url(")) copy("filter");
  if (clips(s)) style.overflow = "hidden";
  if (isPositioned(s) && s["z-index"] !== "auto") copy("z-index");
  return style;
}

/**
 * Returns the transparent borders of a box that consists only of borders. Pages draw triangles in this way, such as the
 * tips of speech bubbles. Without these borders, the box would be a rectangle.
 */
export function transparentBorders({ w, h, s }: ReadRecord): Style {
  const widthOf = (side: string) => numberOf(s[`border-${side}-width`]);
  const hasContent = w > widthOf("left") + widthOf("right") + 1 || h > widthOf("top") + widthOf("bottom") + 1;
  const sides = SIDES.filter((side) => !hasContent && widthOf(side) > 0 && !hasBorder(side, styleReader(s)));
  return Object.fromEntries(sides.map((side) => [`border-${side}`, `${widthOf(side)}px solid transparent`]));
}

/** Combines the radii of four corners into one CSS value. An elliptic corner has two radii, such as "10px 20px". */
function borderRadius(corners: readonly string[]): string {
  const axis = (index: number) => {
    const radii = corners.map((corner) => corner.split(" ").at(index) ?? corner);
    return new Set(radii).size === 1 ? radii[0] : radii.join(" ");
  };
  const [horizontal, vertical] = [axis(0), axis(-1)];
  return horizontal === vertical ? `${horizontal}` : `${horizontal} / ${vertical}`;
}

/**
 * Whether an element clips its content. That includes scroll containers, because content outside the scrolled area must
 * stay hidden.
 */
function clips(s: KeptStyle): boolean {
  return /hidden|clip|auto|scroll/.test(`${s["overflow-x"]} ${s["overflow-y"]}`);
}

export function isPositioned({ position = "static" }: KeptStyle): boolean {
  return position !== "static";
}

/** Whether an element's own box is visible. */
export function hasVisibleBox(s: KeptStyle): boolean {
  return Object.keys(boxStyle(s)).some((name) => name !== "z-index");
}

/** Whether the background shows only inside the letters, as in a headline with a gradient. */
function fillsText(s: KeptStyle): boolean {
  return /\btext\b/.test(s["background-clip"] ?? "") && backgroundImage(s["background-image"]) !== undefined;
}

/** Returns the style of an element inside `parent`, whose gradient also fills the element's transparent letters. */
export function withTextFill(s: KeptStyle, parent: KeptStyle): KeptStyle {
  if (!fillsText(parent) || fillsText(s) || hasVisibleBox(s) || !isTransparent(s.color ?? "")) return s;
  return { ...s, ...backgroundStyle(parent), "background-clip": "text" };
}

/**
 * Returns the style of an element inside `parent`. A line through the parent's text, such as that of an old price, also
 * crosses the element's text, unless the element floats, is positioned absolutely or is a block within a line.
 */
export function withLineThrough(s: KeptStyle, parent: KeptStyle): KeptStyle {
  const { position = "static", float = "none", display = "" } = s;
  const isSeparate = /absolute|fixed/.test(position) || float !== "none" || display.startsWith("inline-");
  if (isSeparate || !parent["text-decoration-line"]?.includes("line-through")) return s;
  return { ...s, "text-decoration-line": parent["text-decoration-line"] };
}

/** Returns the CSS declarations for text. `tighter` is added to the letter spacing to compensate for missing fonts. */
export function textStyle(s: KeptStyle, tighter = 0): Style {
  const style: Style = {};
  const copyUnless = (name: string, ...defaults: string[]) => {
    const value = s[name];
    if (value && !defaults.includes(value)) style[name] = value;
  };
  for (const name of ["color", "font-family", "font-size", "font-weight", "line-height"]) copyUnless(name);
  if (fillsText(s)) Object.assign(style, backgroundStyle(s), { "background-clip": "text", color: "transparent" });
  copyUnless("font-style", "normal");
  if (numberOf(s["letter-spacing"]) !== 0) copyUnless("letter-spacing");
  if (tighter < 0) {
    style["letter-spacing"] = `${roundTo(numberOf(s["letter-spacing"]) + tighter)}px`;
  }
  const isRtl = s.direction === "rtl";
  const align = isRtl ? { start: "right", end: "left" }[s["text-align"] ?? "start"] : undefined;
  if (align) style["text-align"] = align;
  else copyUnless("text-align", "start", "left", "-webkit-auto");
  copyUnless("direction", "ltr");
  copyUnless("writing-mode", "horizontal-tb");
  copyUnless("text-transform", "none");
  copyUnless("text-decoration-line", "none");
  if (s["white-space"]?.startsWith("pre")) copyUnless("white-space");
  return style;
}

/** Whether the record is a form field that never breaks its text into lines, whatever its height. */
export function isLineField({ t }: ReadRecord): boolean {
  return t === "input" || t === "select";
}

/** Whether the lines of a text run from top to bottom, as on a tab at the edge of a page. */
export function isVertical(s: KeptStyle): boolean {
  return (s["writing-mode"] ?? "horizontal-tb") !== "horizontal-tb";
}

/** Whether the text fits on one line. The board then prevents line breaks, in case its font is slightly wider. */
export function isOneLine(words: { readonly text: string; readonly height: number }, s: KeptStyle): boolean {
  const fontSize = numberOf(s["font-size"]) || DEFAULT_FONT_SIZE;
  const lineHeight = numberOf(s["line-height"]) || NORMAL_LINE_HEIGHT * fontSize;
  return words.height <= 1.5 * Math.max(lineHeight, fontSize) && !words.text.includes("\n");
}

/** Whether the element's `white-space` preserves repeated spaces, such as the indentation of code. */
export function keepsSpaces(s: KeptStyle): boolean {
  return /^pre(?!-line)/.test(s["white-space"] ?? "");
}

/** The height of the content box, without borders and padding. */
function innerHeight({ h, s }: ReadRecord): number {
  const around = ["border-top-width", "padding-top", "padding-bottom", "border-bottom-width"];
  return around.reduce((rest, name) => rest - numberOf(s[name]), h);
}

/**
 * Returns by how many pixels the lines of an inline text are taller than its box, which covers only the glyphs. The
 * result is negative if the line height is smaller than the glyphs.
 */
export function lineOverhang(record: ReadRecord): number {
  const inner = innerHeight(record);
  const lineHeight = numberOf(record.s["line-height"]);
  if (isVertical(record.s) || record.s.display !== "inline" || lineHeight === 0 || Math.abs(record.th - inner) > 1)
    return 0;
  const glyphHeight = NORMAL_LINE_HEIGHT * (numberOf(record.s["font-size"]) || DEFAULT_FONT_SIZE);
  const furtherLines = Math.max(0, Math.round((inner - glyphHeight) / lineHeight));
  return (1 + furtherLines) * lineHeight - inner;
}

/** Vertically centres a single line of text in its box, as browsers do in form fields and inline elements. */
export function centredLineStyle(record: ReadRecord): Style {
  return isLineField(record) || lineOverhang(record) !== 0 ? { "line-height": px(innerHeight(record)) } : {};
}

/** Returns the padding, with the widths of transparent borders. Without them, the items of a menu would not align. */
export function paddingStyle(s: KeptStyle): Style {
  const style: Style = {};
  for (const side of SIDES) {
    const line = s[`border-${side}-style`] ?? "none";
    const hasClearBorder = line !== "none" && line !== "hidden" && !hasBorder(side, styleReader(s));
    const border = hasClearBorder ? numberOf(s[`border-${side}-width`]) : 0;
    const padding = numberOf(s[`padding-${side}`]) + border;
    if (padding > 0) style[`padding-${side}`] = `${roundTo(padding)}px`;
  }
  return style;
}
