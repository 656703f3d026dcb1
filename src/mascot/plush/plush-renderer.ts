import { isShallowEqual } from "@/lib/records/structural-sharing";
import type { Point } from "../face/eye";
import { FACE_BOX } from "../face/frames";
import { type MascotState, WORKING_STATES } from "../states";
import { findAccessory } from "./accessories";
import { bakedBody } from "./baked-bodies";
import { bodyGeometry } from "./body-geometry";
import { motionState } from "./body-pose";
import { createBrush } from "./brush";
import { contextOf, PLUSH_VIEW_BOX, type Region, showRegion } from "./canvas";
import { drawFigure } from "./draw-figure";
import { createPlushAnimator, createStillFigure } from "./plush-animator";
import type { PlushLook } from "./plush-look";
import { createParticles } from "./plush-particles";
import { REACTIONS, type ReactionName } from "./reactions";

/** The state of the page that affects all of its mascots. */
export interface Surroundings {
  /** The pointer's position in viewport pixels; undefined while it is outside the page. */
  readonly pointer?: { readonly x: number; readonly y: number; readonly movedAt: number };
  /** The colour of state symbols. */
  readonly ink: string;
}

/**
 * Draws one plush mascot on its canvas, whenever `plush-loop` requests it. Times are `performance.now()` milliseconds.
 */
export interface PlushRenderer {
  setLook(look: PlushLook): void;
  /** Whether a few frames per second are enough. */
  isQuiet(now: number, surroundings: Surroundings): boolean;
  /** Whether drawing can stop while the user is away: the mascot is not working, and its last change has been drawn. */
  canRest(drawnAt: number): boolean;
  draw(now: number, surroundings: Surroundings): void;
  blink(): void;
  /** Plays a short reaction; without a name, one of the bot's favourites. */
  react(name?: ReactionName): void;
  setExpression(frame: number): void;
}

/** The display size in pixels below which details are left out, because they would only blur. */
const SMALL = 48;
/** The display size in pixels below which a mascot has no accessory. */
const TINY = 30;
/** The region that a tiny mascot shows. Without accessories, the body can fill more of the canvas. */
const TINY_VIEW_BOX: Region = { x: FACE_BOX / 2 - 106, y: 34, width: 212, height: 212 };

const QUIET_STATES: readonly MascotState[] = ["idle", "sleeping", "drowsy"];
/**
 * The time after a change during which a mascot is drawn even if it could rest, so that its new look and fur appear.
 */
const SETTLING_MS = 3000;
/** The time for which a mascot keeps its full frame rate after the pointer has moved near it. */
const ATTENTION_MS = 1200;

/** The confetti that a state emits, by state. */
const CONFETTI = new Map([
  ["excited", { everyMs: 650, count: 7 }],
  ["celebrate", { everyMs: 500, count: 9 }],
]);

