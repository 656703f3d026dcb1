import { pictureSize } from "@shared/values/picture-size";
import { PNG } from "pngjs";

/** A rectangle of one colour, in the picture's pixels. */
export interface Block {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  /** The colour as "#rrggbb". */
  readonly color: string;
  readonly radius: number;
}

export interface PictureBlocks {
  readonly width: number;
  readonly height: number;
  /** The rectangles, largest first: a rectangle always comes after those that contain it. */
  readonly blocks: readonly Block[];
}

const MAX_PIXELS = 12_000_000;
const MAX_BLOCKS = 300;
const MIN_SIDE = 5;
/**
 * The minimum side length, in pixels, of an area that certainly is a rectangle. Smaller areas may be letters, so they
 * must fill their bounding box.
 */
const SURE_SIDE = 24;
const FILLED = 0.75;

/** Finds areas of a single colour in a PNG. Returns undefined if the data is not a PNG or is too large. */
export function findBlocks(png: Buffer): PictureBlocks | undefined {
  const size = pictureSize(png);
  if (size?.mime !== "image/png" || size.width * size.height > MAX_PIXELS) return undefined;
  const { width, height, data } = PNG.sync.read(png);
  const pixels = new Uint32Array(data.buffer, data.byteOffset, width * height);
  const areas = new Uint32Array(pixels.length); // Maps each pixel to the number of its area, starting at 1.
  const stack = new Uint32Array(pixels.length);
  const blocks: Block[] = [];
  let count = 0;
  for (let start = 0; start < pixels.length; start++) {
    if (areas[start]) continue;
    const area = fillArea({ pixels, areas, stack, width, height }, start, ++count);
    const block = toBlock(area, count, { areas, width }, data.subarray(start * 4, start * 4 + 3));
    if (block) blocks.push(block);
  }
  blocks.sort((one, other) => other.width * other.height - one.width * one.height);
  return { width, height, blocks: blocks.slice(0, MAX_BLOCKS) };
}

interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly pixelCount: number;
}

interface Canvas {
  readonly pixels: Uint32Array;
  readonly areas: Uint32Array;
  readonly stack: Uint32Array;
  readonly width: number;
  readonly height: number;
}

/** Assigns an area number to all connected pixels of the same colour (flood fill). */
function fillArea({ pixels, areas, stack, width, height }: Canvas, start: number, number: number): Area {
  const color = pixels[start];
  let [left, top, right, bottom, pixelCount] = [width, height, 0, 0, 0];
  let length = 0;
  const visit = (pixel: number) => {
    if (areas[pixel] || pixels[pixel] !== color) return;
    areas[pixel] = number;
    stack[length++] = pixel;
  };
  visit(start);
  while (length > 0) {
    const pixel = stack[--length] ?? 0;
    const x = pixel % width;
    const y = (pixel - x) / width;
    pixelCount++;
    left = Math.min(left, x);
    right = Math.max(right, x);
    top = Math.min(top, y);
    bottom = Math.max(bottom, y);
    if (x > 0) visit(pixel - 1);
    if (x < width - 1) visit(pixel + 1);
    if (y > 0) visit(pixel - width);
    if (y < height - 1) visit(pixel + width);
  }
  return { left, top, right, bottom, pixelCount };
}

/**
 * Converts an area to a rectangle. Returns undefined unless it reaches the middle of all four sides of its bounding
 * box, as rectangles and circles do.
 */
function toBlock(
  { left, top, right, bottom, pixelCount }: Area,
  number: number,
  { areas, width: rowLength }: Pick<Canvas, "areas" | "width">,
  color: Buffer,
): Block | undefined {
  const [width, height] = [right - left + 1, bottom - top + 1];
  if (Math.min(width, height) < MIN_SIDE) return undefined;
  if (Math.min(width, height) < SURE_SIDE && pixelCount < FILLED * width * height) return undefined;
  const isInside = (x: number, y: number) => areas[y * rowLength + x] === number;
  const [middleX, middleY] = [(left + right) >> 1, (top + bottom) >> 1];
  const sides = [isInside(middleX, top), isInside(middleX, bottom), isInside(left, middleY), isInside(right, middleY)];
  if (sides.includes(false)) return undefined;
  let radius = 0;
  while (!isInside(left + radius, top)) radius++;
  return { x: left, y: top, width, height, color: `#${color.toString("hex")}`, radius };
}
