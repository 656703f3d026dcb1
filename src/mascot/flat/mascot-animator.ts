import { isShallowEqual } from "@/lib/records/structural-sharing";
import { createMorph } from "../face/morph";
import { framesOf } from "../face/pools";
import type { MascotState } from "../states";
import type { FacePose } from "./paint-face";
import { type DelayRange, STATE_MOTIONS } from "./state-motions";
import { timeUntilSymbol } from "./symbols";

/** The inputs of a mascot's animation. */
export interface FlatLook extends Pick<FacePose, "gazeX" | "gazeY" | "lookAround" | "turn" | "eyeScale"> {
  readonly state: MascotState;
  /** A fixed eye frame that overrides the state's frames. */
  readonly expression?: number;
  /** The speed of expression changes: a spring's angular frequency, in radians per second. */
  readonly spring: number;
  /** Whether the mascot is a static image. */
  readonly isPaused: boolean;
  /** Whether the body stays still. The face is still animated. */
  readonly isCalm: boolean;
  /**
   * Whether this is the mascot of a voice call. It keeps moving even without keyboard or pointer input, because the
   * user is listening.
   */
  readonly speaks: boolean;
}

/** A mascot's animation state, independent of the DOM. All times are `performance.now()` milliseconds. */
export interface MascotAnimator {
  setLook(look: FlatLook, now: number): void;
  turnTo(frame: number): void;
  blink(now: number): void;
  /** Spins the face once around the body. */
  spin(now: number, duration: number): void;
  /**
   * Advances to `now` and returns the pose. An unchanged pose is returned as the same object. `isResting` prevents new
   * expressions and blinks.
   */
  advance(now: number, isResting: boolean): FacePose;
  /**
   * Whether a transition is in progress, such as a blink or the entrance animation of a state. It must not be frozen
   * halfway.
   */
  isInTransition(now: number): boolean;
  /** Milliseconds since the current state began. */
  elapsed(now: number): number;
  /** Milliseconds until the next paint is needed: 0 while something moves, Infinity while paused. */
  nextPaintIn(now: number): number;
}

/** The time that a new state is animated before the mascot may rest. */
const ENTRANCE_MS = 3000;
const BLINK_MS = 320;
const BLINK_CLOSED_AT = 0.42; // The fraction of a blink at which the eyes are fully closed.
const MAX_STEP = 0.1; // In seconds. It limits the step after a pause, so that the face does not jump.
const GAZE_SPEED = 16;
const GAZE_REACHED = 0.005;

