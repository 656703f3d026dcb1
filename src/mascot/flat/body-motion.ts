import { FACE_BOX } from "../face/frames";

/** An oscillation: amplitude in face-box units, degrees or a fraction of the size, and period in milliseconds. */
type Swing = readonly [amplitude: number, period: number];

/** How the body moves in one state. Omitted components do not move. */
export interface BodyMotion {
  /** Vertical oscillation. */
  readonly bob?: Swing;
  /** How much the body flattens at the bottom of a bob. */
  readonly squash?: number;
  readonly circle?: Swing;
  readonly sway?: Swing;
  readonly pulse?: Swing;
  readonly jitter?: Swing;
  /** The constant tilt of the body, in degrees. */
  readonly tilt?: number;
  /** The scale at the start of the state, and the time in milliseconds in which it changes to 1. */
  readonly enter?: readonly [from: number, duration: number];
  /** The scale to which the body shrinks and at which it stays. */
  readonly settle?: number;
}

const CENTRE = FACE_BOX / 2;
const SETTLE_MS = 1200;

/** The body's SVG transform `elapsed` milliseconds into its state; empty for the identity transform. */
export function bodyMotionTransform(motion: BodyMotion, elapsed: number): string {
  const { bob, squash = 0, circle, sway, pulse, jitter, tilt = 0, enter, settle } = motion;
  const sineWave = (period: number, phase = 0) => Math.sin((2 * Math.PI * elapsed) / period + phase);
  const swingOffset = (way: Swing | undefined, phase = 0) => (way ? way[0] * sineWave(way[1], phase) : 0);

  const x = swingOffset(circle) + swingOffset(jitter);
  const y =
    swingOffset(circle, Math.PI / 2) - swingOffset(bob) + swingOffset(jitter && [jitter[0], jitter[1] * 0.63], 1.1);
  const rotation = tilt + swingOffset(sway);
  const flattening = bob ? squash * Math.max(0, -sineWave(bob[1])) : 0;
  const size =
    (1 + swingOffset(pulse)) *
    (enter ? entranceSize(enter, elapsed) : 1) *
    (settle === undefined ? 1 : 1 + (settle - 1) * easeInOutQuad(Math.min(elapsed / SETTLE_MS, 1)));

  return [
    (x !== 0 || y !== 0) && `translate(${x.toFixed(2)} ${y.toFixed(2)})`,
    rotation !== 0 && `rotate(${rotation.toFixed(2)} ${CENTRE} ${CENTRE})`,
    size !== 1 && scaleAbout(CENTRE, size),
    flattening !== 0 && scaleAbout(FACE_BOX, 1 + flattening / 2, 1 - flattening / 2),
  ]
    .filter(Boolean)
    .join(" ");
}

function entranceSize([from, duration]: readonly [number, number], elapsed: number): number {
  return elapsed >= duration ? 1 : from + (1 - from) * easeOutBack(Math.max(elapsed / duration, 0));
}

/** An SVG transform that scales about the point at height `y` on the vertical centre line. */
export function scaleAbout(y: number, scaleX: number, scaleY = scaleX): string {
  return `translate(${CENTRE} ${y}) scale(${scaleX.toFixed(4)} ${scaleY.toFixed(4)}) translate(${-CENTRE} ${-y})`;
}

/** An easing function that slightly overshoots 1 before it ends at 1. */
function easeOutBack(part: number): number {
  return 1 + 2.7 * (part - 1) ** 3 + 1.7 * (part - 1) ** 2;
}

function easeInOutQuad(part: number): number {
  return part < 0.5 ? 2 * part ** 2 : 1 - 2 * (1 - part) ** 2;
}
