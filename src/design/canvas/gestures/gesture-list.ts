import { startLinkDrag } from "../prototype/link-drag";
import { startGuideDrag } from "../rulers/guide-drag";
import { startSpacingDrag } from "../spacing/spacing-drag";
import { startPen } from "../vector/pen";
import { startPointEdit } from "../vector/point-editing";
import { startBoardMove } from "./board-move";
import { startDraw } from "./draw";
import type { GestureStarter } from "./gesture";
import { startPan } from "./pan";
import { startResize } from "./resize";
import { startRotate } from "./rotate";
import { startSelect } from "./select";

/** All gestures of the canvas. A press is handled by the first one that accepts it. */
export const GESTURES: readonly GestureStarter[] = [
  startPan,
  startGuideDrag,
  startPen,
  startPointEdit,
  startDraw,
  startLinkDrag,
  startSpacingDrag,
  startResize,
  startRotate,
  startBoardMove,
  startSelect,
];
