import { isUserAway, onUserReturn } from "../user-away";
import { watchNearViewport } from "../watch-near-viewport";
import { bakePending } from "./baked-bodies";
import type { PlushRenderer, Surroundings } from "./plush-renderer";

/**
 * One animation loop for all plush mascots of the page. It runs while any are mounted. While the user is away and no
 * bot is working, it only checks for changes from time to time.
 */

interface Registration {
  readonly renderer: PlushRenderer;
  isNear: boolean;
  drawnAt: number;
  hasFailed: boolean;
}

const BAKE_BUDGET_MS = 10;
/** The time between two frames of a mascot that barely moves, in milliseconds. */
const QUIET_INTERVAL_MS = { focused: 83, unfocused: 250 };
/** The time between two checks for a change while no mascot is animated. */
const RESTING_INTERVAL_MS = 1000;
/** The number of frames after which the symbols' colour is read again, because the user may switch the skin. */
const INK_READ_EVERY = 120;
const DEFAULT_INK = "#8a8f99";

const registrations = new Set<Registration>();
let pointer: Surroundings["pointer"];
let ink = DEFAULT_INK;
let frameCount = 0;
let pendingFrame = 0;
let restTimer: ReturnType<typeof setTimeout> | undefined;
let stopWaiting: (() => void) | undefined;

/** Animates a mascot while its canvas is in or near the viewport. Returns the function that stops it. */
export function animatePlush(canvas: HTMLCanvasElement, renderer: PlushRenderer): () => void {
  const registration = { renderer, isNear: true, drawnAt: 0, hasFailed: false };
  const stopWatching = watchNearViewport(canvas, (isNear) => {
    registration.isNear = isNear;
  });
  if (registrations.size === 0) watchPointer();
  registrations.add(registration);
  stopWaiting ??= onUserReturn(wake);
  wake();
  return () => {
    stopWatching();
    registrations.delete(registration);
    if (registrations.size > 0) return;
    stopWaiting?.();
    stopWaiting = undefined;
    clearTimeout(restTimer);
    cancelAnimationFrame(pendingFrame);
    pendingFrame = 0;
    unwatchPointer();
  };
}

function wake(): void {
  clearTimeout(restTimer);
  pendingFrame ||= requestAnimationFrame(drawAll);
}

function drawAll(now: number): void {
  pendingFrame = 0;
  if (frameCount++ % INK_READ_EVERY === 0) ink = readInkColor();
  const surroundings: Surroundings = { pointer, ink };
  const quietInterval = document.hasFocus() ? QUIET_INTERVAL_MS.focused : QUIET_INTERVAL_MS.unfocused;
  const isAway = isUserAway();
  let isAnyMoving = false;
  bakePending(BAKE_BUDGET_MS);
  for (const registration of registrations) {
    const { renderer, isNear, drawnAt } = registration;
    if (!isNear || (isAway && renderer.canRest(drawnAt))) continue;
    isAnyMoving = true;
    if (now - drawnAt < quietInterval && renderer.isQuiet(now, surroundings)) continue;
    registration.drawnAt = now;
    try {
      renderer.draw(now, surroundings);
    } catch (error) {
      if (!registration.hasFailed) console.warn("[plush]", error);
      registration.hasFailed = true;
    }
  }
  if (isAnyMoving) wake();
  else restTimer = setTimeout(wake, isAway ? RESTING_INTERVAL_MS : quietInterval);
}

function readInkColor(): string {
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
