import type { CSSProperties } from "react";
import type { Axis } from "../../model/geometry";
import { draggedSide, RESIZE_HANDLES, type ResizeHandle } from "../../model/resize";
import type { TurnedBox } from "../measure";
import { type OverlayProps, turnedBoxStyle } from "./overlay-props";

const ROTATE_HANDLES = ["nw", "ne", "se", "sw"] as const;
/**
 * The cursors of the handles, clockwise in steps of 45 degrees like `RESIZE_HANDLES`. Opposite handles share a cursor.
 */
const HANDLE_CURSORS = ["nwse-resize", "ns-resize", "nesw-resize", "ew-resize"];
/** The distance from a corner to the centre of the area where a press rotates the layer. */
const ROTATE_OFFSET_PX = 11;
const HANDLE_SIZE_PX = 8;
/**
 * The size in pixels below which the handles are placed outside the box. Otherwise they would leave no space to drag
 * the layer itself.
 */
const MIN_SIZE_UNDER_HANDLES_PX = 16;

const ROTATE_ARROW = "M4 13a7.5 7.5 0 0 1 9-9M10.5 1.5 13.5 4 11 7M1.5 10.5 4 13.5 7 11";
const ROTATE_ICON = `<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20" viewBox="-2 -2 20 20" fill="none"
  stroke-linecap="round" stroke-linejoin="round"><path d="${ROTATE_ARROW}" stroke="white" stroke-width="3.5"/>
  <path d="${ROTATE_ARROW}" stroke="black" stroke-width="1.4"/></svg>`;
const ROTATE_CURSOR = `url("data:image/svg+xml,${encodeURIComponent(ROTATE_ICON)}") 10 10, crosshair`;

/** The handles to resize and rotate the selection. Gestures recognise them by their data attributes. */
export function Handles({ boxes: { handles } }: OverlayProps) {
  if (!handles) return null;
  const outset = Math.min(handles.box.width, handles.box.height) < MIN_SIZE_UNDER_HANDLES_PX ? HANDLE_SIZE_PX / 2 : 0;
  return (
    <div style={turnedBoxStyle(handles.box)}>
      {handles.canRotate &&
        ROTATE_HANDLES.map((handle) => (
          <div
            key={handle}
            data-rotate-handle={handle}
            className="pointer-events-auto absolute size-3.5 -translate-1/2"
            style={{ ...handlePosition(handle, outset + ROTATE_OFFSET_PX), cursor: ROTATE_CURSOR }}
          />
        ))}
      {RESIZE_HANDLES.map((handle) => (
        <div
          key={handle}
          data-resize-handle={handle}
          className="inset-ring-[1.5px] inset-ring-accent pointer-events-auto absolute size-2 -translate-1/2 rounded-[2px] bg-white"
          style={{ ...handlePosition(handle, outset), cursor: resizeCursor(handle, handles.box) }}
        />
      ))}
    </div>
  );
}

function handlePosition(handle: ResizeHandle, outset: number): CSSProperties {
  const positionAlong = (axis: Axis) => {
    const side = draggedSide(handle, axis);
    return `calc(${50 + side * 50}% + ${side * outset}px)`;
  };
  return { left: positionAlong("x"), top: positionAlong("y") };
}

/** Returns the cursor for the direction in which the handle points on the screen. */
function resizeCursor(handle: ResizeHandle, { angle, isMirrored }: TurnedBox): string | undefined {
  const index = RESIZE_HANDLES.indexOf(handle);
  return HANDLE_CURSORS.at(((isMirrored ? 2 - index : index) + Math.round(angle / 45)) % HANDLE_CURSORS.length);
}
