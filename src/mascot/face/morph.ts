import { between, type Expression, expressionAt, frameIndex } from "./expression";

/** A face on its way from one expression to the next, drawn by a spring that does not swing over. */
export interface Morph {
  shown(): Expression;
  /** The frame that it is or will be. */
  target(): number;
  isSettled(): boolean;
  /** Sets out from what is shown now, to any whole number's frame. */
  turnTo(frame: number): void;
  /** The spring's angular frequency is per second. */
  step(seconds: number, spring: number): void;
  finish(): void;
}

const SETTLED = 0.001;

export function createMorph(): Morph {
  let target = 0;
  let from = expressionAt(target);
  let to = from;
  let shown = from;
  let part = 1;
  let velocity = 0;

  function finish(): void {
    part = 1;
    velocity = 0;
    shown = to;
  }

  return {
    shown: () => shown,
    target: () => target,
    isSettled: () => part === 1,
    turnTo(frame) {
      if (frameIndex(frame) === target) return;
      target = frameIndex(frame);
      from = shown;
      to = expressionAt(target);
      part = 0;
      velocity = 0;
    },
    step(seconds, spring) {
      if (part === 1) return;
      velocity += (-2 * spring * velocity - spring ** 2 * (part - 1)) * seconds;
      part += velocity * seconds;
      const isMoving = Math.abs(part - 1) > SETTLED || Math.abs(velocity) > SETTLED;
      if (isMoving) shown = between(from, to, part);
      else finish();
    },
    finish,
  };
}
