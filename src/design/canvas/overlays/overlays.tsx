import { type ComponentType, useLayoutEffect, useState } from "react";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { ReplyOutlines } from "../../agent/review/reply-outlines";
import { useDesignDocument, useEditorState } from "../../session-context";
import { type Canvas, useCanvasState } from "../canvas-state";
import { measureAtRest } from "../endless-animations";
import { onlySelectedLayer } from "../gestures/selected-layer";
import { PrototypeOverlay } from "../prototype/prototype-overlay";
import { Guides, Rulers } from "../rulers/rulers-and-guides";
import { SpacingOverlay } from "../spacing/spacing-overlay";
import { useViewport } from "../use-viewport";
import { PenToolOverlay } from "../vector/pen-tool-overlay";
import { PointEditorOverlay } from "../vector/point-editor-overlay";
import { CursorShield } from "./cursor-shield";
import { AltDistances, GestureMarks } from "./feedback";
import { Handles } from "./handles";
import { measureOverlays, NO_OVERLAY_BOXES, type OverlayBoxes } from "./measure-overlays";
import { Outlines } from "./outlines";
import type { OverlayProps } from "./overlay-props";
import { SizeLabel } from "./size-label";

/** The overlays, from the lowest to the topmost. */
const OVERLAYS: Record<string, ComponentType<OverlayProps>> = {
  Guides,
  Outlines,
  SpacingOverlay,
  Handles,
  GestureMarks,
  AltDistances,
  SizeLabel,
  ReplyOutlines,
  PrototypeOverlay,
  CursorShield,
  PenToolOverlay,
  PointEditorOverlay,
  Rulers,
};

/**
 * The layer with all overlays, which is above the boards and not scaled. Render it after the boards, so that it can
 * measure their new elements before the browser paints.
 */
export function Overlays({ canvas }: { canvas: Canvas }) {
  const view = useViewport(canvas.viewport);
  const state = useCanvasState(canvas, (current) => current);
  const editor = useEditorState((current) => current);
  const snapshot = useDesignDocument((current) => current.snapshot);
  const [boxes, setBoxes] = useState(NO_OVERLAY_BOXES);

  // biome-ignore lint/correctness/useExhaustiveDependencies: any of them can move or change what is measured
  useLayoutEffect(() => {
    const measured = measureAtRest(onlySelectedLayer(canvas)?.element, () => measureOverlays(canvas));
    setBoxes((known) => reuseUnchanged<OverlayBoxes>(known, measured));
  }, [canvas, view, state, editor, snapshot]);

  return (
    <div className="pointer-events-none absolute inset-0 contain-strict">
      {Object.entries(OVERLAYS).map(([name, Overlay]) => (
        <Overlay key={name} canvas={canvas} view={view} boxes={boxes} gesture={state.gesture} />
      ))}
    </div>
  );
}
