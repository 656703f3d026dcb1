import type { DesignArtboard } from "./types";

export type Device = "phone" | "tablet" | "browser";
export type BoardSize = Pick<DesignArtboard, "width" | "height">;

/** The maximum height of each device's screen, as a multiple of its width. */
const MAX_ASPECT: Readonly<Record<Device, number>> = { phone: 2.3, tablet: 1.45, browser: 0.66 };

export function presentDevice(width: number): Device {
  if (width <= 500) return "phone";
  return width <= 1100 ? "tablet" : "browser";
}

/** Returns the part of a board that is visible at a time on its device. */
export function presentViewport({ width, height }: BoardSize): BoardSize & { readonly scrolls: boolean } {
  const tallest = Math.round(width * MAX_ASPECT[presentDevice(width)]);
  return { width, height: Math.min(height, tallest), scrolls: height > tallest };
}
