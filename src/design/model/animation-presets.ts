/* A layer's animation is stored as its CSS `animation` value, which refers to one of the format's preset keyframes. */

import { clamp } from "@shared/values/clamp";
import { cssWords, splitCssList } from "./css-values";

export const ANIMATION_PRESETS = [
  { id: "fade-in", label: "Fade in", easing: "ease-out", duration: 600, loop: false },
  { id: "slide-up", label: "Slide up", easing: "cubic-bezier(0.2, 0.8, 0.2, 1)", duration: 700, loop: false },
  { id: "pulse", label: "Pulse", easing: "ease-in-out", duration: 1600, loop: true },
  { id: "float", label: "Float", easing: "ease-in-out", duration: 3000, loop: true },
  { id: "spin", label: "Spin", easing: "linear", duration: 2000, loop: true },
] as const;

/** A preset with its settings. Times are in milliseconds. */
export interface AnimationChoice {
  readonly preset: string;
  readonly duration: number;
  readonly delay: number;
  readonly loop: boolean;
}

const NAME_PREFIX = "orvane-";
const MIN_DURATION_MS = 50;
const MAX_TIME_MS = 60_000;

function findAnimationPreset(id: string | undefined) {
  return ANIMATION_PRESETS.find((preset) => preset.id === id);
}

export function defaultAnimation(presetId: string): AnimationChoice {
  const { id, duration, loop } = findAnimationPreset(presetId) ?? ANIMATION_PRESETS[0];
  return { preset: id, duration, delay: 0, loop };
}

export function animationCss({ preset, duration, delay, loop }: AnimationChoice): string {
  const { id, easing } = findAnimationPreset(preset) ?? ANIMATION_PRESETS[0];
  const formatTime = (ms: number, min: number) =>
    `${Math.round(clamp(Number.isFinite(ms) ? ms : 0, min, MAX_TIME_MS))}ms`;
  return `${NAME_PREFIX}${id} ${formatTime(duration, MIN_DURATION_MS)} ${easing} ${formatTime(delay, 0)} ${loop ? "infinite" : "1 both"}`;
}

/** Parses an `animation` value; null unless it is a single preset animation. */
export function animationPresetOf(value: string | undefined): AnimationChoice | null {
  const words = cssWords(value);
  const preset = findAnimationPreset(words.find((word) => word.startsWith(NAME_PREFIX))?.slice(NAME_PREFIX.length));
  if (!preset || splitCssList(value, ",").length > 1) return null;
  const [duration = preset.duration, delay = 0] = words.flatMap((word) => parseTimeMs(word) ?? []);
  const count = words.find((word) => /^(?:infinite|\d*\.?\d+)$/.test(word));
  return { preset: preset.id, duration, delay, loop: count === "infinite" };
}

function parseTimeMs(word: string): number | null {
  const [, amount, unit] = /^(-?\d*\.?\d+)(ms|s)$/.exec(word) ?? [];
  return unit ? Math.round(Number(amount) * (unit === "s" ? 1000 : 1)) : null;
}