export function createPlushRenderer(canvas: HTMLCanvasElement, size: number, first: PlushLook): PlushRenderer {
  const [isSmall, isTiny] = [size < SMALL, size < TINY];
  const viewBox = isTiny ? TINY_VIEW_BOX : PLUSH_VIEW_BOX;
  const context = contextOf(canvas);
  const animator = createPlushAnimator(performance.now(), isSmall);
  const particles = createParticles();
  let look = first;
  let changedAt = performance.now();
  let lastBurst = 0;
  let drawnStill: { readonly look: PlushLook; readonly hasFur: boolean; readonly pixels: number } | undefined;

  function gazeDirection({ pointer }: Surroundings): Point {
    if (!pointer || !look.tracksPointer || look.state === "sleeping" || !isNear(canvas, pointer)) return [0, 0];
    const { left, top, width, height } = canvas.getBoundingClientRect();
    const x = (pointer.x - left - width / 2) / Math.max(1.1 * width, 160);
    const y = (pointer.y - top - 0.45 * height) / Math.max(1.1 * height, 160);
    return [Math.min(Math.max(x, -1), 1), Math.min(Math.max(y, -1), 1)];
  }

  function emitParticles(now: number): void {
    const { box } = bodyGeometry(look.body);
    const reaction = animator.reaction(now);
    const [shape, chance = 0] = (reaction && REACTIONS[reaction].emits) ?? [];
    if (shape && Math.random() < chance) particles.emitFloatingShape(box, shape);
    const confetti = CONFETTI.get(motionState(look.state));
    if (!confetti || now - lastBurst < confetti.everyMs) return;
    particles.burst(box, confetti.count);
    lastBurst = now;
  }

  /** Whether the last frame showed the body with fur, which is baked some time after the first frame. */
  let hasFur = false;

  return {
    setLook(next) {
      if (isShallowEqual(look, next)) return;
      look = next; // A still mascot is redrawn only if this object changes.
      changedAt = performance.now();
    },
    isQuiet(now, { pointer }) {
      if (look.isStill || look.lipSync) return false;
      if (!look.isCalm && !QUIET_STATES.includes(look.state)) return false;
      if (animator.isBusy(now) || !particles.isEmpty()) return false;
      return !pointer || now - pointer.movedAt >= ATTENTION_MS || !isNear(canvas, pointer);
    },
    canRest(drawnAt) {
      if (!hasFur) return false;
      // An idle bot can have a working state as its default expression, but is calm then.
      const isAtWork = (WORKING_STATES.has(look.state) && !look.isCalm) || look.lipSync;
      if (isAtWork || drawnAt - changedAt < SETTLING_MS) return false;
      return !animator.isBusy(drawnAt) && !animator.isMorphing(drawnAt) && particles.isEmpty();
    },
    draw(now, surroundings) {
      const pixels = Math.round(size * Math.min(globalThis.devicePixelRatio || 1, 2));
      const baked = bakedBody({ body: look.body, color: look.color, resolution: plushResolution(size) });
      hasFur = baked !== undefined;
      if (look.isStill) {
        if (drawnStill?.look === look && drawnStill.hasFur === hasFur && drawnStill.pixels === pixels) return;
        drawnStill = { look, hasFur, pixels };
      } else drawnStill = undefined;

      if (canvas.width !== pixels) canvas.width = canvas.height = pixels;
      const pixelsPerUnit = pixels / viewBox.width;
      context.resetTransform();
      context.clearRect(0, 0, pixels, pixels);
      showRegion(context, viewBox, pixelsPerUnit);
      const brush = createBrush(context, pixelsPerUnit);
      const { ink, pointer } = surroundings;
      const figure = look.isStill
        ? createStillFigure(look, isSmall)
        : animator.advance(look, { now, gaze: gazeDirection(surroundings), hasPointer: !!pointer });
      const accessory = isTiny ? undefined : findAccessory(look.prop);
      drawFigure(brush, look, figure, { accessory, baked, pixelsPerUnit, ink, isSmall });
      if (look.isStill) return;
      if (!isSmall) emitParticles(now);
      particles.moveParticles(now);
      particles.drawParticles(brush);
    },
    blink: () => animator.blink(performance.now()),
    react: (name) => animator.react(look, performance.now(), name),
    setExpression: (frame) => animator.setExpression(frame, performance.now()),
  };
}

/** Returns the resolution in pixels at which to bake the body of a mascot of this size. */
function plushResolution(size: number): number {
  if (size <= 48) return 170;
  if (size <= 96) return 280;
  return size <= 200 ? 440 : 640;
}

/** Whether the pointer is over the canvas, or no further away than the canvas is wide. */
function isNear(canvas: HTMLCanvasElement, { x, y }: { readonly x: number; readonly y: number }): boolean {
  const { left, top, right, bottom, width } = canvas.getBoundingClientRect();
  const margin = Math.max(width, 48);
  return x >= left - margin && x <= right + margin && y >= top - margin && y <= bottom + margin;
}
