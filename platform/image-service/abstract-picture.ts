import { createHash } from "node:crypto";
import { PNG } from "pngjs";

const WIDTH = 960;
const HEIGHT = 720;
const SPOTS = 6;

interface Spot {
  readonly x: number;
  readonly y: number;
  readonly color: readonly number[];
}

/** Renders soft patches of colour as a PNG. The same description always gives the same picture. */
export function drawAbstractPicture(description: string): Buffer {
  const spots = generateSpots(createHash("sha256").update(description).digest());
  const picture = new PNG({ width: WIDTH, height: HEIGHT });
  for (let y = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++) paintPixel(picture.data, (y * WIDTH + x) * 4, x / WIDTH, y / HEIGHT, spots);
  }
  return PNG.sync.write(picture);
}

/** Computes a pixel's colour as a weighted average of the spots, where closer spots weigh more. */
function paintPixel(data: Buffer, start: number, x: number, y: number, spots: readonly Spot[]): void {
  let [red, green, blue, total] = [0, 0, 0, 0];
  for (const { x: spotX, y: spotY, color } of spots) {
    const distance = (x - spotX) ** 2 + (y - spotY) ** 2;
    const weight = 1 / (distance + 0.004) ** 2;
    red += (color[0] ?? 0) * weight;
    green += (color[1] ?? 0) * weight;
    blue += (color[2] ?? 0) * weight;
    total += weight;
  }
  data[start] = red / total;
  data[start + 1] = green / total;
  data[start + 2] = blue / total;
  data[start + 3] = 255;
}

/** Returns spots in similar hues, and one in the complementary hue. */
function generateSpots(seed: Buffer): readonly Spot[] {
  const seedFraction = (index: number) => (seed[index] ?? 0) / 255;
  const hue = seedFraction(0) * 360;
  return Array.from({ length: SPOTS }, (_, index) => ({
    x: (index % 3) / 2 + (seedFraction(3 * index + 1) - 0.5) * 0.5,
    y: Math.floor(index / 3) + (seedFraction(3 * index + 2) - 0.5) * 0.6,
    color: fromHsl(index === 1 ? hue + 170 : hue + index * 14, 0.62, 0.38 + seedFraction(3 * index + 3) * 0.4),
  }));
}

function fromHsl(hue: number, saturation: number, lightness: number): readonly number[] {
  const amplitude = saturation * Math.min(lightness, 1 - lightness);
  return [0, 8, 4].map((offset) => {
    const step = (offset + hue / 30) % 12;
    return 255 * (lightness - amplitude * Math.max(-1, Math.min(step - 3, 9 - step, 1)));
  });
}
