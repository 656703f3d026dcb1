import type { DesignNode } from "@shared/design/types";
import { useEffect, useLayoutEffect, useState } from "react";
import { useCapturedKeys } from "../../chrome/use-captured-keys";
import { findNode } from "../../model/layer-tree";
import { boardTree, type DesignSession } from "../../model/session";
import { anchorsToPath, type Contour } from "../../model/vector/anchors";
import { pathString } from "../../model/vector/path-commands";
import { useSessionValue } from "../../session-context";
import { isPanMode, useCanvasState, useCanvasValue } from "../canvas-state";
import { pauseEndlessAnimations } from "../endless-animations";
import { onlySelectedLayer } from "../gestures/selected-layer";
import { findCanvasElement } from "../measure";
import type { OverlayProps } from "../overlays/overlay-props";
import { measureEditedVector } from "./edited-vector";
import { removeSelectedAnchor, toggleSmoothAt } from "./point-editing";
import { PointHandles } from "./point-handles";

export function PointEditorOverlay(props: OverlayProps) {
  const node = useSessionValue(editedVectorNode);
  return node && <PointEditor key={node.id} {...props} node={node} />;
}

function editedVectorNode(session: DesignSession): DesignNode | null {
  const { editing } = session.editor.get();
  const tree = boardTree(session, editing?.board);
  const node = editing && tree && findNode(tree, editing.node);
  return node?.type === "vector" ? node : null;
}

function PointEditor({ canvas, view, boxes, node }: OverlayProps & { readonly node: DesignNode }) {
  const [contours, setContours] = useState<readonly Contour[]>([]);
  const selected = useCanvasState(canvas, (state) => state.selectedAnchor);
  const isPanning = useCanvasValue(canvas, isPanMode);
  const close = () => canvas.editor.set({ editing: null });
  const removeAnchor = () => removeSelectedAnchor(canvas);
  const { undo, redo } = canvas.document;
  useCapturedKeys({
    Enter: close,
    Escape: close,
    Delete: removeAnchor,
    Backspace: removeAnchor,
    "Command+z": ({ shiftKey }) => (shiftKey ? redo() : undo()),
    "Command+y": redo,
  });

  useLayoutEffect(() => {
    const layer = onlySelectedLayer(canvas);
    return layer ? pauseEndlessAnimations(layer.element) : undefined;
  }, [canvas]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: any of them can move the points
  useLayoutEffect(() => setContours(measureEditedVector(canvas)?.onSurface ?? []), [canvas, node, view, boxes]);

  useEffect(() => {
    // The canvas captures the pointer for each press, so the browser dispatches clicks on the canvas.
    const element = findCanvasElement();
    const onDoubleClick = ({ clientX, clientY }: MouseEvent) => toggleSmoothAt(canvas, { x: clientX, y: clientY });
    element?.addEventListener("dblclick", onDoubleClick);
    return () => {
      element?.removeEventListener("dblclick", onDoubleClick);
      canvas.state.set({ selectedAnchor: null });
    };
  }, [canvas]);

  return (
    <>
      <svg
        aria-hidden="true"
        data-overlay="points"
        className={`absolute inset-0 size-full ${isPanning ? "" : "pointer-events-auto"}`}
      >
        <path className="fill-none stroke-accent" strokeWidth={1} d={pathString(anchorsToPath(contours))} />
        <PointHandles
          contours={contours}
          selected={selected ? contours[selected.contour]?.anchors[selected.anchor] : undefined}
          cursor="move"
        />
      </svg>
      <p className="absolute inset-x-6 bottom-4 mx-auto w-fit rounded-lg bg-card px-3 py-1.5 text-sm shadow-md">
        Drag points and handles · click the outline to add a point · Delete removes · Enter when done
      </p>
    </>
  );
}
