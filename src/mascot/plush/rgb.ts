import { mascotGradient } from "../colors";

/** An RGB colour with channels from 0 to 255, not rounded. */
export type Rgb = readonly [red: number, green: number, blue: number];

/** An HSL colour whose components are fractions from 0 to 1. */
type Hsl = readonly [hue: number, saturation: number, lightness: number];

export const WHITE: Rgb = [255, 255, 255];

export function parseHex(hex: string): Rgb {
  const channel = (index: number) => Number.parseInt(hex.slice(index, index + 2), 16);
  return [channel(1), channel(3), channel(5)];
}

export function cssColor([red, green, blue]: Rgb, opacity = 1): string {
  return `rgb(${Math.trunc(red)} ${Math.trunc(green)} ${Math.trunc(blue)} / ${opacity})`;
}

export function mixRgb(from: Rgb, to: Rgb, fraction: number): Rgb {
  const interpolate = (a: number, b: number) => a + (b - a) * fraction;
  return [interpolate(from[0], to[0]), interpolate(from[1], to[1]), interpolate(from[2], to[2])];
}

/** Multiplies a colour's saturation by a factor and adds a shift to its lightness. */
export function adjustHsl(color: Rgb, saturationFactor: number, lightnessShift: number): Rgb {
  const [hue, saturation, lightness] = hslOf(color);
  return rgbOf([hue, clampFraction(saturation * saturationFactor), clampFraction(lightness + lightnessShift)]);
}

export function hslOf(color: Rgb): Hsl {
  const [red, green, blue] = [color[0] / 255, color[1] / 255, color[2] / 255];
  const [max, min] = [Math.max(red, green, blue), Math.min(red, green, blue)];
  const [range, lightness] = [max - min, (max + min) / 2];
  if (range === 0) return [0, 0, lightness];
  const saturation = range / (1 - Math.abs(2 * lightness - 1));
  const sector =
    max === red ? (green - blue) / range + 6 : max === green ? (blue - red) / range + 2 : (red - green) / range + 4;
  return [(sector / 6) % 1, saturation, lightness];
}

function rgbOf([hue, saturation, lightness]: Hsl): Rgb {
  const reach = saturation * Math.min(lightness, 1 - lightness);
  const channel = (offset: number) => {
    const position = (offset + 12 * hue) % 12;
    return 255 * (lightness - reach * Math.max(-1, Math.min(position - 3, 9 - position, 1)));
  };
  return [channel(0), channel(8), channel(4)];
}

/** Returns the fur colour for a bot's colour. */
export function plushBase(botColor: string): Rgb {
  return adjustHsl(parseHex(mascotGradient(botColor)[1]), 1.05, 0.06);
}

function clampFraction(value: number): number {
  return Math.min(Math.max(value, 0), 1);
}
