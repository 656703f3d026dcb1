/*
 * What an SVG drawing looks like may depend on the page: on its style sheets, inherited colours, and symbols elsewhere.
 * All of that is written into a copy of the drawing.
 */

import type { PageBox } from "../page-snapshot";
import { externalSymbol } from "./external-symbols";

const SVG = "http://www.w3.org/2000/svg";
const XLINK = "http://www.w3.org/1999/xlink";
const MAX_MARKUP = 2_000_000;
/** Larger drawings, such as maps, are copied without computed styles. */
const MAX_ELEMENTS = 2000;

/** The initial values of SVG paint properties. */
const PAINT_DEFAULT = [
  ["fill", "rgb(0, 0, 0)"],
  ["stroke", "none"],
  ["stop-color", "rgb(0, 0, 0)"],
  ["stroke-width", "1px"],
  ["stroke-linecap", "butt"],
  ["stroke-linejoin", "miter"],
] as const;
const TEXT_LOOK = ["font-family", "font-size", "font-weight", "font-style", "letter-spacing"];
const TEXT_TAGS = ["text", "tspan", "textPath"];
/** CSS properties that are removed from the copy, because the drawing's layer on the board has them. */
const BOX_PROPERTIES = [
  ...[
    "width",
    "height",
    "margin",
    "padding",
    "border",
    "border-radius",
    "background",
    "box-shadow",
    "opacity",
    "filter",
  ],
  ...["transform", "translate", "rotate", "scale"],
];

/** The attributes of a symbol that its copies do not get. The others may set the paint of its shapes. */
const NOT_OF_SYMBOL = /^(?:id|class|x|y|width|height|xmlns.*)$/;

/** Returns self-contained markup of an SVG drawing with the size of `box`, or undefined if it is too long. */
export function drawingMarkup(drawing: SVGSVGElement, box: PageBox): string | undefined {
  const copy = drawing.cloneNode(true) as SVGSVGElement;
  writePaint(drawing, copy);
  for (const use of copy.querySelectorAll("use")) inlineSymbol(use, drawing);
  for (const element of copy.querySelectorAll("script, foreignObject")) element.remove();
  for (const property of BOX_PROPERTIES) copy.style.removeProperty(property);
  for (const name of ["opacity", "transform"]) copy.removeAttribute(name);
  const style = getComputedStyle(drawing);
  const sum = (...lengths: string[]) => lengths.reduce((total, length) => total + (Number.parseFloat(length) || 0), 0);
  copy.setAttribute("width", `${Math.round(box.w - sum(style.paddingLeft, style.paddingRight))}`);
  copy.setAttribute("height", `${Math.round(box.h - sum(style.paddingTop, style.paddingBottom))}`);
  const markup = new XMLSerializer().serializeToString(copy).replace(/currentcolor/gi, style.color);
  return markup.length <= MAX_MARKUP ? markup : undefined;
}

/** Writes the computed paint and font properties onto the copy, unless its own markup already specifies them. */
function writePaint(drawing: SVGSVGElement, copy: SVGSVGElement): void {
  const originals = [drawing, ...drawing.querySelectorAll<SVGElement>("*")];
  const copies = [copy, ...copy.querySelectorAll<SVGElement>("*")];
  if (originals.length !== copies.length || originals.length > MAX_ELEMENTS) return;
  const styles = new Map(originals.map((element) => [element, getComputedStyle(element)]));
  for (const [index, element] of originals.entries()) {
    const target = copies[index];
    const style = styles.get(element);
    if (!target?.style || !style) continue;
    const parentStyle = styles.get(element.parentElement as unknown as SVGElement);
    for (const [property, initial] of PAINT_DEFAULT) {
      if (property === "stop-color" && element.localName !== "stop") continue;
      const value = style.getPropertyValue(property);
      const own = element.getAttribute(property) || element.style.getPropertyValue(property);
      const inherited = property === "stop-color" ? undefined : parentStyle?.getPropertyValue(property);
      if (value && !isAlreadyPainted({ value, own, inherited, initial })) target.style.setProperty(property, value);
    }
    for (const { name, value } of element.attributes) {
      if (!/var\(/i.test(value) || ["fill", "stroke", "stop-color", "style", "class", "id"].includes(name)) continue;
      const resolved = style.getPropertyValue(name);
      if (resolved) target.setAttribute(name, resolved);
    }
    if (!TEXT_TAGS.includes(element.localName)) continue;
    for (const property of TEXT_LOOK) target.style.setProperty(property, style.getPropertyValue(property));
  }
}

interface Paint {
  readonly value: string;
  /** The value in the element's own markup. */
  readonly own: string;
  readonly inherited: string | undefined;
  readonly initial: string;
}

/** Whether the copy already renders with this paint, so that it need not be written. */
function isAlreadyPainted({ value, own, inherited, initial }: Paint): boolean {
  if (own) return !/var\(|currentcolor/i.test(own) && sameColour(own, value);
  return inherited === undefined ? sameColour(value, initial) : inherited === value;
}

let parser: CanvasRenderingContext2D | null | undefined;

function sameColour(first: string, second: string): boolean {
  if (first.trim() === second.trim()) return true;
  parser ??= document.createElement("canvas").getContext("2d");
  const parsed = [first, second].map((color) => {
    if (!parser) return color;
    parser.fillStyle = "#010203";
    parser.fillStyle = color; // An invalid colour is ignored.
    return parser.fillStyle;
  });
  return parsed[0] !== "#010203" && parsed[0] === parsed[1];
}

/** Replaces a `use` element by a copy of the symbol that it references. */
function inlineSymbol(use: SVGUseElement, drawing: SVGSVGElement): void {
  const reference = (use.getAttribute("href") ?? use.getAttributeNS(XLINK, "href") ?? "").trim();
  const target = reference.startsWith("#") ? symbolInPage(reference.slice(1), drawing) : externalSymbol(reference);
  if (!target) return;
  const group = document.createElementNS(SVG, "g");
  for (const name of ["style", "fill", "stroke", "opacity"]) copyAttribute(use, group, name);
  const [x, y] = ["x", "y"].map((name) => Number.parseFloat(use.getAttribute(name) ?? "") || 0);
  const transform = [use.getAttribute("transform"), (x || y) && `translate(${x} ${y})`].filter(Boolean).join(" ");
  if (transform) group.setAttribute("transform", transform);
  if (target.localName !== "symbol" && target.localName !== "svg") group.append(target.cloneNode(true));
  else {
    // Use a nested `svg`, which scales the symbol to the size of the reference.
    const view = document.createElementNS(SVG, "svg");
    for (const name of target.getAttributeNames()) if (!NOT_OF_SYMBOL.test(name)) copyAttribute(target, view, name);
    for (const name of ["width", "height"]) copyAttribute(use, view, name);
    view.append(...[...target.childNodes].map((node) => node.cloneNode(true)));
    group.append(view);
  }
  use.replaceWith(group);
}

function symbolInPage(id: string, drawing: SVGSVGElement): Element | null {
  const root = drawing.getRootNode();
  return (root instanceof ShadowRoot && root.getElementById(id)) || document.getElementById(id);
}

function copyAttribute(from: Element, to: Element, name: string): void {
  const value = from.getAttribute(name);
  if (value !== null) to.setAttribute(name, value);
}
