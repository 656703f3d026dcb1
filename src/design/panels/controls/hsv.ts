import { hexColor } from "@shared/design/shader";

/** A colour with its hue in degrees, and its saturation and value from 0 to 1. */
export interface Hsv {
  readonly h: number;
  readonly s: number;
  readonly v: number;
}

/** Parses a colour of three or six hexadecimal digits, with or without "#". */
export function hexToHsv(text: string | null | undefined): Hsv | null {
  const hex = hexColor(text?.trim().replace(/^#?/, "#"));
  if (!hex) return null;
  const channel = (offset: number) => Number.parseInt(hex.slice(offset, offset + 2), 16) / 255;
  const [r, g, b] = [channel(1), channel(3), channel(5)];
  const max = Math.max(r, g, b);
  const spread = max - Math.min(r, g, b);
  if (spread === 0) return { h: 0, s: 0, v: max };

  let sector = (r - g) / spread + 4;
  if (max === r) sector = (g - b) / spread;
  else if (max === g) sector = (b - r) / spread + 2;
  return { h: (sector * 60 + 360) % 360, s: spread / max, v: max };
}

export function hsvToHex({ h, s, v }: Hsv): string {
  const channels = [5, 3, 1].map((n) => {
    const k = (n + h / 60) % 6;
    return Math.round(255 * (v - v * s * Math.max(0, Math.min(k, 4 - k, 1))));
  });
  return `#${channels.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`;
}
