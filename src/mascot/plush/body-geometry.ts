import { MASCOT_BODIES, type MascotBodyId } from "../bodies";
import { expressionAt } from "../face/expression";
import { FACE_BOX, FACE_CENTRE, FRAME_COUNT, GAZE_TRAVEL } from "../face/frames";
import { createContext } from "./canvas";

export interface Ellipse {
  readonly x: number;
  readonly y: number;
  readonly rx: number;
  readonly ry: number;
}

export interface Arm extends Ellipse {
  /** The ellipse's rotation, in radians. */
  readonly turn: number;
  /** The arm's side: -1 for the left of the picture, 1 for the right. */
  readonly side: -1 | 1;
  /** The shoulder, around which the arm rotates. */
  readonly pivotX: number;
  readonly pivotY: number;
}

export interface Box {
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
  readonly width: number;
  readonly height: number;
  readonly centreX: number;
  readonly centreY: number;
}

/** A body's measurements, in face-box units. */
export interface BodyGeometry {
  readonly path: Path2D;
  readonly box: Box;
  /** The position of the face's centre, and the face's scale. */
  readonly anchor: { readonly x: number; readonly y: number; readonly scale: number };
  /** Returns the position of the body's left edge at a height; the edge of its bounding box where the body has none. */
  leftEdge(y: number): number;
  rightEdge(y: number): number;
  /** Returns the vertical position of the body's top at a horizontal position. */
  topAt(x: number): number;
  readonly arms: readonly [left: Arm, right: Arm];
  readonly feet: readonly [left: Ellipse, right: Ellipse];
}

/** Maps the bodies' 64 × 64 grid into the face box. Smaller than on flat mascots, to leave room for accessories. */
const FIT = { scale: 3.1, x: FACE_BOX / 2 - 32 * 3.1 };
/** The lower edge of all bodies, so that they stand on the same ground. */
const GROUND_Y = 228;
const FLAT_FIT = { scale: 4, offset: -13.73 };
/**
 * Makes the face smaller and higher than on flat mascots, because plush ones have arms beside it and may wear a tie or
 * badge below.
 */
const FACE = { scale: 0.72, lift: 14 };

const geometries = new Map<MascotBodyId, BodyGeometry>();

export function bodyGeometry(id: MascotBodyId): BodyGeometry {
  const known = geometries.get(id);
  if (known) return known;
  const measured = measureBody(id);
  geometries.set(id, measured);
  return measured;
}

function measureBody(id: MascotBodyId): BodyGeometry {
  const { outline, anchor: flatAnchor } = MASCOT_BODIES[id];
  const pathAtHeight = (y: number) => {
    const path = new Path2D();
    path.addPath(new Path2D(outline), new DOMMatrix([FIT.scale, 0, 0, FIT.scale, FIT.x, y]));
    return path;
  };
  const top = GROUND_Y - scanOutline(pathAtHeight(0)).box.y1;
  const path = pathAtHeight(top);
  const toPlush = (flat: number) => ((flat - FLAT_FIT.offset) / FLAT_FIT.scale) * FIT.scale;
  const anchor = {
    x: FIT.x + toPlush(flatAnchor.x),
    y: top + toPlush(flatAnchor.y) - FACE.lift,
    scale: flatAnchor.scale * (FIT.scale / FLAT_FIT.scale) * FACE.scale,
  };
  const outlineOf = scanOutline(path);
  const geometry = { path, anchor, ...outlineOf };
  return { ...geometry, arms: [placeArm(geometry, -1), placeArm(geometry, 1)], feet: placeFeet(geometry) };
}

type Outline = Pick<BodyGeometry, "box" | "leftEdge" | "rightEdge" | "topAt"> & {
  hasRow(y: number): boolean;
  bottomAt(x: number): number | undefined;
};

const SCAN_MARGIN = 50;
const SCAN_SIZE = Math.ceil(FACE_BOX) + 2 * SCAN_MARGIN;

