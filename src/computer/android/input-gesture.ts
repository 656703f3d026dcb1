import { clamp } from "@shared/values/clamp";

interface Point {
  readonly x: number;
  readonly y: number;
}

/** User input for the phone. Points run from 0 to 1 across the picture, whose size in pixels is sent along. */
export type AndroidInputEvent =
  | ({ readonly type: "tap" } & Point & PictureSize)
  | ({
      readonly type: "swipe";
      readonly fromX: number;
      readonly fromY: number;
      readonly toX: number;
      readonly toY: number;
      readonly durationMs: number;
    } & PictureSize)
  | { readonly type: "key"; readonly key: AndroidKey }
  | { readonly type: "text"; readonly text: string };

type AndroidKey = "up" | "down" | "left" | "right" | "delete" | "enter" | "back" | "tab" | "home" | "recent";

interface PictureSize {
  readonly width: number;
  readonly height: number;
}

const KEYS: Readonly<Record<string, AndroidKey>> = {
  ArrowDown: "down",
  ArrowLeft: "left",
  ArrowRight: "right",
  ArrowUp: "up",
  Backspace: "delete",
  Delete: "delete",
  Enter: "enter",
  Escape: "back",
  Tab: "tab",
};

/** A press that moves less than this fraction of the picture is a tap. */
const SWIPE_DISTANCE = 0.012;
const SCROLL_DURATION_MS = 260;

/** The event for a press and its release. */
export function pressGesture(from: Point, to: Point, durationMs: number, size: PictureSize): AndroidInputEvent {
  if (Math.hypot(to.x - from.x, to.y - from.y) < SWIPE_DISTANCE) return { type: "tap", ...to, ...size };
  return { type: "swipe", fromX: from.x, fromY: from.y, toX: to.x, toY: to.y, durationMs, ...size };
}

/**
 * The swipe that corresponds to a trackpad gesture, given the sums of its deltas. Undefined for an accidental touch.
 */
export function scrollGesture(deltas: Point, size: PictureSize): AndroidInputEvent | undefined {
  const isHorizontal = Math.abs(deltas.x) > Math.abs(deltas.y);
  const amount = isHorizontal ? deltas.x : deltas.y;
  if (Math.abs(amount) < 2) return undefined;
  const distance = clamp(Math.abs(amount) / 500, 0.18, 0.45) * (amount > 0 ? -1 : 1);
  const from = { x: 0.5, y: isHorizontal ? 0.5 : 0.65 };
  const to = isHorizontal ? { ...from, x: from.x + distance } : { ...from, y: from.y + distance };
  return pressGesture(from, to, SCROLL_DURATION_MS, size);
}

/** The event for a key press; undefined for a key that is not forwarded to the phone. */
export function keyGesture(event: {
  readonly key: string;
  readonly metaKey: boolean;
  readonly ctrlKey: boolean;
  readonly altKey: boolean;
}): AndroidInputEvent | undefined {
  if (event.metaKey || event.ctrlKey || event.altKey) return undefined;
  const key = KEYS[event.key];
  if (key) return { type: "key", key };
  return /^[A-Za-z0-9 _.,@-]$/.test(event.key) ? { type: "text", text: event.key } : undefined;
}
