import { isShallowEqual } from "@/lib/records/structural-sharing";
import type { Point } from "../face/eye";
import { FACE_BOX } from "../face/frames";
import { type MascotState, WORKING_STATES } from "../states";
import { accessoryOf } from "./accessories";
import { bakedBody } from "./baked-bodies";
import { bodyGeometry } from "./body-geometry";
import { motionState } from "./body-pose";
import { createBrush } from "./brush";
import { contextOf, PLUSH_VIEW_BOX, type Region, showRegion } from "./canvas";
import { drawFigure } from "./draw-figure";
import { createPlushAnimator, stillFigure } from "./plush-animator";
import type { PlushLook } from "./plush-look";
import { createParticles } from "./plush-particles";
import { REACTIONS, type ReactionName } from "./reactions";

/** What all mascots of the page have around them. */
export interface Surroundings {
  /** In viewport pixels; absent while the pointer is outside the page. */
  readonly pointer?: { readonly x: number; readonly y: number; readonly movedAt: number };
  /** The colour of state symbols. */
  readonly ink: string;
}

/** Draws one plush mascot on its canvas. `plush-loop` decides when. Times are `performance.now()` milliseconds. */
export interface PlushRenderer {
  show(look: PlushLook): void;
  /** Whether a few frames per second are enough. */
  isQuiet(now: number, surroundings: Surroundings): boolean;
  /** Whether drawing can stop while the user is away: the mascot is not at work, and its last change was drawn. */
  canRest(drawnAt: number): boolean;
  draw(now: number, surroundings: Surroundings): void;
  blink(): void;
  /** Plays a short reaction; without a name, one that is typical of the bot. */
  react(name?: ReactionName): void;
  setExpression(frame: number): void;
}

/** Below this display size, in pixels, details would only blur. */
const SMALL = 48;
/** Below this size, a mascot shows no accessory. */
const TINY = 30;
/** Without accessories, a mascot can fill more of its canvas. */
const TINY_VIEW_BOX: Region = { x: FACE_BOX / 2 - 106, y: 34, width: 212, height: 212 };

const QUIET_STATES: readonly MascotState[] = ["idle", "sleeping", "drowsy"];
/** How long a mascot needs to show a new look, its fur included. */
const SETTLING_MS = 3000;
/** How long a mascot stays attentive after the pointer has moved near it. */
const ATTENTION_MS = 1200;

/** The confetti that states throw by themselves. */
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

  function gazeAt({ pointer }: Surroundings): Point {
    if (!pointer || !look.tracksPointer || look.state === "sleeping" || !isNear(canvas, pointer)) return [0, 0];
    const { left, top, width, height } = canvas.getBoundingClientRect();
    const x = (pointer.x - left - width / 2) / Math.max(1.1 * width, 160);
    const y = (pointer.y - top - 0.45 * height) / Math.max(1.1 * height, 160);
    return [Math.min(Math.max(x, -1), 1), Math.min(Math.max(y, -1), 1)];
  }

  function throwParticles(now: number): void {
    const { box } = bodyGeometry(look.body);
    const reaction = animator.reaction(now);
    const [shape, chance = 0] = (reaction && REACTIONS[reaction].emits) ?? [];
    if (shape && Math.random() < chance) particles.float(box, shape);
    const confetti = CONFETTI.get(motionState(look.state));
    if (!confetti || now - lastBurst < confetti.everyMs) return;
    particles.burst(box, confetti.count);
    lastBurst = now;
  }

  /** Whether the last frame had its fur, which is painted some time after the first frame. */
  let hasFur = false;

  return {
    show(next) {
      if (isShallowEqual(look, next)) return;
      look = next; // a still mascot is drawn again for a new object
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
      if (WORKING_STATES.has(look.state) || look.lipSync || drawnAt - changedAt < SETTLING_MS) return false;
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
        ? stillFigure(look, isSmall)
        : animator.advance(look, { now, gaze: gazeAt(surroundings), hasPointer: !!pointer });
      const accessory = isTiny ? undefined : accessoryOf(look.prop);
      drawFigure(brush, look, figure, { accessory, baked, pixelsPerUnit, ink, isSmall });
      if (look.isStill) return;
      if (!isSmall) throwParticles(now);
      particles.step(now);
      particles.draw(brush);
    },
    blink: () => animator.blink(performance.now()),
    react: (name) => animator.react(look, performance.now(), name),
    setExpression: (frame) => animator.setExpression(frame, performance.now()),
  };
}

/** The resolution at which to bake the body of a mascot of this size, in pixels. */
function plushResolution(size: number): number {
  if (size <= 48) return 170;
  if (size <= 96) return 280;
  return size <= 200 ? 440 : 640;
}

/** Whether the pointer is over the canvas, or no further from it than its own width. */
function isNear(canvas: HTMLCanvasElement, { x, y }: { readonly x: number; readonly y: number }): boolean {
  const { left, top, right, bottom, width } = canvas.getBoundingClientRect();
  const margin = Math.max(width, 48);
  return x >= left - margin && x <= right + margin && y >= top - margin && y <= bottom + margin;
}