/** Measures the outline at whole units, on a canvas with one pixel per unit. */
function scanOutline(path: Path2D): Outline {
  const context = createContext(SCAN_SIZE, SCAN_SIZE, true);
  context.translate(SCAN_MARGIN + 0.5, SCAN_MARGIN + 0.5); // Pixel centres represent whole units.
  context.fill(path);
  const { data } = context.getImageData(0, 0, SCAN_SIZE, SCAN_SIZE);
  const rows = new Map<number, [left: number, right: number]>();
  const columns = new Map<number, [top: number, bottom: number]>();
  for (let pixel = 0; pixel < SCAN_SIZE ** 2; pixel++) {
    if ((data[4 * pixel + 3] ?? 0) <= 127) continue;
    const x = (pixel % SCAN_SIZE) - SCAN_MARGIN;
    const y = Math.trunc(pixel / SCAN_SIZE) - SCAN_MARGIN;
    const row = rows.get(y);
    if (row) row[1] = x;
    else rows.set(y, [x, x]);
    const column = columns.get(x);
    if (column) column[1] = y;
    else columns.set(x, [y, y]);
  }
  const [x0, x1] = [Math.min(...columns.keys()), Math.max(...columns.keys())];
  const [y0, y1] = [Math.min(...rows.keys()), Math.max(...rows.keys())];
  const size = { width: x1 - x0, height: y1 - y0, centreX: (x0 + x1) / 2, centreY: (y0 + y1) / 2 };
  return {
    box: { x0, y0, x1, y1, ...size },
    leftEdge: (y) => rows.get(Math.round(y))?.[0] ?? x0,
    rightEdge: (y) => rows.get(Math.round(y))?.[1] ?? x1,
    topAt: (x) => columns.get(Math.round(x))?.[0] ?? y0,
    hasRow: (y) => rows.has(Math.round(y)),
    bottomAt: (x) => columns.get(Math.round(x))?.[1],
  };
}

/** Places an arm on the body's edge, about two thirds down, where it does not cover the face. */
function placeArm(
  { box, anchor, leftEdge, rightEdge, hasRow }: Outline & Pick<BodyGeometry, "anchor">,
  side: -1 | 1,
): Arm {
  const face = faceRegion(anchor);
  const rx = Math.max(10, 0.085 * box.width);
  const ry = Math.max(15, 0.13 * box.height);
  const preferredY = box.y0 + 0.66 * box.height;
  const shoulderXAt = (y: number) => (side < 0 ? leftEdge(y) : rightEdge(y)) - side * 0.45 * rx;
  const isClear = (y: number) => {
    if (y + ry < face.y0 || y - ry > face.y1) return true;
    return side < 0 ? shoulderXAt(y) + 1.15 * rx < face.x0 : shoulderXAt(y) - 1.15 * rx > face.x1;
  };

  let y: number | undefined;
  for (let row = box.y0 + 0.3 * box.height; row <= box.y0 + 0.85 * box.height; row += 2) {
    const isCloser = y === undefined || Math.abs(row - preferredY) < Math.abs(y - preferredY);
    if (isCloser && hasRow(row) && isClear(row)) y = row;
  }
  const centre = { x: shoulderXAt(y ?? preferredY), y: y ?? preferredY };
  return {
    ...centre,
    rx,
    ry,
    side,
    turn: -side * 0.42,
    pivotX: centre.x - side * 0.25 * rx,
    pivotY: centre.y - 0.62 * ry,
  };
}

/** Returns the area that the eyes and the mouth can reach, with any expression and gaze direction. */
function faceRegion({ x, y, scale }: BodyGeometry["anchor"]) {
  const points = Array.from({ length: FRAME_COUNT }, (_, frame) => expressionAt(frame).eyes).flat(2);
  const [xs, ys] = [points.map((point) => point[0]), points.map((point) => point[1])];
  return {
    x0: x + scale * (Math.min(...xs) - FACE_CENTRE[0] - GAZE_TRAVEL[0]) - 5,
    x1: x + scale * (Math.max(...xs) - FACE_CENTRE[0] + GAZE_TRAVEL[0]) + 5,
    y0: y + scale * (Math.min(...ys) - FACE_CENTRE[1] - GAZE_TRAVEL[1]) - 5,
    y1: y + scale * (Math.max(...ys) - FACE_CENTRE[1] + GAZE_TRAVEL[1]) + 30,
  };
}

/** Places both feet under the body. They are closer together if the body ends in a point. */
function placeFeet({ box, leftEdge, rightEdge, bottomAt }: Outline): readonly [Ellipse, Ellipse] {
  const baseY = box.y1 - 0.1 * box.height;
  const middle = (leftEdge(baseY) + rightEdge(baseY)) / 2;
  const placeFoot = (side: -1 | 1): Ellipse => {
    const wideX = middle + side * 0.2 * box.width;
    const wideY = bottomAt(wideX);
    const isWide = wideY !== undefined && wideY >= box.y1 - 0.2 * box.height;
    const x = isWide ? wideX : middle + side * 0.11 * box.width;
    const y = (isWide ? wideY : bottomAt(x)) ?? box.y1;
    return { x, y: y - 1, rx: Math.max(13, 0.13 * box.width), ry: Math.max(9, 0.075 * box.height) };
  };
  return [placeFoot(-1), placeFoot(1)];
}
