import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import { watchNearViewport } from "../watch-near-viewport";
import { bakePending } from "./baked-bodies";
import type { PlushRenderer, Surroundings } from "./plush-renderer";

/** One animation loop for all plush mascots of the page. It runs while there are any. */

interface Registration {
  readonly renderer: PlushRenderer;
  isNear: boolean;
  drawnAt: number;
  hasFailed: boolean;
}

const BAKE_BUDGET_MS = 10;
/** The time between two frames of a mascot that barely moves. */
const QUIET_INTERVAL_MS = { focused: 83, unfocused: 250 };
/** How often the colour of the symbols is read, in frames: the skin can change. */
const INK_READ_EVERY = 120;
const DEFAULT_INK = "#8a8f99";

const registrations = new Set<Registration>();
let pointer: Surroundings["pointer"];
let ink = DEFAULT_INK;
let frameCount = 0;
let pendingFrame = 0;

/** Animates a mascot while its canvas is in or near the viewport. Returns the function that stops it. */
export function animatePlush(canvas: HTMLCanvasElement, renderer: PlushRenderer): () => void {
  const registration = { renderer, isNear: true, drawnAt: 0, hasFailed: false };
  const stopWatching = watchNearViewport(canvas, (isNear) => {
    registration.isNear = isNear;
  });
  if (registrations.size === 0) watchPointer();
  registrations.add(registration);
  pendingFrame ||= requestAnimationFrame(drawAll);
  return () => {
    stopWatching();
    registrations.delete(registration);
    if (registrations.size > 0) return;
    cancelAnimationFrame(pendingFrame);
    pendingFrame = 0;
    unwatchPointer();
  };
}

function drawAll(now: number): void {
  if (frameCount++ % INK_READ_EVERY === 0) ink = readInk();
  const surroundings: Surroundings = { pointer, isReducedMotion: prefersReducedMotion(), ink };
  const quietInterval = document.hasFocus() ? QUIET_INTERVAL_MS.focused : QUIET_INTERVAL_MS.unfocused;
  bakePending(BAKE_BUDGET_MS);
  for (const registration of registrations) {
    const { renderer, isNear, drawnAt } = registration;
    if (!isNear || (now - drawnAt < quietInterval && renderer.isQuiet(now, surroundings))) continue;
    registration.drawnAt = now;
    try {
      renderer.draw(now, surroundings);
    } catch (error) {
      if (!registration.hasFailed) console.warn("[plush]", error);
      registration.hasFailed = true;
    }
  }
  pendingFrame = requestAnimationFrame(drawAll);
}

function readInk(): string {
  return getComputedStyle(document.documentElement).getPropertyValue("--color-ink-tertiary").trim() || DEFAULT_INK;
}

function watchPointer(): void {
  addEventListener("pointermove", rememberPointer, { passive: true });
  document.documentElement.addEventListener("pointerleave", forgetPointer);
}

function unwatchPointer(): void {
  removeEventListener("pointermove", rememberPointer);
  document.documentElement.removeEventListener("pointerleave", forgetPointer);
  forgetPointer();
}

function rememberPointer({ clientX, clientY }: PointerEvent): void {
  pointer = { x: clientX, y: clientY, movedAt: performance.now() };
}

function forgetPointer(): void {
  pointer = undefined;
}
