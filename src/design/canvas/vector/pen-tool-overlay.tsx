import { useLayoutEffect, useState } from "react";
import { setTool } from "../../actions/editor";
import { useCapturedKeys } from "../../chrome/use-captured-keys";
import type { Point } from "../../model/geometry";
import { currentPage, subscribeToSession } from "../../model/session";
import { anchorsToPath, mapContour } from "../../model/vector/anchors";
import { pathString } from "../../model/vector/path-commands";
import { toPagePoint, toScreenPoint } from "../../model/viewport";
import { type Canvas, isPanMode, type PenPath, useCanvasState, useCanvasValue } from "../canvas-state";
import { toSurfacePoint } from "../measure";
import type { OverlayProps } from "../overlays/overlay-props";
import { finishPenPath, removeLastPenAnchor, wouldClosePenPath } from "./pen";
import { PointHandles } from "./point-handles";

/** The path that the pen is drawing. */
export function PenToolOverlay(props: OverlayProps) {
  const pen = useCanvasState(props.canvas, (state) => state.pen);
  useFinishOnLeave(props.canvas);
  return pen && <UnfinishedPath {...props} pen={pen} />;
}

/** Finishes the path when the user switches to another tool or page, or closes the design or the window. */
function useFinishOnLeave(canvas: Canvas): void {
  useLayoutEffect(() => {
    const unsubscribe = subscribeToSession(canvas, () => {
      const { pen } = canvas.state.get();
      if (!pen) return;
      const isOnPage = currentPage(canvas)?.artboards.some(({ id }) => id === pen.board);
      if (!isOnPage || canvas.editor.get().tool !== "pen") finishPenPath(canvas);
    });
    // Listen in the capture phase, so that the path is committed before the session sends its unsaved changes.
    const finishPath = () => finishPenPath(canvas);
    window.addEventListener("beforeunload", finishPath, { capture: true });
    return () => {
      window.removeEventListener("beforeunload", finishPath, { capture: true });
      unsubscribe();
      finishPath();
    };
  }, [canvas]);
}

function UnfinishedPath({ canvas, view, gesture, pen }: OverlayProps & { readonly pen: PenPath }) {
  const [pointer, setPointer] = useState<Point | null>(null);
  const isPanning = useCanvasValue(canvas, isPanMode);
  if (gesture && pointer) setPointer(null);
  const leavePenTool = () => setTool(canvas, "select");
  const removeLast = () => removeLastPenAnchor(canvas);
  useCapturedKeys({
    Enter: leavePenTool,
    Escape: leavePenTool,
    Backspace: removeLast,
    Delete: removeLast,
    "Command+z": ({ shiftKey }) => shiftKey || removeLast(),
  });

  const contour = mapContour({ closed: false, anchors: pen.anchors }, (point) => toScreenPoint(point, view));
  const rubberBand = pointer && { closed: false, anchors: [...contour.anchors.slice(-1), pointer] };
  return (
    <svg
      aria-hidden="true"
      data-overlay="pen"
      className={`absolute inset-0 size-full fill-none stroke-accent ${isPanning ? "" : "pointer-events-auto"}`}
      style={{ cursor: pointer && wouldClosePenPath(canvas, toPagePoint(pointer, view)) ? "pointer" : "crosshair" }}
      onPointerMove={({ clientX, clientY }) => setPointer(toSurfacePoint({ x: clientX, y: clientY }))}
      onContextMenu={(event) => {
        event.preventDefault();
        event.stopPropagation();
      }}
    >
      <path d={pathString(anchorsToPath([contour]))} strokeWidth={1.5} />
      {rubberBand && <path d={pathString(anchorsToPath([rubberBand]))} strokeWidth={1} strokeDasharray="4 3" />}
      <PointHandles contours={[contour]} />
    </svg>
  );
}
