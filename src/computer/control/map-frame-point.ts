import { clamp } from "@shared/values/clamp";

interface Size {
  readonly width: number;
  readonly height: number;
}

interface Point {
  readonly x: number;
  readonly y: number;
}

interface ShownPicture {
  /** The element's rectangle. The whole picture is shown, centred in it. */
  readonly box: Size & { readonly left: number; readonly top: number };
  /** The natural size of the decoded picture. */
  readonly picture: Size;
}

/** Maps a pointer position to the picture, from 0 to 1 on each axis. Undefined outside it, unless `isClamped`. */
export function mapPicturePoint({ box, picture }: ShownPicture, pointer: Point, isClamped = false): Point | undefined {
  if (![box, picture].every(hasArea) || !Number.isFinite(pointer.x) || !Number.isFinite(pointer.y)) return undefined;
  const scale = Math.min(box.width / picture.width, box.height / picture.height);
  const width = picture.width * scale;
  const height = picture.height * scale;
  const x = (pointer.x - box.left - (box.width - width) / 2) / width;
  const y = (pointer.y - box.top - (box.height - height) / 2) / height;
  if (!isClamped && (x < 0 || y < 0 || x >= 1 || y >= 1)) return undefined;
  return { x: clamp(x, 0, 1), y: clamp(y, 0, 1) };
}

/** Like `mapPicturePoint`, but in pixels of the remote page that the picture shows. */
export function mapFramePoint(shown: ShownPicture, device: Size, pointer: Point, isClamped = false): Point | undefined {
  const point = hasArea(device) ? mapPicturePoint(shown, pointer, isClamped) : undefined;
  return (
    point && {
      x: Math.min(point.x * device.width, device.width - 1),
      y: Math.min(point.y * device.height, device.height - 1),
    }
  );
}

function hasArea({ width, height }: Size): boolean {
  return Number.isFinite(width) && Number.isFinite(height) && width > 0 && height > 0;
}
