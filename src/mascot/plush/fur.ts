import { valueNoise, xorshift32 } from "./noise";
import { cssColor, type Rgb } from "./rgb";

export interface FurOptions {
  /** The length of a strand, in pixels of a body that is baked at `FULL_RESOLUTION`. */
  readonly length: number;
  readonly density: number;
  /** How much the brightness differs between strands. */
  readonly variation: number;
  /** The seed of the random strands. Equal seeds give equal fur. */
  readonly seed: number;
}

/** A lit surface, with one entry per pixel. */
export interface Surface {
  readonly width: number;
  readonly height: number;
  readonly inside: Uint8Array;
  readonly insideCount: number;
  readonly bounds: { readonly x0: number; readonly y0: number; readonly x1: number; readonly y1: number };
  /** The horizontal and vertical components of the surface normals. */
  readonly normalX: Float32Array;
  readonly normalY: Float32Array;
  /** The colours, as three channels per pixel. */
  readonly colors: Uint8ClampedArray;
}

interface Strand {
  readonly x: number;
  readonly y: number;
  readonly angle: number;
  readonly length: number;
  readonly brightness: number;
  /** How far before (`x`, `y`) the strand starts. It ends `length` after that point. */
  readonly root: number;
}

/** The resolution of the largest bodies. The lengths of strands are given for it. */
export const FULL_RESOLUTION = 640;

/**
 * Draws fur onto a surface. `detail` is the surface's resolution as a fraction of `FULL_RESOLUTION`, so that fur looks
 * alike at every size.
 */
export function drawFur(context: CanvasRenderingContext2D, surface: Surface, fur: FurOptions, detail: number): void {
  const random = xorshift32(fur.seed);
  const strands = createStrandGroups(surface);
  growStrandsInside(surface, fur, detail, random, strands.add);
  growStrandsAlongEdge(surface, fur, detail, random, strands.add);
  context.save();
  context.resetTransform();
  context.lineCap = "round";
  context.lineWidth = Math.max(0.7, 1.05 * detail);
  context.globalAlpha = 0.82;
  strands.drawStrands(context);
  context.restore();
}

/** Covers the surface with swirling strands that point outwards and slightly down. */
function growStrandsInside(
  { width, inside, insideCount, bounds, normalX, normalY }: Surface,
  { length: fullLength, density, variation }: FurOptions,
  detail: number,
  random: () => number,
  addStrand: (strand: Strand) => void,
): void {
  const length = fullLength * detail;
  const noiseScale = 0.02 / detail;
  const wanted = Math.round((insideCount * density) / Math.max(length, 1));
  let grown = 0;
  for (let attempt = 0; attempt < 4 * wanted && grown < wanted; attempt++) {
    const x = bounds.x0 + random() * (bounds.x1 - bounds.x0 + 1);
    const y = bounds.y0 + random() * (bounds.y1 - bounds.y0 + 1);
    const pixel = Math.trunc(y) * width + Math.trunc(x);
    if (!inside[pixel]) continue;
    const [noiseX, noiseY] = [x * noiseScale, y * noiseScale];
    const dx = 2.4 * (normalX[pixel] ?? 0) + (valueNoise(noiseX, noiseY) - 0.5) * 1.3;
    const dy = 2.4 * (normalY[pixel] ?? 0) + 0.6 + (valueNoise(noiseX + 40, noiseY + 40) - 0.5) * 1.3;
    addStrand({
      x,
      y,
      angle: Math.atan2(dy, dx) + (random() - 0.5) * 0.55,
      length: length * (0.5 + 0.8 * random()),
      brightness: 1 - variation / 2 + variation * random(),
      root: 0,
    });
    grown += 1;
  }
}

/** Draws strands along the outline, which makes the edge fuzzy. */
function growStrandsAlongEdge(
  surface: Surface,
  { length: fullLength, density }: FurOptions,
  detail: number,
  random: () => number,
  add: (strand: Strand) => void,
): void {
  const { width, normalX, normalY } = surface;
  const edge = edgePixels(surface);
  const count = Math.round(edge.length * density * 1.6);
  for (let index = 0; index < count; index++) {
    const pixel = edge[Math.trunc(random() * edge.length)] ?? 0;
    add({
      x: pixel % width,
      y: Math.trunc(pixel / width),
      angle: Math.atan2((normalY[pixel] ?? 0) + 0.25, normalX[pixel] ?? 0) + (random() - 0.5) * 1.1,
      length: fullLength * detail * (0.35 + 0.6 * random()),
      brightness: 0.95 + 0.18 * random(),
      root: 1.5,
    });
  }
}

function edgePixels({ width, inside, bounds }: Surface): readonly number[] {
  const edge: number[] = [];
  for (let y = bounds.y0; y <= bounds.y1; y++) {
    for (let x = bounds.x0; x <= bounds.x1; x++) {
      const pixel = y * width + x;
      const isEnclosed = inside[pixel - 1] && inside[pixel + 1] && inside[pixel - width] && inside[pixel + width];
      if (inside[pixel] && !isEnclosed) edge.push(pixel);
    }
  }
  return edge;
}

/** Groups strands by colour, reduced to 15 bits, so that each colour needs only one stroke. */
function createStrandGroups({ width, colors }: Surface) {
  const groups = new Map<number, Path2D>();
  return {
    add({ x, y, angle, length, brightness, root }: Strand): void {
      const pixel = 3 * (Math.trunc(y) * width + Math.trunc(x));
      const channel = (index: number) => Math.min(255, (colors[pixel + index] ?? 0) * brightness) >> 3;
      const key = (channel(0) << 10) | (channel(1) << 5) | channel(2);
      const group = groups.get(key) ?? new Path2D();
      groups.set(key, group);
      const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
      group.moveTo(x - root * dx, y - root * dy);
      group.lineTo(x + length * dx, y + length * dy);
    },
    drawStrands(context: CanvasRenderingContext2D): void {
      for (const [key, strands] of groups) {
        const color: Rgb = [(key >> 10) << 3, ((key >> 5) & 31) << 3, (key & 31) << 3];
        context.strokeStyle = cssColor(color);
        context.stroke(strands);
      }
    },
  };
}
