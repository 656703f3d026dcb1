import { centreOf, type Eye, eyeOutline, type Point, type Polygon, rotate } from "./eye";

/** The side length of the square ("face box") that holds a body and its face. */
export const FACE_BOX = 228.541;

/** The midpoint between the eyes, before the body's anchor positions the face. */
export const FACE_CENTRE: Point = [120, 122.5];

/** The distance that the face moves at full gaze, on each axis. */
export const GAZE_TRAVEL: Point = [13.2, 8.4];

export type EyePair = readonly [left: Polygon, right: Polygon];

interface EyeFrame {
  readonly left: Eye;
  /** The right eye; defaults to `left`. It is defined like a left eye and mirrored when its outline is built. */
  readonly right?: Eye;
  /** Distance from the face's centre to each eye; defaults to 25. */
  readonly apart?: number;
  /** Head tilt in degrees; positive lowers the right eye. */
  readonly tilt?: number;
  /** The gaze offset that belongs to this frame. */
  readonly glance?: Point;
}

/** The 25 eye frames. Do not reorder them: `MOUTHS` and the state pools refer to them by index. */
const MASCOT_EYE_FRAMES: readonly EyeFrame[] = [
  { left: openEye(11.5, 15.5), right: closedEye(12.5, 50) }, // 0 winking; every mascot starts from this frame
  { left: openEye(11, 19), apart: 23, tilt: 15, glance: [8, -4] }, // 1 listening
  { left: { ...closedEye(13.5, -46), slant: 7 }, apart: 27, tilt: -8, glance: [0, -6] }, // 2 smug
  { left: openEye(13, 15), right: openEye(15.5, 17.5), apart: 26, tilt: -8, glance: [10, -7] }, // 3 amazed
  { left: liddedEye(13, 2.5, 5.5, 4), glance: [0, 7] }, // 4 drowsy
  { left: liddedEye(12.5, 4, 7), right: openEye(12.5, 15), glance: [10, 0] }, // 5 doubtful
  { left: openEye(12, 16) }, // 6 neutral
  { left: liddedEye(12.5, 4.5, 11, 3.5, 18), glance: [0, 6] }, // 7 angry
  { left: openEye(12, 15.5), right: openEye(11, 14), tilt: -7, glance: [-10, -7] }, // 8 pondering
  { left: liddedEye(11.5, 4, 8), apart: 21, glance: [-4, 12] }, // 9 reading
  { left: liddedEye(13.5, 7, 13.5, 3.4, 7), apart: 24, glance: [-6, 8] }, // 10 working
  { left: { ...closedEye(13.5, 62), slant: 12 }, glance: [0, -4] }, // 11 laughing
  { left: liddedEye(12.5, 5, 8), tilt: 5, glance: [12, 2] }, // 12 scanning sideways
  { left: closedEye(12.5, -14), glance: [0, 8] }, // 13 eyes closed
  { left: openEye(12.5, 15), right: liddedEye(12.5, 4, 7), glance: [-10, 0] }, // 14 doubtful, mirrored
  { left: closedEye(12.5, 50), right: openEye(11.5, 15.5), glance: [12, -8] }, // 15 winking, mirrored
  { left: liddedEye(12.5, 4, 8.5, 3.5, 9), glance: [8, 7] }, // 16 concentrating
  { ...sidewaysEyes(openEye(14, 16.5), 5.5, -9), tilt: -7, glance: [11, -9] }, // 17 looking up
  { left: openEye(12, 12.5), tilt: 10, glance: [-11, -5] }, // 18 peeking
  { left: closedEye(13, 78), glance: [0, -3] }, // 19 smiling
  { ...sidewaysEyes(liddedEye(16.5, 3, 12.5, 5, 6), 5, -3), glance: [11, 0] }, // 20 sceptical
  { left: openEye(15, 17.5), right: openEye(17.5, 20.5), apart: 27, glance: [0, -6] }, // 21 wide-eyed
  { left: closedEye(13.5, -52), glance: [0, 8] }, // 22 asleep
  { left: liddedEye(13, 3.5, 4), right: liddedEye(12.5, 5, 11, 3.5), glance: [-8, 4] }, // 23 fed up
  { left: openEye(9.5, 11), apart: 20, glance: [-9, 10] }, // 24 shy
];

export const FRAME_COUNT = MASCOT_EYE_FRAMES.length;

export const GLANCES: readonly Point[] = MASCOT_EYE_FRAMES.map(({ glance = [0, 0] }) => glance);

/**
 * The frames whose eyes are not about equally open. States leave them out of their cycles. Computing them would delay
 * the app's first frame, so a test checks this list instead.
 */
export const UNEVEN_FRAMES: ReadonlySet<number> = new Set([0, 5, 14, 15, 23]);

const outlines: EyePair[] = [];

/**
 * The eye outlines of a frame, centred on `FACE_CENTRE`. They are computed on first use: a screen shows only a few of
 * them, and all together would delay the app's first frame.
 */
export function eyesOf(index: number): EyePair | undefined {
  const frame = MASCOT_EYE_FRAMES[index];
  if (!frame) return undefined;
  outlines[index] ??= eyePairOutlines(frame);
  return outlines[index];
}

function eyePairOutlines({ left, right = left, apart = 25, tilt }: EyeFrame): EyePair {
  const eyes = [
    eyeOutline(left).map(([x, y]): Point => rotate([x - apart, y], tilt)),
    eyeOutline(right).map(([x, y]): Point => rotate([apart - x, y], tilt)),
  ] as const;
  const [a, b] = [centreOf(eyes[0]), centreOf(eyes[1])];
  const moveToCentre = ([x, y]: Point): Point => [
    x - (a[0] + b[0]) / 2 + FACE_CENTRE[0],
    y - (a[1] + b[1]) / 2 + FACE_CENTRE[1],
  ];
  return [eyes[0].map(moveToCentre), eyes[1].map(moveToCentre)];
}

function openEye(halfWidth: number, halfHeight: number): Eye {
  return { halfWidth, above: halfHeight, below: halfHeight };
}

/** Returns an eye with a lowered upper lid. A positive slant makes it look angry. */
function liddedEye(halfWidth: number, above: number, below: number, fullnessAbove = 3, slant = 0): Eye {
  return { halfWidth, above, below, fullnessAbove, slant };
}

/** Returns a pair of eyes that look to one side and have pupils. Eyes that look at the user have none. */
function sidewaysEyes(eye: Eye, x: number, y: number): EyeFrame {
  return { left: { ...eye, pupil: [x, y] }, right: { ...eye, pupil: [-x, y] } };
}

function closedEye(halfWidth: number, bow: number): Eye {
  return { halfWidth, above: 4.7, below: 4.7, fullnessAbove: 3.2, fullnessBelow: 3.2, bow };
}
