import { roundTo } from "@shared/design/values";
import { readColor } from "./paint/colors";

/**
 * Converts a colour to "#rrggbb", without its alpha. Undefined for a transparent colour, and for a value that is not a
 * colour on its own.
 */
export function toHexColor(color: string | undefined): string | undefined {
  const [red, green, blue, alpha] = readColor(color) ?? [];
  if (red === undefined || (alpha === 0 && !color?.trim().startsWith("#"))) return undefined;
  return hexOf([red, green, blue]);
}

/** Adds the "#" to a hexadecimal colour that was typed or copied without it. */
export function withHash(color: string): string {
  return /^(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(color) ? `#${color}` : color;
}

/** Formats colour channels from 0 to 255 as "#rrggbb". */
export function hexOf(channels: readonly (number | undefined)[]): string {
  const digits = channels.map((channel = 0) => Math.min(255, Math.round(channel)).toString(16).padStart(2, "0"));
  return `#${digits.join("")}`;
}

/** Adds the alpha of `previous` to a "#rrggbb" colour, unless it is 0, which would make the new colour invisible. */
export function withAlphaOf(previous: string, hex: string): string {
  const text = previous.trim().toLowerCase();
  if (/^#[\da-f]{6}(?!00)[\da-f]{2}$/.test(text)) return hex + text.slice(7);
  const alpha = readColor(text)?.[3] ?? 1;
  if (alpha === 0 || alpha === 1) return hex;
  const written = /[,/]\s*([\d.]+%?)\s*\)$/.exec(text)?.[1] ?? roundTo(alpha);
  const channels = [1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16));
  return `rgba(${channels.join(", ")}, ${written})`;
}