export function createMascotAnimator(first: FlatLook, startedAt: number): MascotAnimator {
  const morph = createMorph();
  let look = first;
  let stateSince = 0; // Far in the past, so that mounting does not play the state's entrance animation.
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
    morph.morphTo(look.expression ?? framesOf(look.state)[0]);
    scheduleExpression(now);
    scheduleBlink(now);
  }

  function scheduleExpression(now: number): void {
    const isFixed = look.expression !== undefined;
    nextExpression = isFixed ? Number.POSITIVE_INFINITY : now + randomDelay(STATE_MOTIONS[look.state].expression);
  }

  function scheduleBlink(now: number): void {
    const { blink } = STATE_MOTIONS[look.state];
    nextBlink = blink ? now + randomDelay(blink) : Number.POSITIVE_INFINITY;
  }

  function isFaceMoving(now: number): boolean {
    return (
      !morph.isSettled() ||
      gazeX !== look.gazeX ||
      gazeY !== look.gazeY ||
      now < blinkSince + BLINK_MS ||
      now < spinUntil
    );
  }

  function isMoving(now: number): boolean {
    return isFaceMoving(now) || !look.isCalm;
  }

  /** Returns the milliseconds until the state's symbol next replaces the body; 0 while it does. */
  function timeUntilSymbolShown(now: number): number {
    const { symbol } = STATE_MOTIONS[look.state];
    return symbol ? timeUntilSymbol(symbol, now - stateSince) : Number.POSITIVE_INFINITY;
  }

  function renderFrame(now: number, isResting: boolean): void {
    if (now >= nextExpression) {
      if (!isResting && isRecent(nextExpression, now))
        morph.morphTo(randomOtherFrame(framesOf(look.state), morph.target()));
      scheduleExpression(now);
    }
    if (now >= nextBlink) {
      if (!isResting && isRecent(nextBlink, now)) blinkSince = now;
      scheduleBlink(now);
    }
    const seconds = movedAt === undefined ? 0 : Math.min((now - movedAt) / 1000, MAX_STEP);
    morph.advance(seconds, look.spring);
    gazeX = approachGaze(gazeX, look.gazeX, seconds);
    gazeY = approachGaze(gazeY, look.gazeY, seconds);
    movedAt = isMoving(now) ? now : undefined;
  }

  function finishTransitions(): void {
    morph.finish();
    gazeX = look.gazeX;
    gazeY = look.gazeY;
    blinkSince = Number.NEGATIVE_INFINITY;
    spinUntil = 0;
    movedAt = undefined;
  }

  startExpression(startedAt);
  return {
    setLook(next, now) {
      const earlier = look;
      look = next;
      if (next.state !== earlier.state) stateSince = now;
      const isSame = next.state === earlier.state && next.expression === earlier.expression;
      if (!isSame || next.isPaused !== earlier.isPaused) startExpression(now);
    },
    turnTo: morph.morphTo,
    blink(now) {
      blinkSince = now;
    },
    spin(now, duration) {
      spinSince = now;
      spinUntil = now + duration;
    },
    advance(now, isResting) {
      if (look.isPaused) finishTransitions();
      else renderFrame(now, isResting);
      const { lookAround, eyeScale } = look;
      const angle = now < spinUntil ? (360 * (now - spinSince)) / (spinUntil - spinSince) : 0;
      const lids = blinkScale((now - blinkSince) / BLINK_MS);
      const pose = { expression: morph.shown(), gazeX, gazeY, lookAround, turn: look.turn + angle, lids, eyeScale };
      if (!isShallowEqual(face, pose)) face = pose;
      return face;
    },
    isInTransition: (now) => now - stateSince < ENTRANCE_MS || isFaceMoving(now) || timeUntilSymbolShown(now) === 0,
    elapsed: (now) => now - stateSince,
    nextPaintIn(now) {
      if (look.isPaused) return Number.POSITIVE_INFINITY;
      if (isMoving(now)) return 0;
      return Math.max(Math.min(nextExpression - now, nextBlink - now, timeUntilSymbolShown(now)), 0);
    },
  };
}

/**
 * Whether a scheduled event is recent enough to play. Overdue events are skipped; otherwise all mascots would blink at
 * once when the page becomes visible again.
 */
function isRecent(due: number, now: number): boolean {
  return now - due < 500;
}

/** Returns the eyes' vertical scale at a fraction of a blink. It never reaches 0, so the eyes stay visible. */
function blinkScale(part: number): number {
  if (part < 0 || part >= 1) return 1;
  const open = part < BLINK_CLOSED_AT ? 1 - part / BLINK_CLOSED_AT : (part - BLINK_CLOSED_AT) / (1 - BLINK_CLOSED_AT);
  return Math.max(open, 0.04);
}

function approachGaze(value: number, target: number, seconds: number): number {
  const next = target + (value - target) * Math.exp(-GAZE_SPEED * seconds);
  return Math.abs(next - target) < GAZE_REACHED ? target : next;
}

function randomOtherFrame(frames: readonly number[], shown: number): number {
  const others = frames.filter((frame) => frame !== shown);
  return others[Math.floor(Math.random() * others.length)] ?? frames[0] ?? shown;
}

function randomDelay([shortest, longest]: DelayRange): number {
  return shortest + Math.random() * (longest - shortest);
}
