import type { Point } from "../face/eye";
import type { MascotState } from "../states";
import type { StateSymbol } from "./state-symbols";

/** The states that have a motion of their own. Each other state uses the motion of one of these. */
export type MotionState =
  | "idle"
  | "listening"
  | "curious"
  | "talking"
  | "thinking"
  | "searching"
  | "working"
  | "writing"
  | "happy"
  | "excited"
  | "celebrate"
  | "laughing"
  | "proud"
  | "playful"
  | "surprised"
  | "shy"
  | "sad"
  | "scared"
  | "sleeping"
  | "drowsy"
  | "angry"
  | "confused"
  | "suspicious";

const MOTION_ALIASES = {
  bouncing: "happy",
  spawning: "happy",
  sending: "happy",
  loading: "working",
  progress: "working",
  orbit: "working",
  uploading: "working",
  radar: "searching",
  humming: "talking",
  dictating: "talking",
  receiving: "listening",
  notifying: "surprised",
  alerting: "surprised",
  dragging: "playful",
  "powering-down": "sleeping",
  bored: "drowsy",
  waking: "idle",
} as const satisfies Readonly<Partial<Record<MascotState, MotionState>>>;

/** The position and shape of a body at one moment. Transforms are relative to the middle of its base. */
export interface BodyPose {
  /** The shift in units; a negative `y` moves the body up. */
  readonly x: number;
  readonly y: number;
  /** The rotation in degrees, clockwise. */
  readonly turn: number;
  readonly scaleX: number;
  readonly scaleY: number;
  readonly symbol?: StateSymbol;
  /** The gaze direction, from -1 to 1 on each axis. */
  readonly gaze: Point;
}

/** The values other than the state that a pose depends on. */
export interface PoseInput {
  /** The animation time, in seconds. */
  readonly phase: number;
  /** Seconds since the state began. */
  readonly stateAge: number;
  /** The gaze direction towards the pointer. */
  readonly gaze: Point;
  readonly hasPointer: boolean;
}

const { abs, cos, max, PI, sin, sign } = Math;

/** The timing of the short, fast shaking of an angry mascot, in seconds. It occurs at the start of each period. */
const FIT_OF_ANGER = { period: 1.3, duration: 0.35 };

const POSES: Readonly<Record<MotionState, (input: PoseInput) => Partial<BodyPose>>> = {
  idle: ({ phase }) => ({ y: -1.6 * sin(1.6 * phase), scaleY: 1 + 0.012 * sin(1.6 * phase + 0.7) }),
  listening: ({ phase, gaze }) => ({ x: 2.5 * gaze[0], y: -1.2 * sin(1.8 * phase), turn: 5 * gaze[0] }),
  curious: ({ phase, gaze }) => ({ x: 2.5 * gaze[0], y: -1.2 * sin(1.8 * phase) - 2, turn: 5 * gaze[0] - 4 }),
  talking: ({ phase }) => ({ y: -abs(sin(4.5 * phase)), scaleY: 1 + 0.02 * sin(9 * phase) }),
  thinking: ({ phase, gaze, hasPointer }) => ({
    turn: 3 * sin(0.9 * phase),
    gaze: hasPointer ? gaze : [0.55, -0.8],
    symbol: "dots",
  }),
  searching: ({ phase }) => ({
    x: 6 * sin(1.4 * phase),
    turn: 2.5 * sin(1.4 * phase),
    gaze: [sin(1.4 * phase + 0.4), -0.1],
  }),
  working: ({ phase, gaze }) => ({
    y: -3 * abs(sin(5 * phase)),
    turn: 0.9 * sin(13 * phase),
    gaze: [gaze[0], max(gaze[1], 0.5)],
  }),
  writing: ({ phase, gaze }) => ({
    y: -1.5 * abs(sin(7 * phase)),
    turn: 1.5 * sin(14 * phase),
    gaze: [gaze[0], max(gaze[1], 0.6)],
  }),
  happy: ({ phase }) =>
    hopPose((1.15 * phase) % 1, { height: 11, air: 0.55, landed: 0.72, flatten: 0.07, widen: 0.06 }),
  excited: ({ phase }) => ({
    ...hopPose((1.9 * phase) % 1, { height: 14, air: 0.6, landed: 1, flatten: 0.09, widen: 0.07 }),
    turn: 4 * sin(3.8 * phase),
  }),
  celebrate: ({ phase }) => ({
    ...hopPose((1.6 * phase) % 1, { height: 16, air: 0.6, landed: 0.6, flatten: 0, widen: 0 }),
    turn: 8 * sin(3.2 * phase),
  }),
  laughing: ({ phase }) => ({
    y: -3 * abs(sin(11 * phase)),
    turn: 3 * sin(5.5 * phase),
    scaleY: 1 + 0.03 * sin(22 * phase),
  }),
  proud: ({ phase }) => ({ y: -2 - sin(1.4 * phase), turn: -2, scaleX: 0.99, scaleY: 1.035 }),
  playful: ({ phase }) => ({
    x: 7 * sin(2.6 * phase),
    y: -6 * abs(sin(5.2 * phase)),
    turn: -7 * cos(2.6 * phase),
  }),
  surprised: ({ phase, stateAge }) => ({ x: stateAge < 0.6 ? 0.8 * sin(55 * phase) : 0, symbol: "bang" }),
  shy: ({ phase }) => ({ x: -4, turn: -5 + 1.5 * sin(1.2 * phase), scaleX: 0.97, scaleY: 0.97, gaze: [-0.6, 0.6] }),
  sad: ({ phase, gaze }) => ({ y: 3, turn: -2 * sin(0.6 * phase), scaleX: 1.02, scaleY: 0.96, gaze: [gaze[0], 0.9] }),
  scared: ({ phase }) => ({ x: 1.6 * sin(60 * phase), scaleX: 0.97, scaleY: 0.95 }),
  sleeping: ({ phase }) => ({ y: 2, turn: 5, scaleY: 1 + 0.03 * sin(1.1 * phase), symbol: "z" }),
  drowsy: ({ phase }) => ({ y: 1.5, turn: 3 * sin(0.7 * phase) + 2 }),
  angry: ({ phase }) => {
    const isShaking = phase % FIT_OF_ANGER.period < FIT_OF_ANGER.duration;
    return { x: isShaking ? 3 * sin(48 * phase) : 0, scaleY: 0.98, symbol: isShaking ? "steam" : undefined };
  },
  confused: ({ phase }) => ({ turn: 7 * sin(2.1 * phase), symbol: "question" }),
  suspicious: ({ phase, gaze }) => ({ x: 4 * sin(0.8 * phase), gaze: [-0.7 * sign(sin(0.8 * phase)), gaze[1]] }),
};

