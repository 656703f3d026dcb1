import type { Device } from "@shared/design/device-screen";
import { clamp } from "@shared/values/clamp";
import type { Size } from "../geometry";

const MIN_SCALE = 0.05;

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
