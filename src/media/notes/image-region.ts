import { translate } from "@/lib/language/translate";

/** In pixels of the window. */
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

/** What the picture itself takes up of its element, in which it is fitted whole and centred. */
export function fittedImageRect(image: HTMLImageElement): Region {
  const box = image.getBoundingClientRect();
  const scale = Math.min(box.width / image.naturalWidth, box.height / image.naturalHeight);
  const w = image.naturalWidth * scale;
  const h = image.naturalHeight * scale;
  return { x: box.x + (box.width - w) / 2, y: box.y + (box.height - h) / 2, w, h };
}

/** The rectangle between two points, without what lies outside the bounds. */
export function regionBetween(start: Point, end: Point, bounds: Region): Region {
  const inside = (value: number, from: number, length: number) => Math.min(Math.max(value, from), from + length);
  const [left, right] = [start.x, end.x].map((x) => inside(x, bounds.x, bounds.w)).sort((one, other) => one - other);
  const [top, bottom] = [start.y, end.y].map((y) => inside(y, bounds.y, bounds.h)).sort((one, other) => one - other);
  const [x = 0, y = 0] = [left, top];
  return { x, y, w: (right ?? x) - x, h: (bottom ?? y) - y };
}

/** The part of the picture that the region covers, in the picture's own resolution. */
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
