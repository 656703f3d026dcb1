/* How numbers, colours and elements are written in an SVG document. */
import { attributeText } from "@shared/design/html/entities";
import { roundTo } from "@shared/design/values";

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
const RGB = /^rgba?\(\s*([\d.]+)[\s,]+([\d.]+)[\s,]+([\d.]+)\s*(?:[,/]\s*([\d.]+)(%?)\s*)?\)$/i;
const HEX = /^#(?:[0-9a-f]{3,4}|[0-9a-f]{6}|[0-9a-f]{8})$/i;

/** Undefined for a colour that paints nothing. Colours other than RGB are left to the reader of the file. */
export function parseSvgColor(text = ""): SvgColor | undefined {
  const parsed = parseChannels(text.trim());
  return parsed && parsed.opacity > 0 ? parsed : undefined;
}

/** Like `parseSvgColor`, but keeps the channels of a transparent colour, which a gradient may fade to. */
export function parseChannels(text: string): SvgColor | undefined {
  if (NO_COLOR.test(text)) return undefined;
  const [, red, green, blue, alpha = "1", percent] = RGB.exec(text) ?? [];
  if (red && green && blue) {
    const hex = [red, green, blue].map((channel) =>
      Math.min(255, Math.round(Number(channel)))
        .toString(16)
        .padStart(2, "0"),
    );
    const opacity = svgShare(Math.min(1, Number(alpha) / (percent ? 100 : 1)));
    return { color: `#${hex.join("")}`, opacity };
  }
  if (!HEX.test(text)) return { color: text, opacity: 1 };
  const digits = text.slice(1).toLowerCase();
  const full = digits.length <= 4 ? digits.replace(/./g, "$&$&") : digits;
  const opacity = full.length === 8 ? svgShare(Number.parseInt(full.slice(6), 16) / 255) : 1;
  return { color: `#${full.slice(0, 6)}`, opacity };
}

/** The attributes that paint with a colour; undefined if it paints nothing. */
export function paintAttributes(kind: "fill" | "stroke", text: string | undefined): SvgAttributes | undefined {
  const paint = parseSvgColor(text);
  return paint && { [kind]: paint.color, [`${kind}-opacity`]: paint.opacity < 1 ? paint.opacity : undefined };
}
