/* How numbers, colours and elements are written in an SVG document. */
import { attributeText } from "@shared/design/html/entities";
import { roundTo } from "@shared/design/values";
import { hexOf } from "../../model/hex-color";
import { readColor } from "../../model/paint/colors";

/** Written in their order; a missing value leaves the attribute out. */
export type SvgAttributes = Readonly<Record<string, string | number | undefined>>;

/** For coordinates and sizes. */
export function svgNumber(value: number): number {
  return roundTo(value, 2) + 0; // Adding 0 turns -0 into 0.
}

/** For shares, such as opacities and stop offsets. */
export function svgShare(value: number): number {
  return roundTo(value, 3) + 0;
}

/** `content` is markup. */
export function svgElement(name: string, attributes: SvgAttributes, content = ""): string {
  const start = `<${name}${attributeText(attributes)}`;
  return content ? `${start}>${content}</${name}>` : `${start}/>`;
}

/** A group with one item per line. */
export function svgGroup(attributes: SvgAttributes, items: readonly string[]): string {
  return svgElement("g", attributes, `\n${items.join("\n")}\n`);
}

export interface SvgColor {
  readonly color: string;
  readonly opacity: number;
}

const NO_COLOR = /^(?:none|transparent|initial|inherit)?$/i;

/** Undefined for a colour that paints nothing. */
export function parseSvgColor(text = ""): SvgColor | undefined {
  const parsed = parseChannels(text.trim());
  return parsed && parsed.opacity > 0 ? parsed : undefined;
}

/** Like `parseSvgColor`, but keeps the channels of a transparent colour, which a gradient may fade to. */
export function parseChannels(text: string): SvgColor | undefined {
  if (NO_COLOR.test(text)) return undefined;
  const [red, green, blue, alpha = 1] = readColor(text) ?? [];
  if (red === undefined) return { color: text, opacity: 1 };
  return { color: hexOf([red, green, blue]), opacity: svgShare(alpha) };
}

/** The attributes that paint with a colour; undefined if it paints nothing. */
export function svgPaintAttribute(kind: "fill" | "stroke", text: string | undefined): SvgAttributes | undefined {
  const paint = parseSvgColor(text);
  return paint && { [kind]: paint.color, [`${kind}-opacity`]: paint.opacity < 1 ? paint.opacity : undefined };
}
