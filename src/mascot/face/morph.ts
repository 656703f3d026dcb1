import { type Expression, expressionAt, frameIndex, interpolate } from "./expression";

/** Animates the transition between expressions with a critically damped spring (no overshoot). */
export interface Morph {
  shown(): Expression;
  /** Returns the frame that is shown or being morphed to. */
  target(): number;
  isSettled(): boolean;
  /** Starts morphing from the current shape to a frame. Any integer is accepted and wraps around. */
  morphTo(frame: number): void;
  /** Advances the animation. `spring` is the angular frequency, in radians per second. */
  advance(seconds: number, spring: number): void;
  finish(): void;
}

const SETTLED = 0.001;

export function createMorph(): Morph {
  let target = 0;
  let from = expressionAt(target);
  let to = from;
  let shown = from;
  let progress = 1;
  let velocity = 0;

  function finish(): void {
    progress = 1;
    velocity = 0;
    shown = to;
  }

  return {
    shown: () => shown,
    target: () => target,
    isSettled: () => progress === 1,
    morphTo(frame) {
      if (frameIndex(frame) === target) return;
      target = frameIndex(frame);
      from = shown;
      to = expressionAt(target);
      progress = 0;
      velocity = 0;
    },
    advance(seconds, spring) {
      if (progress === 1) return;
      velocity += (-2 * spring * velocity - spring ** 2 * (progress - 1)) * seconds;
      progress += velocity * seconds;
      const isMoving = Math.abs(progress - 1) > SETTLED || Math.abs(velocity) > SETTLED;
      if (isMoving) shown = interpolate(from, to, progress);
      else finish();
    },
    finish,
  };
}
