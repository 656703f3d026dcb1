import { centreOf, drawEye, type Eye, eyeThinness, type Point, type Polygon, turn } from "./eye";

/** The side of the square that a body and its face are drawn in. */
export const FACE_BOX = 228.541;

/** Where the middle between the eyes lies, before a body puts its face where it belongs. */
export const FACE_CENTRE: Point = [120, 122.5];

/** How far a face moves for a full look to one side. */
export const GAZE_TRAVEL: Point = [13.2, 8.4];

export type EyePair = readonly [left: Polygon, right: Polygon];

interface DrawnPair {
  readonly left: Eye;
  /** The mirrored left eye when missing. Drawn as if it were a left one, too. */
  readonly right?: Eye;
  /** From the middle to an eye; 25 when missing. */
  readonly apart?: number;
  /** How far the head is tilted, in degrees: the right eye hangs. */
  readonly tilt?: number;
  /** Where this face looks by itself. */
  readonly glance?: Point;
}

/** The 25 pairs of eyes. Their places in this list are fixed: mouths and expressions name them. */
export const MASCOT_EYE_FRAMES: readonly DrawnPair[] = [
  { left: open(11.5, 15.5), right: closed(12.5, 50) }, // 0 winks, and so does every face that appears
  { left: open(11, 19), apart: 23, tilt: 15, glance: [8, -4] }, // 1 lends an ear
  { left: { ...closed(13.5, -46), slant: 7 }, apart: 27, tilt: -8, glance: [0, -6] }, // 2 is pleased with itself
  { left: open(13, 15), right: open(15.5, 17.5), apart: 26, tilt: -8, glance: [10, -7] }, // 3 marvels
  { left: lidded(13, 2.5, 5.5, 4), glance: [0, 7] }, // 4 can barely keep them open
  { left: lidded(12.5, 4, 7), right: open(12.5, 15), glance: [10, 0] }, // 5 doubts
  { left: open(12, 16) }, // 6 is simply there
  { left: lidded(12.5, 4.5, 11, 3.5, 18), glance: [0, 6] }, // 7 is cross
  { left: open(12, 15.5), right: open(11, 14), tilt: -7, glance: [-10, -7] }, // 8 muses
  { left: lidded(11.5, 4, 8), apart: 21, glance: [-4, 12] }, // 9 reads
  { left: lidded(13.5, 7, 13.5, 3.4, 7), apart: 24, glance: [-6, 8] }, // 10 is at work
  { left: { ...closed(13.5, 62), slant: 12 }, glance: [0, -4] }, // 11 laughs out loud
  { left: lidded(12.5, 5, 8), tilt: 5, glance: [12, 2] }, // 12 looks along a shelf
  { left: closed(12.5, -14), glance: [0, 8] }, // 13 rests its eyes
  { left: open(12.5, 15), right: lidded(12.5, 4, 7), glance: [-10, 0] }, // 14 doubts the other side
  { left: closed(12.5, 50), right: open(11.5, 15.5), glance: [12, -8] }, // 15 winks back
  { left: lidded(12.5, 4, 8.5, 3.5, 9), glance: [8, 7] }, // 16 concentrates
  { ...looking(open(14, 16.5), 5.5, -9), tilt: -7, glance: [11, -9] }, // 17 looks up for an idea
  { left: open(12, 12.5), tilt: 10, glance: [-11, -5] }, // 18 peeks round a corner
  { left: closed(13, 78), glance: [0, -3] }, // 19 smiles
  { ...looking(lidded(16.5, 3, 12.5, 5, 6), 5, -3), glance: [11, 0] }, // 20 does not believe a word
  { left: open(15, 17.5), right: open(17.5, 20.5), apart: 27, glance: [0, -6] }, // 21 is all eyes
  { left: closed(13.5, -52), glance: [0, 8] }, // 22 sleeps
  { left: lidded(13, 3.5, 4), right: lidded(12.5, 5, 11, 3.5), glance: [-8, 4] }, // 23 had enough
  { left: open(9.5, 11), apart: 20, glance: [-9, 10] }, // 24 is shy
];

/** The eyes of each frame, with the middle between them on the centre of the face. */
export const EXPR: readonly EyePair[] = MASCOT_EYE_FRAMES.map(drawPair);

export const GLANCES: readonly Point[] = MASCOT_EYE_FRAMES.map(({ glance = [0, 0] }) => glance);

/** Whether the two eyes of a frame are about equally open. Only such frames are shown by themselves. */
export const framesMatch: readonly boolean[] = EXPR.map(([left, right]) => {
  const [thinness, other] = [eyeThinness(left), eyeThinness(right)];
  return Math.min(thinness, other) / Math.max(thinness, other) >= 0.7;
});

function drawPair({ left, right = left, apart = 25, tilt }: DrawnPair): EyePair {
  const eyes = [
    drawEye(left).map(([x, y]): Point => turn([x - apart, y], tilt)),
    drawEye(right).map(([x, y]): Point => turn([apart - x, y], tilt)),
  ] as const;
  const [a, b] = [centreOf(eyes[0]), centreOf(eyes[1])];
  const centred = ([x, y]: Point): Point => [
    x - (a[0] + b[0]) / 2 + FACE_CENTRE[0],
    y - (a[1] + b[1]) / 2 + FACE_CENTRE[1],
  ];
  return [eyes[0].map(centred), eyes[1].map(centred)];
}

function open(halfWidth: number, halfHeight: number): Eye {
  return { halfWidth, above: halfHeight, below: halfHeight };
}

/** The upper lid hangs; a slant draws the brows together. */
function lidded(halfWidth: number, above: number, below: number, fullnessAbove = 3, slant = 0): Eye {
  return { halfWidth, above, below, fullnessAbove, slant };
}

/** Both eyes look away to one side; eyes that look at the person show no pupil. */
function looking(eye: Eye, x: number, y: number): DrawnPair {
  return { left: { ...eye, pupil: [x, y] }, right: { ...eye, pupil: [-x, y] } };
}

function closed(halfWidth: number, bow: number): Eye {
  return { halfWidth, above: 4.7, below: 4.7, fullnessAbove: 3.2, fullnessBelow: 3.2, bow };
}
