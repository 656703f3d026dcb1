import { hasSameParts } from "@/lib/records/same-parts";
import { createMascotLife, type FlatLook } from "./mascot-life";
import { type FacePose, paintFace } from "./paint-face";
import { paintMascot, partsOf } from "./paint-mascot";
import { watchNearness } from "./watch-nearness";

export interface MascotHandle {
  blink(): void;
  /** Turns the face once around its body, in so many milliseconds. */
  spin(duration?: number): void;
  /** Shows an eye frame until the expression next changes. */
  setExpression(frame: number): void;
}

export interface MascotAnimation extends MascotHandle {
  show(look: FlatLook): void;
  stop(): void;
}

const SPIN_MS = 900;

/**
 * Draws a mascot and keeps it alive. It is drawn again only while something of it moves near the visible part of the
 * page; in between it sleeps, and a paused one does nothing at all.
 */
export function animateMascot(picture: Element, first: FlatLook): MascotAnimation {
  const parts = partsOf(picture);
  const life = createMascotLife(first, performance.now());
  let look = first;
  let paintedFace: FacePose | undefined;
  let hasFailed = false;
  let isNear = true;
  let frame = 0;
  let alarm: ReturnType<typeof setTimeout> | undefined;
  let stopWatching: (() => void) | undefined;

  function draw(now: number): void {
    frame = 0;
    try {
      const face = life.advance(now);
      if (face !== paintedFace) paintFace(parts, face);
      paintedFace = face;
      paintMascot(parts, look, life.elapsed(now));
    } catch (error) {
      if (!hasFailed) console.warn("[mascot] frame failed:", error);
      hasFailed = true;
    }
    const rest = life.restsFor(now);
    if (rest === 0) wake();
    else if (rest < Number.POSITIVE_INFINITY) alarm = setTimeout(wake, rest);
  }

  function wake(): void {
    clearTimeout(alarm);
    if (isNear) frame ||= requestAnimationFrame(draw);
  }

  function sleep(): void {
    clearTimeout(alarm);
    cancelAnimationFrame(frame);
    frame = 0;
  }

  function goOn(): void {
    if (!look.isPaused) {
      stopWatching ??= watchNearness(picture, (near) => {
        isNear = near;
        if (near) wake();
        else sleep();
      });
      wake();
      return;
    }
    stop();
    draw(performance.now());
  }

  function stop(): void {
    sleep();
    stopWatching?.();
    stopWatching = undefined;
    isNear = true;
  }

  draw(performance.now()); // before the picture is first seen
  goOn();
  return {
    show(next) {
      if (hasSameParts(look, next)) return;
      look = next;
      life.show(next, performance.now());
      goOn();
    },
    blink() {
      life.blink(performance.now());
      goOn();
    },
    spin(duration = SPIN_MS) {
      life.spin(performance.now(), duration);
      goOn();
    },
    setExpression(index) {
      life.turnTo(index);
      goOn();
    },
    stop,
  };
}
