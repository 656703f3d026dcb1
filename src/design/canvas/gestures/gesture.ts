import { type Point, vectorBetween } from "../../model/geometry";
import type { Canvas, GestureFeedback } from "../canvas-state";
import type { CanvasTarget } from "../measure";

export interface Pointer {
  readonly client: Point;
  readonly page: Point;
  readonly shift: boolean;
  readonly alt: boolean;
  /** Ctrl, or Cmd on a Mac. */
  readonly command: boolean;
  /** Set at the end of a gesture that the system broke off. */
  readonly isCancelled?: boolean;
}

export interface Press extends Pointer {
  readonly isMiddleButton: boolean;
  /** What was pressed: also a handle or a label. */
  readonly element: Element;
  /** The board and layer under the pointer. */
  readonly target: CanvasTarget | null;
}

/** One drag. It measures once, at its start, and computes each move from that and the total travel. */
export interface Gesture {
  readonly cursor?: string;
  /** Called at most once per frame. Returns what to show until the next move. */
  move?(pointer: Pointer): GestureFeedback | undefined;
  /** Called on release and cancel, after the last move. */
  end?(pointer: Pointer): void;
}

/** Returns null if the press is not for this gesture, and `NO_DRAG` if it is but nothing can be dragged. */
export type GestureStarter = (canvas: Canvas, press: Press) => Gesture | null;

export const NO_DRAG: Gesture = {};

/** How far the pointer must travel on screen before a press moves something. */
export const DRAG_THRESHOLD_PX = 3;

/** Starts the gesture only once the pointer has travelled this far on screen, so that a click measures nothing. */
export function afterTravel(press: Press, distance: number, start: () => Gesture, onClick?: () => void): Gesture {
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

/** The value of a data attribute on the element or its nearest ancestor that has it. */
export function markerOf(element: Element, attribute: `data-${string}`): string | undefined {
  return element.closest(`[${attribute}]`)?.getAttribute(attribute) ?? undefined;
}
