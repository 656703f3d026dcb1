import { PNG } from "pngjs";

/** A filled rectangle in pixels. */
export interface Shape {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  /** The colour as "#rrggbb". */
  readonly color: string;
  readonly radius?: number;
}

export interface Wireframe {
  readonly width: number;
  readonly height: number;
  readonly background: string;
  /** The shapes in drawing order: later ones cover earlier ones. */
  readonly shapes: readonly Shape[];
}

/** Renders the wireframe as a PNG. */
export function drawWireframe({ width, height, background, shapes }: Wireframe): Buffer {
  const picture = new PNG({ width, height });
  for (const shape of [{ x: 0, y: 0, width, height, color: background }, ...shapes]) fillShape(picture, shape);
  return PNG.sync.write(picture);
}

function fillShape(picture: PNG, shape: Shape): void {
  const [left, top] = [Math.max(0, Math.round(shape.x)), Math.max(0, Math.round(shape.y))];
  const right = Math.min(picture.width, Math.round(shape.x + shape.width));
  const bottom = Math.min(picture.height, Math.round(shape.y + shape.height));
  const corner = Math.ceil(cornerRadius(shape));
  const color = Buffer.from(`${shape.color.slice(1)}ff`, "hex");
  for (let row = top; row < bottom; row++) {
    const edge = row < top + corner || row >= bottom - corner ? corner : 0;
    const start = row * picture.width;
    if (right - edge > left + edge) picture.data.fill(color, (start + left + edge) * 4, (start + right - edge) * 4);
    for (let offset = 0; offset < edge; offset++) {
      for (const column of [left + offset, right - 1 - offset]) {
        blend(picture.data, (start + column) * 4, color, coverageAt(shape, column + 0.5, row + 0.5));
      }
    }
  }
}

function blend(data: Buffer, start: number, color: Buffer, coverage: number): void {
  for (let channel = 0; channel < 4; channel++) {
    const below = data[start + channel] ?? 0;
    data[start + channel] = Math.round(below + ((color[channel] ?? 0) - below) * coverage);
  }
}

/** Returns how much of the pixel at this point the shape covers, from 0 to 1. */
function coverageAt(shape: Shape, x: number, y: number): number {
  const corner = cornerRadius(shape);
  const outsideX = Math.max(shape.x + corner - x, x - (shape.x + shape.width - corner), 0);
  const outsideY = Math.max(shape.y + corner - y, y - (shape.y + shape.height - corner), 0);
  if (outsideX === 0 || outsideY === 0) return 1;
  return Math.min(1, Math.max(0, corner + 0.5 - Math.hypot(outsideX, outsideY)));
}

function cornerRadius({ width, height, radius = 0 }: Shape): number {
  return Math.min(radius, width / 2, height / 2);
}
