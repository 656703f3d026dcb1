import { type Expression, expressionAt, interpolate } from "../face/expression";

/** Animates the expression of a face: morphs between eye frames, and blinks. All times are in milliseconds. */
export interface ExpressionCycle {
  /** Morphs to a frame and keeps it for at least `holdMs`. */
  morphTo(frame: number, now: number, holdMs: number): void;
  /** Morphs to another of the frames, once the current one has been held long enough. */
  changeFrameWhenDue(frames: readonly number[], now: number): void;
  target(): number;
  shown(now: number): Expression;
  blink(now: number): void;
  /** Blinks every few seconds, at random intervals. Call it for each frame. */
  blinkWhenDue(now: number): void;
  isBlinking(now: number): boolean;
  isMorphing(now: number): boolean;
  /** Returns how far the eyes are open, from nearly 0 to 1. */
  openness(now: number): number;
}

const MORPH_MS = 300;
const BLINK_MS = 320;
const BLINK_CLOSED_AT = 0.42; // The fraction of a blink at which the eyes are fully closed.
const MIN_OPENNESS = 0.04;

export function createExpressionCycle(startedAt: number): ExpressionCycle {
  let target = 0;
  let from = expressionAt(target);
  let to = from;
  let morphSince = Number.NEGATIVE_INFINITY;
  let nextDrift = startedAt + 2500;
  let blinkSince = Number.NEGATIVE_INFINITY;
  let nextBlink = startedAt + 800 + Math.random() * 3000;

  const currentExpression = (now: number) =>
    interpolate(from, to, easeInOutQuad(Math.min((now - morphSince) / MORPH_MS, 1)));
  const isBlinking = (now: number) => now - blinkSince < BLINK_MS;

  function morphTo(frame: number, now: number, holdMs: number): void {
    nextDrift = now + holdMs;
    if (frame === target) return;
    from = currentExpression(now);
    to = expressionAt(frame);
    target = frame;
    morphSince = now;
  }

  return {
    morphTo,
    changeFrameWhenDue(frames, now) {
      if (now < nextDrift) return;
      const others = frames.length > 1 ? frames.filter((frame) => frame !== target) : frames;
      morphTo(others[Math.trunc(Math.random() * others.length)] ?? target, now, 2200 + Math.random() * 2400);
    },
    target: () => target,
    shown: currentExpression,
    blink(now) {
      blinkSince = now;
    },
    blinkWhenDue(now) {
      if (now < nextBlink || isBlinking(now)) return;
      blinkSince = now;
      nextBlink = now + 2300 + Math.random() * 3200;
    },
    isBlinking,
    isMorphing: (now) => now - morphSince < MORPH_MS,
    openness(now) {
      if (!isBlinking(now)) return 1;
      const progress = (now - blinkSince) / BLINK_MS;
      const openness =
        progress < BLINK_CLOSED_AT
          ? 1 - progress / BLINK_CLOSED_AT
          : (progress - BLINK_CLOSED_AT) / (1 - BLINK_CLOSED_AT);
      return Math.max(openness, MIN_OPENNESS);
    },
  };
}

export function easeInOutQuad(progress: number): number {
  return progress < 0.5 ? 2 * progress ** 2 : 1 - (2 - 2 * progress) ** 2 / 2;
}
