import { hasSameParts } from "@/lib/records/same-parts";
import { createMorph } from "../face/morph";
import { framesOf } from "../face/pools";
import type { MascotState } from "../states";
import type { FacePose } from "./paint-face";
import { type Pause, STATE_MOTIONS } from "./state-motions";
import { untilSymbol } from "./symbols";

/** How a mascot is to look and behave. */
export interface FlatLook extends Pick<FacePose, "gazeX" | "gazeY" | "lookAround" | "turn" | "eyeScale"> {
  readonly state: MascotState;
  /** An eye frame that stays, whatever the state. */
  readonly expression?: number;
  /** How fast one expression turns into the next: the angular frequency of a spring, per second. */
  readonly spring: number;
  /** How far the body moves. At 0 it stands still, and nothing flies about. */
  readonly strength: number;
  /** A still picture. */
  readonly isPaused: boolean;
  /** The body rests, and the face lives on. */
  readonly isCalm: boolean;
}

/** All times are those of the page's clock, in milliseconds. */
export interface MascotLife {
  show(look: FlatLook, now: number): void;
  turnTo(frame: number): void;
  blink(now: number): void;
  /** Turns the face once around its body. */
  spin(now: number, duration: number): void;
  /** The face at this moment: the same record for as long as it stays as it is. */
  advance(now: number): FacePose;
  /** Since the state began. */
  elapsed(now: number): number;
  /** How long the mascot stays as it is: not at all while something moves, for ever as a still picture. */
  restsFor(now: number): number;
}

const BLINK_MS = 320;
const LIDS_ARE_SHUT = 0.42; // of a blink
const LONGEST_STEP = 0.1; // seconds; after a gap the face goes on from where it was
const GAZE_SPEED = 16;
const GAZE_REACHED = 0.005;

export function createMascotLife(first: FlatLook, startedAt: number): MascotLife {
  const morph = createMorph();
  let look = first;
  let stateSince = 0; // long ago: nobody makes an entrance because a list is shown
  let gazeX = first.gazeX;
  let gazeY = first.gazeY;
  let nextExpression = startedAt;
  let nextBlink = startedAt;
  let blinkSince = Number.NEGATIVE_INFINITY;
  let spinSince = 0;
  let spinUntil = 0;
  let movedAt: number | undefined;
  let face: FacePose;

  function startExpression(now: number): void {
    morph.turnTo(look.expression ?? framesOf(look.state)[0]);
    planExpression(now);
    planBlink(now);
  }

  function planExpression(now: number): void {
    const isFixed = look.expression !== undefined;
    nextExpression = isFixed ? Number.POSITIVE_INFINITY : now + within(STATE_MOTIONS[look.state].expression);
  }

  function planBlink(now: number): void {
    const { blink } = STATE_MOTIONS[look.state];
    nextBlink = blink ? now + within(blink) : Number.POSITIVE_INFINITY;
  }

  function isMoving(now: number): boolean {
    return (
      !morph.isSettled() ||
      gazeX !== look.gazeX ||
      gazeY !== look.gazeY ||
      now < blinkSince + BLINK_MS ||
      now < spinUntil ||
      (look.strength > 0 && !look.isCalm)
    );
  }

  function live(now: number): void {
    if (now >= nextExpression) {
      if (isPunctual(nextExpression, now)) morph.turnTo(otherFrame(framesOf(look.state), morph.target()));
      planExpression(now);
    }
    if (now >= nextBlink) {
      if (isPunctual(nextBlink, now)) blinkSince = now;
      planBlink(now);
    }
    const seconds = movedAt === undefined ? 0 : Math.min((now - movedAt) / 1000, LONGEST_STEP);
    morph.step(seconds, look.spring);
    gazeX = follow(gazeX, look.gazeX, seconds);
    gazeY = follow(gazeY, look.gazeY, seconds);
    movedAt = isMoving(now) ? now : undefined;
  }

  function standStill(): void {
    morph.finish();
    gazeX = look.gazeX;
    gazeY = look.gazeY;
    blinkSince = Number.NEGATIVE_INFINITY;
    spinUntil = 0;
    movedAt = undefined;
  }

  startExpression(startedAt);
  return {
    show(next, now) {
      const earlier = look;
      look = next;
      if (next.state !== earlier.state) stateSince = now;
      const isSame = next.state === earlier.state && next.expression === earlier.expression;
      if (!isSame || next.isPaused !== earlier.isPaused) startExpression(now);
    },
    turnTo: morph.turnTo,
    blink(now) {
      blinkSince = now;
    },
    spin(now, duration) {
      if (look.strength === 0) return;
      spinSince = now;
      spinUntil = now + duration;
    },
    advance(now) {
      if (look.isPaused) standStill();
      else live(now);
      const { lookAround, eyeScale } = look;
      const angle = now < spinUntil ? (360 * (now - spinSince)) / (spinUntil - spinSince) : 0;
      const lids = lidsAt((now - blinkSince) / BLINK_MS);
      const pose = { expression: morph.shown(), gazeX, gazeY, lookAround, turn: look.turn + angle, lids, eyeScale };
      if (!hasSameParts(face, pose)) face = pose;
      return face;
    },
    elapsed: (now) => now - stateSince,
    restsFor(now) {
      if (look.isPaused) return Number.POSITIVE_INFINITY;
      if (isMoving(now)) return 0;
      const { symbol } = STATE_MOTIONS[look.state];
      const symbolIn = symbol ? untilSymbol(symbol, now - stateSince) : Number.POSITIVE_INFINITY;
      return Math.max(Math.min(nextExpression - now, nextBlink - now, symbolIn), 0);
    },
  };
}

/** What fell due while nobody looked is left out, or else all faces would blink at once when the person comes back. */
function isPunctual(due: number, now: number): boolean {
  return now - due < 500;
}

/** How far the eyes are open during a blink. They never vanish. */
function lidsAt(part: number): number {
  if (part < 0 || part >= 1) return 1;
  const open = part < LIDS_ARE_SHUT ? 1 - part / LIDS_ARE_SHUT : (part - LIDS_ARE_SHUT) / (1 - LIDS_ARE_SHUT);
  return Math.max(open, 0.04);
}

function follow(value: number, target: number, seconds: number): number {
  const next = target + (value - target) * Math.exp(-GAZE_SPEED * seconds);
  return Math.abs(next - target) < GAZE_REACHED ? target : next;
}

function otherFrame(frames: readonly number[], shown: number): number {
  const others = frames.filter((frame) => frame !== shown);
  return others[Math.floor(Math.random() * others.length)] ?? frames[0] ?? shown;
}

function within([shortest, longest]: Pause): number {
  return shortest + Math.random() * (longest - shortest);
}
