/* Formats numbers, colours and elements for SVG documents. */
import { attributeText } from "@shared/design/html/entities";
import { roundTo } from "@shared/design/values";
import { hexOf } from "../../model/hex-color";
import { readColor } from "../../model/paint/colors";

/** Attributes in the order in which they are written. Undefined ones are left out. */
export type SvgAttributes = Readonly<Record<string, string | number | undefined>>;

/** Rounds a coordinate or size. */
export function svgNumber(value: number): number {
  return roundTo(value, 2) + 0; // Adding 0 turns -0 into 0.
}

/** Rounds a fraction, such as an opacity or the offset of a colour stop. */
export function svgShare(value: number): number {
  return roundTo(value, 3) + 0;
}

/** Writes an element. `content` is markup, so it is not escaped. */
export function svgElement(name: string, attributes: SvgAttributes, content = ""): string {
  const start = `<${name}${attributeText(attributes)}`;
  return content ? `${start}>${content}</${name}>` : `${start}/>`;
}

/** Writes a group with one item per line. */
export function svgGroup(attributes: SvgAttributes, items: readonly string[]): string {
  return svgElement("g", attributes, `\n${items.join("\n")}\n`);
}

export interface SvgColor {
  readonly color: string;
  readonly opacity: number;
}

const NO_COLOR = /^(?:none|transparent|initial|inherit)?$/i;

/** Parses a colour; undefined for a transparent one. */
export function parseSvgColor(text = ""): SvgColor | undefined {
  const parsed = parseChannels(text.trim());
  return parsed && parsed.opacity > 0 ? parsed : undefined;
}

/** Like `parseSvgColor`, but also returns the channels of a transparent colour, because a gradient may fade to it. */
export function parseChannels(text: string): SvgColor | undefined {
  if (NO_COLOR.test(text)) return undefined;
  const [red, green, blue, alpha = 1] = readColor(text) ?? [];
  if (red === undefined) return { color: text, opacity: 1 };
  return { color: hexOf([red, green, blue]), opacity: svgShare(alpha) };
}

/** Returns the attributes that paint with a colour; undefined for a transparent one. */
export function svgPaintAttribute(kind: "fill" | "stroke", text: string | undefined): SvgAttributes | undefined {
  const paint = parseSvgColor(text);
  return paint && { [kind]: paint.color, [`${kind}-opacity`]: paint.opacity < 1 ? paint.opacity : undefined };
}