/** The pose of each arm in degrees, left and right. A positive angle raises the arm outward. */
const ARM_POSES: Readonly<Record<MotionState, (phase: number) => readonly [left: number, right: number]>> = {
  idle: (phase) => [3 * sin(1.6 * phase), 3 * sin(1.6 * phase + 1)],
  listening: () => [6, 6],
  talking: (phase) => [12 + 12 * sin(4 * phase), 6 * sin(3 * phase)],
  thinking: (phase) => [2, 58 + 4 * sin(1.2 * phase)],
  searching: (phase) => [8 * sin(1.4 * phase), 42],
  working: (phase) => [10 * sin(10 * phase), 10 * sin(10 * phase + PI)],
  writing: (phase) => [10 * sin(10 * phase), 10 * sin(10 * phase + PI)],
  happy: (phase) => [28 + 16 * sin(7.2 * phase), 28 + 16 * sin(7.2 * phase + 0.6)],
  excited: (phase) => [112 + 16 * sin(9 * phase), 112 + 16 * sin(9 * phase + 1.2)],
  celebrate: (phase) => [112 + 16 * sin(9 * phase), 112 + 16 * sin(9 * phase + 1.2)],
  laughing: (phase) => [16 + 8 * sin(14 * phase), 16 + 8 * sin(14 * phase + 1)],
  proud: () => [-14, -14],
  playful: (phase) => [12 + 22 * sin(2.6 * phase), 12 - 22 * sin(2.6 * phase)],
  surprised: () => [92, 92],
  shy: () => [-14, -14],
  sad: () => [-12, -12],
  scared: (phase) => [104 + 3 * sin(50 * phase), 104 + 3 * sin(50 * phase + 1)],
  angry: () => [-6, -6],
  sleeping: () => [-8, -8],
  drowsy: () => [-8, -8],
  curious: () => [4, 22],
  confused: (phase) => [2, 60 + 8 * sin(5 * phase)],
  suspicious: () => [0, 0],
};

/** The minimum angle of an arm, in degrees. Smaller ones would reach into the body. */
const MIN_ARM_ANGLE = -14;

export function motionState(state: MascotState): MotionState {
  return isAliased(state) ? MOTION_ALIASES[state] : state;
}

/** `amplitude` scales all movements; 1 is the full movement. */
export function bodyPose(state: MotionState, input: PoseInput, amplitude: number): BodyPose {
  const { x = 0, y = 0, turn = 0, scaleX = 1, scaleY = 1, gaze = input.gaze, symbol } = POSES[state](input);
  return {
    x: x * amplitude,
    y: y * amplitude,
    turn: turn * amplitude,
    scaleX: 1 + (scaleX - 1) * amplitude,
    scaleY: 1 + (scaleY - 1) * amplitude,
    gaze,
    symbol,
  };
}

export function armPose(state: MotionState, phase: number): readonly [left: number, right: number] {
  const [left, right] = ARM_POSES[state](phase);
  return [max(left, MIN_ARM_ANGLE), max(right, MIN_ARM_ANGLE)];
}

interface Hop {
  readonly height: number;
  /**
   * The body is in the air until the fraction `air` of the hop. It is then squashed by the landing until the fraction
   * `landed`.
   */
  readonly air: number;
  readonly landed: number;
  readonly flatten: number;
  readonly widen: number;
}

function hopPose(progress: number, { height, air, landed, flatten, widen }: Hop): Partial<BodyPose> {
  if (progress < air) return { y: -height * sin((PI * progress) / air) };
  if (progress >= landed) return {};
  const squash = sin((PI * (progress - air)) / (landed - air));
  return { scaleX: 1 + widen * squash, scaleY: 1 - flatten * squash };
}

function isAliased(state: MascotState): state is keyof typeof MOTION_ALIASES {
  return Object.hasOwn(MOTION_ALIASES, state);
}
