/** A point in face-box units; y points down. */
export type Point = readonly [x: number, y: number];

export type Polygon = readonly Point[];

/** Every eye has the same number of points, so that any two can be interpolated point by point. */
const POINTS = 48;
const PUPIL_RADIUS = 8;

/**
 * An eye shape, modelled as a thick stroke from the outer to the inner corner. `above` and `below` are the stroke's
 * thickness on each side of its centre line. A fullness of 2 makes that side elliptical; higher values flatten it.
 */
export interface Eye {
  readonly halfWidth: number;
  readonly above: number;
  readonly below: number;
  readonly fullnessAbove?: number;
  readonly fullnessBelow?: number;
  /**
   * The curvature of the centre line, in degrees from its middle to a corner. Positive arches upward, as in a laughing
   * eye.
   */
  readonly bow?: number;
  /** The angle by which the inner corner is lowered, in degrees. */
  readonly slant?: number;
  /** The centre of a pupil-shaped notch in the outline, for eyes that look far to one side. */
  readonly pupil?: Point;
}

/** Builds a left eye's outline: from the outer corner over the top to the inner corner, and back along the bottom. */
export function eyeOutline(eye: Eye): Polygon {
  const outline = Array.from({ length: POINTS }, (_, index) => pointOf(eye, (index / POINTS) * 2 * Math.PI));
  return (eye.pupil ? withPupil(outline, eye.pupil) : outline).map((point) => rotate(point, eye.slant));
}

/**
 * Cuts the pupil out of the outline by moving the points it covers onto its inner arc. The pupil must not cover the
 * outer corner.
 */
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

export function rotate([x, y]: Point, degrees = 0): Point {
  const angle = (degrees * Math.PI) / 180;
  return [x * Math.cos(angle) - y * Math.sin(angle), x * Math.sin(angle) + y * Math.cos(angle)];
}

/** The mean of the polygon's points. */
export function centreOf(eye: Polygon): Point {
  let sumX = 0;
  let sumY = 0;
  for (const [x, y] of eye) {
    sumX += x;
    sumY += y;
  }
  return [sumX / eye.length, sumY / eye.length];
}

export function rangeOf(values: readonly number[]): number {
  return Math.max(...values) - Math.min(...values);
}
