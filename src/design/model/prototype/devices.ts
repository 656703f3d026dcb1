import { clamp } from "@shared/values/clamp";
import type { Size } from "../geometry";

export type Device = "phone" | "tablet" | "browser";

/** The maximum height of each device's screen, as a multiple of its width. */
const MAX_ASPECT: Readonly<Record<Device, number>> = { phone: 2.3, tablet: 1.45, browser: 0.66 };
const MIN_SCALE = 0.05;

export function presentDevice(width: number): Device {
  if (width <= 500) return "phone";
  return width <= 1100 ? "tablet" : "browser";
}

/** Returns the part of a board that is visible at a time on its device. */
export function presentViewport({ width, height }: Size): Size & { readonly scrolls: boolean } {
  const tallest = Math.round(width * MAX_ASPECT[presentDevice(width)]);
  return { width, height: Math.min(height, tallest), scrolls: height > tallest };
}

/**
 * Returns the size of the device frame around a screen: its thickness at the top and on the other sides, and its corner
 * radius.
 */
export function deviceInsets(device: Device, width: number): { top: number; side: number; radius: number } {
  if (device === "browser") return { top: 40, side: 1, radius: 10 };
  const side = Math.round(device === "phone" ? Math.max(10, width * 0.035) : Math.max(14, width * 0.025));
  return { top: side, side, radius: Math.round(width * (device === "phone" ? 0.14 : 0.05)) };
}

/** Returns the scale at which the content fits into the area. It is at most 1, so content is never enlarged. */
export function fitScale(content: Size, area: Size, margin: number): number {
  const scale = Math.min((area.width - 2 * margin) / content.width, (area.height - 2 * margin) / content.height);
  return clamp(scale, MIN_SCALE, 1);
}
