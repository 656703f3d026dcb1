import type { CSSProperties } from "react";
import type { Axis, Box } from "../../model/geometry";
import type { CanvasViewport } from "../../model/viewport";
import type { Canvas, GestureFeedback } from "../canvas-state";
import type { TurnedBox } from "../measure";
import type { OverlayBoxes } from "./measure-overlays";

/**
 * The props of every overlay. Overlays are positioned in surface coordinates and ignore the pointer unless they enable
 * it.
 */
export interface OverlayProps {
  readonly canvas: Canvas;
  readonly view: CanvasViewport;
  readonly boxes: OverlayBoxes;
  readonly gesture: GestureFeedback | null;
}

export const AXIS_CURSORS: Readonly<Record<Axis, string>> = { x: "ew-resize", y: "ns-resize" };

export const ACCENT_PILL =
  "absolute whitespace-nowrap rounded-xs bg-accent px-1.5 py-px font-medium text-accent-ink text-xs tabular-nums";

export function boxStyle({ x, y, width, height }: Box): CSSProperties {
  return { position: "absolute", left: x, top: y, width, height };
}

export function turnedBoxStyle(box: TurnedBox): CSSProperties {
  const isUpright = box.angle === 0 && !box.isMirrored;
  const transform = isUpright ? undefined : `rotate(${box.angle}deg) scaleY(${box.isMirrored ? -1 : 1})`;
  return { ...boxStyle(box), transform };
}
