import { vectorBetween } from "../../model/geometry";
import { type Canvas, isPanMode } from "../canvas-state";
import type { Gesture, Press } from "./gesture";

export function startPan(canvas: Canvas, press: Press): Gesture | null {
  if (!press.isMiddleButton && !isPanMode(canvas)) return null;
  let last = press.client;
  return {
    cursor: "grabbing",
    // Move by the distance since the last step, not since the start, because the wheel may zoom in between.
    move({ client }) {
      const step = vectorBetween(last, client);
      last = client;
      canvas.viewport.set((view) => ({ ...view, x: view.x + step.x, y: view.y + step.y }));
      return undefined;
    },
  };
}
