import { createContext, fillBlurred, type Layer, type Region, showRegion } from "./canvas";
import { distanceTransform } from "./distance-transform";
import { drawFur, FULL_RESOLUTION, type FurOptions, type Surface } from "./fur";
import { adjustHsl, mixRgb, type Rgb, WHITE } from "./rgb";

export type Vector = readonly [x: number, y: number, z: number];

export interface ShadeOptions {
  readonly color: Rgb;
  /** The distance from the outline, in units, over which the surface rises to its full height. */
  readonly puff: number;
  /** The radius by which the outline's corners are rounded, in units. */
  readonly round?: number;
  /** The direction towards the light. */
  readonly light: Vector;
  readonly fur: FurOptions;
}

/** Renders a flat shape as a soft, lit and furry one. The region must have a margin for fur around the shape. */
export function shadeShape(
  shape: Path2D,
  region: Region,
  { pixelsPerUnit, resolution }: { readonly pixelsPerUnit: number; readonly resolution: number },
  { color, puff, round = 0, light, fur }: ShadeOptions,
): Layer {
  const context = createContext(region.width * pixelsPerUnit, region.height * pixelsPerUnit, true);
  const { width, height } = context.canvas;
  showRegion(context, region, pixelsPerUnit);
  context.fillStyle = "#fff";
  if (round) fillBlurred(context, shape, { color: "#fff", radius: round * pixelsPerUnit });
  else context.fill(shape);

  const pixels = context.getImageData(0, 0, width, height);
  const surface = lightSurface(pixels, { color, puff: puff * pixelsPerUnit, light });
  const layer = { image: context.canvas, ...region, width: width / pixelsPerUnit, height: height / pixelsPerUnit };
  if (!surface) return layer;
  context.putImageData(pixels, 0, 0);
  addGloss(context, surface);
  drawFur(context, surface, fur, resolution / FULL_RESOLUTION);
  return layer;
}

/** Replaces the mask in `pixels` with the lit surface. Returns undefined if the mask is empty. */
function lightSurface(
  { data, width, height }: ImageData,
  { color, puff, light }: Pick<ShadeOptions, "color" | "puff" | "light">,
): Surface | undefined {
  const inside = new Uint8Array(width * height);
  const bounds = { x0: width, y0: height, x1: -1, y1: -1 };
  let insideCount = 0;
  for (let pixel = 0; pixel < inside.length; pixel++) {
    if ((data[4 * pixel + 3] ?? 0) <= 127) continue;
    inside[pixel] = 1;
    insideCount += 1;
    const [x, y] = [pixel % width, Math.trunc(pixel / width)];
    bounds.x0 = Math.min(bounds.x0, x);
    bounds.x1 = Math.max(bounds.x1, x);
    bounds.y0 = Math.min(bounds.y0, y);
    bounds.y1 = y;
  }
  if (insideCount === 0) return undefined;

  // The surface rises from the outline in a quarter circle and is flat further inside.
  const heights = distanceTransform(inside, width, height).map(
    (distance) => puff * Math.sqrt(1 - (1 - Math.min(distance / puff, 1)) ** 2),
  );
  const normalX = new Float32Array(inside.length);
  const normalY = new Float32Array(inside.length);
  const colors = new Uint8ClampedArray(3 * inside.length);
  const colorOf = createLighting(color, light);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const pixel = y * width + x;
      const opacity = Math.min(Math.max(((data[4 * pixel + 3] ?? 0) - 70) / 110, 0), 1);
      data[4 * pixel + 3] = 255 * opacity;
      if (opacity === 0) continue;
      const slopeX = ((heights[pixel + 1] ?? 0) - (heights[pixel - 1] ?? 0)) / 2;
      const slopeY = ((heights[pixel + width] ?? 0) - (heights[pixel - width] ?? 0)) / 2;
      const length = Math.hypot(slopeX, slopeY, 1);
      normalX[pixel] = -slopeX / length;
      normalY[pixel] = -slopeY / length;
      const lit = colorOf(-slopeX / length, -slopeY / length, 1 / length);
      colors.set(lit, 3 * pixel);
      data.set(colors.subarray(3 * pixel, 3 * pixel + 3), 4 * pixel);
    }
  }
  return { width, height, inside, insideCount, bounds, normalX, normalY, colors };
}

/**
 * Returns a function that computes a colour from a surface normal. It is darker away from the light, and paler towards
 * the outline.
 */
function createLighting(color: Rgb, light: Vector): (x: number, y: number, z: number) => Rgb {
  const length = Math.hypot(...light);
  const [lightX, lightY, lightZ] = [light[0] / length, light[1] / length, light[2] / length];
  const shadow = adjustHsl(color, 1.15, -0.2);
  const lit = adjustHsl(color, 0.9, 0.07);
  const rim = mixRgb(color, WHITE, 0.5);
  return (x, y, z) => {
    const diffuse = x * lightX + y * lightY + z * lightZ;
    const brightness = Math.min(Math.max((diffuse + 0.55) / 1.55, 0), 1) ** 1.25;
    return mixRgb(mixRgb(shadow, lit, brightness), rim, 0.32 * (1 - z) ** 2.4);
  };
}

/** Brightens the upper left of a surface and darkens its lower half. */
function addGloss(context: CanvasRenderingContext2D, { bounds: { x0, y0, x1, y1 }, width, height }: Surface): void {
  const [across, down] = [x1 - x0, y1 - y0];
  const highlight = context.createRadialGradient(
    x0 + 0.35 * across,
    y0 + 0.25 * down,
    0,
    x0 + 0.35 * across,
    y0 + 0.25 * down,
    Math.max(0.7 * across, 1),
  );
  highlight.addColorStop(0, "rgb(255 255 255 / 0.16)");
  highlight.addColorStop(1, "rgb(255 255 255 / 0)");
  const shade = context.createLinearGradient(0, y0 + 0.5 * down, 0, y1);
  shade.addColorStop(0, "rgb(0 0 0 / 0)");
  shade.addColorStop(1, "rgb(0 0 0 / 0.18)");
  context.save();
  context.resetTransform();
  context.globalCompositeOperation = "source-atop";
  for (const style of [highlight, shade]) {
    context.fillStyle = style;
    context.fillRect(0, 0, width, height);
  }
  context.restore();
}
