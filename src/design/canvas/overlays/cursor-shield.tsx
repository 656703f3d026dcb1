import { useEffect } from "react";
import { type Canvas, isPanMode, useCanvasValue } from "../canvas-state";
import { findCanvasElement } from "../measure";
import type { OverlayProps } from "./overlay-props";

/**
 * An invisible element above boards and handles that shows a tool's cursor. If layers inherited the cursor, the browser
 * would have to restyle every one of them.
 */
export function CursorShield({ canvas }: OverlayProps) {
  const cursor = useCanvasValue(canvas, canvasCursor);
  // While the pointer is captured, the browser shows the cursor of the capturing element.
  useEffect(() => findCanvasElement()?.style.setProperty("cursor", cursor), [cursor]);
  return cursor && <div className="pointer-events-auto absolute inset-0" style={{ cursor }} />;
}

function canvasCursor(canvas: Canvas): string | null {
  const { tool } = canvas.editor.get();
  const gestureCursor = canvas.state.get().gesture?.cursor;
  if (gestureCursor) return gestureCursor;
  if (isPanMode(canvas)) return "grab";
  if (tool === "select") return null;
  return tool === "text" ? "text" : "crosshair";
}
