import { type Point, vectorBetween } from "../../model/geometry";
import type { Canvas, GestureFeedback } from "../canvas-state";
import type { CanvasTarget } from "../measure";

export interface Pointer {
  readonly client: Point;
  readonly page: Point;
  readonly shift: boolean;
  readonly alt: boolean;
  /** Whether Ctrl, or Cmd on a Mac, is held. */
  readonly command: boolean;
  /** Whether the gesture was interrupted by the system. Set only at its end. */
  readonly isCancelled?: boolean;
}

export interface Press extends Pointer {
  readonly isMiddleButton: boolean;
  /** The pressed element. It can also be a handle or a label. */
  readonly element: Element;
  /** The board and layer under the pointer. */
  readonly target: CanvasTarget | null;
}

/**
 * A drag on the canvas. It measures elements only once, at its start, and computes each move from these measurements
 * and the total distance.
 */
export interface Gesture {
  readonly cursor?: string;
  /** Called at most once per frame. Returns the marks to show until the next move. */
  move?(pointer: Pointer): GestureFeedback | undefined;
  /** Called once on release or cancellation, after the last move. */
  end?(pointer: Pointer): void;
}

/**
 * Starts a gesture. Returns null if the press does not belong to this gesture, and `NO_DRAG` if it does but there is
 * nothing to drag.
 */
export type GestureStarter = (canvas: Canvas, press: Press) => Gesture | null;

export const NO_DRAG: Gesture = {};

/** The distance in screen pixels that the pointer must travel before a press moves something. */
export const DRAG_THRESHOLD_PX = 3;

/**
 * Returns a gesture that starts only after the pointer has travelled this distance on the screen, so that a click
 * measures no elements.
 */
export function startAfterTravel(press: Press, distance: number, start: () => Gesture, onClick?: () => void): Gesture {
  let gesture: Gesture | undefined;
  return {
    move(pointer) {
      const { x, y } = vectorBetween(press.client, pointer.client);
      if (Math.hypot(x, y) >= distance) gesture ??= start();
      return gesture?.move?.(pointer);
    },
    end: (pointer) => (gesture ? gesture.end?.(pointer) : onClick?.()),
  };
}

/** Returns the value of a data attribute, from the element or its nearest ancestor that has one. */
export function findMarker(element: Element, attribute: `data-${string}`): string | undefined {
  return element.closest(`[${attribute}]`)?.getAttribute(attribute) ?? undefined;
}
