import { isShallowEqual } from "@/lib/records/structural-sharing";
import type { MascotHandle } from "../mascot-handle";
import { WORKING_STATES } from "../states";
import { isUserAway, onUserReturn } from "../user-away";
import { watchNearViewport } from "../watch-near-viewport";
import { createMascotAnimator, type FlatLook } from "./mascot-animator";
import { type FacePose, paintFace } from "./paint-face";
import { findMascotParts, paintMascot } from "./paint-mascot";

export interface MascotAnimation extends MascotHandle {
  setLook(look: FlatLook): void;
  stop(): void;
}

const SPIN_MS = 900;

/**
 * Runs a mascot's animation loop. It paints only while something moves and the mascot is in or near the viewport;
 * otherwise it waits for a timer. Nothing is scheduled for a paused mascot, or for one that is not working while the
 * user is away.
 */
export function animateMascot(svg: Element, first: FlatLook): MascotAnimation {
  const parts = findMascotParts(svg);
  const animator = createMascotAnimator(first, performance.now());
  let look = first;
  let paintedFace: FacePose | undefined;
  /** Whether the last painted frame shows the current look with all transitions finished. */
  let isSettled = false;
  let hasFailed = false;
  let isNear = true;
  let frame = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stopWatching: (() => void) | undefined;
  let stopWaiting: (() => void) | undefined;

  /** Whether to stop once all transitions have finished. */
  function mayRest(): boolean {
    // An idle bot can have a working state as its default expression, but is calm then.
    const isAtWork = (WORKING_STATES.has(look.state) && !look.isCalm) || look.speaks;
    return isUserAway() && !isAtWork;
  }

  function paint(now: number): void {
    frame = 0;
    try {
      const face = animator.advance(now, mayRest());
      if (face !== paintedFace) paintFace(parts, face);
      paintedFace = face;
      paintMascot(parts, look, animator.elapsed(now));
    } catch (error) {
      if (!hasFailed) console.warn("[mascot] frame failed:", error);
      hasFailed = true;
    }
    const rest = animator.nextPaintIn(now);
    isSettled = rest > 0 || !animator.isInTransition(now);
    if (rest === 0) wake();
    else if (rest < Number.POSITIVE_INFINITY) timer = setTimeout(wake, rest);
  }

  function wake(): void {
    clearTimeout(timer);
    const canRest = mayRest() && isSettled && !animator.isInTransition(performance.now());
    if (isNear && !canRest) frame ||= requestAnimationFrame(paint);
  }

  function sleep(): void {
    clearTimeout(timer);
    cancelAnimationFrame(frame);
    frame = 0;
  }

  function resume(): void {
    if (!look.isPaused) {
      stopWatching ??= watchNearViewport(svg, (near) => {
        isNear = near;
        if (near) wake();
        else sleep();
      });
      stopWaiting ??= onUserReturn(wake);
      wake();
      return;
    }
    stop();
    paint(performance.now());
  }

  function stop(): void {
    sleep();
    stopWatching?.();
    stopWatching = undefined;
    stopWaiting?.();
    stopWaiting = undefined;
    isNear = true;
  }

  paint(performance.now()); // Paint synchronously, so that the first visible frame has a face.
  resume();
  return {
    setLook(next) {
      if (isShallowEqual(look, next)) return;
      look = next;
      isSettled = false;
      animator.setLook(next, performance.now());
      resume();
    },
    blink() {
      animator.blink(performance.now());
      resume();
    },
    spin(duration = SPIN_MS) {
      animator.spin(performance.now(), duration);
      resume();
    },
    setExpression(index) {
      animator.turnTo(index);
      resume();
    },
    stop,
  };
}
