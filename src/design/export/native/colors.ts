import { roundTo } from "@shared/design/values";
import { parameterOf } from "../code-layer";

/** Red, green and blue from 0 to 255, and alpha from 0 to 1. */
export type Rgba = readonly [red: number, green: number, blue: number, alpha: number];

const NAMED: Readonly<Record<string, Rgba>> = { white: [255, 255, 255, 1], black: [0, 0, 0, 1] };
const HEX = /^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/;
const RGB = /^rgba?\(\s*([\d.]+)[\s,]+([\d.]+)[\s,]+([\d.]+)\s*(?:[,/]\s*([\d.]+)(%?)\s*)?\)$/;

export function parseCssColor(color: string | null | undefined): Rgba | undefined {
  const text = color?.trim().toLowerCase() ?? "";
  if (Object.hasOwn(NAMED, text)) return NAMED[text];
  if (HEX.test(text)) {
    const digits = text.length < 7 ? text.slice(1).replace(/./g, "$&$&") : text.slice(1);
    const [red = 0, green = 0, blue = 0, alpha = 255] = (digits.match(/../g) ?? []).map((pair) =>
      Number.parseInt(pair, 16),
    );
    return [red, green, blue, alpha / 255];
  }
  const [, red, green, blue, alpha = "1", percent] = RGB.exec(text) ?? [];
  if (!red) return undefined;
  return [Number(red), Number(green), Number(blue), Number(alpha) / (percent ? 100 : 1)];
}

export function swiftColor(color: string | null | undefined): string | undefined {
  const rgba = parseCssColor(color);
  if (!rgba) return parameterOf(color ?? undefined);
  const [red, green, blue] = rgba.map((channel) => roundTo(channel / 255));
  const opacity = rgba[3] < 1 ? `, opacity: ${roundTo(rgba[3])}` : "";
  return `Color(red: ${red}, green: ${green}, blue: ${blue}${opacity})`;
}

export function composeColor(color: string | null | undefined): string | undefined {
  const rgba = parseCssColor(color);
  if (!rgba) return parameterOf(color ?? undefined);
  const [red, green, blue, alpha] = rgba;
  const digits = [alpha * 255, red, green, blue].map((channel) => Math.round(channel).toString(16).padStart(2, "0"));
  return `Color(0x${digits.join("").toUpperCase()})`;
}
