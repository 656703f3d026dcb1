import { translate } from "@/lib/language/translate";

/** A rectangle in viewport pixels. */
export interface Region {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

interface Point {
  readonly x: number;
  readonly y: number;
}

/** The area that the image covers within its element, assuming `object-fit: contain`. */
export function fittedImageRect(image: HTMLImageElement): Region {
  const box = image.getBoundingClientRect();
  const scale = Math.min(box.width / image.naturalWidth, box.height / image.naturalHeight);
  const w = image.naturalWidth * scale;
  const h = image.naturalHeight * scale;
  return { x: box.x + (box.width - w) / 2, y: box.y + (box.height - h) / 2, w, h };
}

/** The rectangle between two points, clipped to `bounds`. */
export function regionBetween(start: Point, end: Point, bounds: Region): Region {
  const clampToSpan = (value: number, from: number, length: number) => Math.min(Math.max(value, from), from + length);
  const [left, right] = [start.x, end.x]
    .map((x) => clampToSpan(x, bounds.x, bounds.w))
    .sort((one, other) => one - other);
  const [top, bottom] = [start.y, end.y]
    .map((y) => clampToSpan(y, bounds.y, bounds.h))
    .sort((one, other) => one - other);
  const [x = 0, y = 0] = [left, top];
  return { x, y, w: (right ?? x) - x, h: (bottom ?? y) - y };
}

/** The region after its image has moved from `before` to `after`. */
export function moveWithImage(region: Region, before: Region, after: Region): Region {
  const scale = after.w / before.w;
  const x = after.x + (region.x - before.x) * scale;
  const y = after.y + (region.y - before.y) * scale;
  return { x, y, w: region.w * scale, h: region.h * scale };
}

/** Crops the image to the region, at its natural resolution, as a PNG file. */
export async function cropImageRegion(image: HTMLImageElement, region: Region, name: string): Promise<File> {
  const shown = fittedImageRect(image);
  const scale = image.naturalWidth / shown.w;
  const [x, y, w, h] = [region.x - shown.x, region.y - shown.y, region.w, region.h].map((length) => length * scale);
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.round(w ?? 0));
  canvas.height = Math.max(1, Math.round(h ?? 0));
  canvas.getContext("2d")?.drawImage(image, x ?? 0, y ?? 0, w ?? 0, h ?? 0, 0, 0, canvas.width, canvas.height);
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  if (!png) throw new Error(translate("note.regionFailed"));
  return new File([png], `${name.replace(/\.[^.]*$/, "") || "image"}-region.png`, { type: "image/png" });
}
