import { FACE_BOX } from "../face/frames";

/** A rectangle in face-box units. */
export interface Region {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** An image and its position, in face-box units. */
export interface Layer extends Region {
  readonly image: HTMLCanvasElement;
}

/** The region that a plush canvas shows: the face box, with a margin for hats and tools. */
export const PLUSH_VIEW_BOX: Region = { x: -38, y: -50, width: FACE_BOX + 76, height: FACE_BOX + 76 };

export function createContext(width: number, height: number, isReadOften = false): CanvasRenderingContext2D {
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.ceil(width));
  canvas.height = Math.max(1, Math.ceil(height));
  return contextOf(canvas, isReadOften);
}

export function contextOf(canvas: HTMLCanvasElement, isReadOften = false): CanvasRenderingContext2D {
  const context = canvas.getContext("2d", { willReadFrequently: isReadOften });
  if (!context) throw new Error("The browser has no memory left for a canvas");
  return context;
}

/** Transforms the context so that the region's top left corner is at the canvas's. */
export function showRegion(context: CanvasRenderingContext2D, { x, y }: Region, pixelsPerUnit: number): void {
  context.setTransform(pixelsPerUnit, 0, 0, pixelsPerUnit, -x * pixelsPerUnit, -y * pixelsPerUnit);
}

/**
 * Fills a shape with soft edges. Only the shape's shadow is drawn, because not every browser has canvas filters. The
 * radius and the offset are in pixels.
 */
export function fillBlurred(
  context: CanvasRenderingContext2D,
  shape: Path2D,
  { color, radius, offsetY = 0 }: { readonly color: string; readonly radius: number; readonly offsetY?: number },
): void {
  const { a: pixelsPerUnit } = context.getTransform();
  const outside = 2 * (context.canvas.width + context.canvas.height);
  context.save();
  context.shadowColor = color;
  context.shadowBlur = 2 * radius;
  context.shadowOffsetX = outside;
  context.shadowOffsetY = offsetY;
  context.translate(-outside / pixelsPerUnit, 0);
  context.fill(shape);
  context.restore();
}
