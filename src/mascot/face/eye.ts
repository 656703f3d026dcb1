/** In units of the face box, y downward. */
export type Point = readonly [x: number, y: number];

export type Polygon = readonly Point[];

/** As many points in every eye, so that any eye can turn into any other point by point. */
const POINTS = 48;
const PUPIL_RADIUS = 8;

/**
 * An eye as one stroke of a broad brush from its outer to its inner corner. It is thick above and below the middle
 * line; a fullness of 2 rounds that side like an ellipse, and more flattens it.
 */
export interface Eye {
  readonly halfWidth: number;
  readonly above: number;
  readonly below: number;
  readonly fullnessAbove?: number;
  readonly fullnessBelow?: number;
  /** How far the middle line is bent, in degrees from its middle to a corner: up in a laughing eye. */
  readonly bow?: number;
  /** How far the inner corner hangs, in degrees. */
  readonly slant?: number;
  /** Where a pupil is cut out of the edge, for a look that goes far to one side. */
  readonly pupil?: Point;
}

/** The outline from the outer corner over the top to the inner corner and back below, as the left eye has it. */
export function drawEye(eye: Eye): Polygon {
  const outline = Array.from({ length: POINTS }, (_, index) => pointOf(eye, (index / POINTS) * 2 * Math.PI));
  return (eye.pupil ? withPupil(outline, eye.pupil) : outline).map((point) => turn(point, eye.slant));
}

/** The points that the pupil covers are laid round its far side instead. It must leave the outer corner free. */
function withPupil(outline: Polygon, [x, y]: Point): Polygon {
  const isCovered = (point: Point) => Math.hypot(point[0] - x, point[1] - y) < PUPIL_RADIUS;
  const covered = outline.filter(isCovered);
  const angleOf = ([pointX, pointY]: Point = [x, y]) => Math.atan2(pointY - y, pointX - x);
  const from = angleOf(covered[0]);
  const sweep = (from - angleOf(covered.at(-1)) + 2 * Math.PI) % (2 * Math.PI);
  return outline.map((point) => {
    if (!isCovered(point)) return point;
    const angle = from - (sweep * covered.indexOf(point)) / (covered.length - 1);
    return [x + PUPIL_RADIUS * Math.cos(angle), y + PUPIL_RADIUS * Math.sin(angle)];
  });
}

function pointOf(eye: Eye, angle: number): Point {
  const { halfWidth, above, below, fullnessAbove = 2, fullnessBelow = 2, bow = 0 } = eye;
  const isAbove = angle < Math.PI;
  const fullness = isAbove ? fullnessAbove : fullnessBelow;
  const reach = (Math.abs(Math.cos(angle)) ** fullness + Math.abs(Math.sin(angle)) ** fullness) ** (1 / fullness);
  const along = -Math.cos(angle) / reach;
  const offLine = ((isAbove ? above : below) * -Math.sin(angle)) / reach;
  if (bow === 0) return [halfWidth * along, offLine];

  const bend = (bow * Math.PI) / 180;
  const radius = halfWidth / Math.sin(bend);
  const middle = (radius * (1 + Math.cos(bend))) / 2;
  return [(radius - offLine) * Math.sin(bend * along), middle - (radius - offLine) * Math.cos(bend * along)];
}

export function turn([x, y]: Point, degrees = 0): Point {
  const angle = (degrees * Math.PI) / 180;
  return [x * Math.cos(angle) - y * Math.sin(angle), x * Math.sin(angle) + y * Math.cos(angle)];
}

/** The mean of its points. */
export function centreOf(eye: Polygon): Point {
  let sumX = 0;
  let sumY = 0;
  for (const [x, y] of eye) {
    sumX += x;
    sumY += y;
  }
  return [sumX / eye.length, sumY / eye.length];
}

/** Near 1 for a round eye, small for a slit. */
export function eyeThinness(eye: Polygon): number {
  const ratios = Array.from({ length: 36 }, (_, step) => {
    const turned = eye.map((point) => turn(point, -5 * step));
    return extent(turned.map(([, y]) => y)) / extent(turned.map(([x]) => x));
  });
  return Math.min(...ratios);
}

export function extent(values: readonly number[]): number {
  return Math.max(...values) - Math.min(...values);
}
