import type { DesignArtboard } from "@shared/design/types";
import type { ComponentProps } from "react";
import { useStoredSwitch } from "@/lib/storage/stored-switch";
import { rulersShown } from "../../model/canvas-aids";
import { AXES, type Axis, DIMENSION_OF } from "../../model/geometry";
import { RULER_SIZE } from "../../model/ruler-ticks";
import { currentPage } from "../../model/session";
import { type CanvasViewport, toScreenBox } from "../../model/viewport";
import { useEditorState, useSessionValue } from "../../session-context";
import { type GuideDrag, useCanvasState } from "../canvas-state";
import { AXIS_CURSORS, boxStyle, type OverlayProps } from "../overlays/overlay-props";
import { rulerBoard } from "./guide-drag";
import { Ruler } from "./ruler";

/** The width of the area around a guide in which it can be dragged, in pixels. */
const GRIP_PX = 7;
const LABEL_GAP_PX = 4;

/** The guides. Render them below the handles, because a layer that has snapped to a guide must still be resizable. */
export function Guides({ view, gesture }: OverlayProps) {
  const isShown = useStoredSwitch(rulersShown);
  const boards = useSessionValue((session) => currentPage(session)?.artboards);
  if (!isShown) return null;
  const drag = gesture?.guide;
  return (
    <>
      {boards?.map((each) => each.guides && <BoardGuides key={each.id} board={each} view={view} drag={drag} />)}
      {drag && (
        <Guide board={drag.board} axis={drag.axis} at={drag.at} view={view} className={drag.off ? "opacity-35" : ""} />
      )}
    </>
  );
}

export function Rulers({ canvas, view, boxes, gesture }: OverlayProps) {
  const isShown = useStoredSwitch(rulersShown);
  const board = useSessionValue(rulerBoard);
  const size = useCanvasState(canvas, (state) => state.size);
  if (!isShown) return null;
  const drag = gesture?.guide;
  return (
    <>
      {AXES.map((axis) => (
        <Ruler
          key={axis}
          axis={axis}
          length={size[DIMENSION_OF[axis]]}
          view={view}
          board={board}
          extent={boxes.extent}
        />
      ))}
      <div
        className="absolute top-0 left-0 border-r border-b bg-panel"
        style={{ width: RULER_SIZE, height: RULER_SIZE }}
      />
      {drag && !drag.off && <GuideLabel drag={drag} view={view} />}
    </>
  );
}

function BoardGuides({ board, view, drag }: { board: DesignArtboard; view: CanvasViewport; drag?: GuideDrag }) {
  // A drawing tool must be able to start on a guide, and a click must reach the text that is being edited below one.
  const isDraggable = useEditorState(({ tool, editing }) => tool === "select" && !editing);
  const isDragged = (axis: Axis, at: number) => drag?.board.id === board.id && drag.axis === axis && drag.from === at;
  return AXES.flatMap((axis) =>
    board.guides?.[axis]
      .filter((at) => !isDragged(axis, at))
      .map((at) => (
        <Guide
          key={`${axis}${at}`}
          {...{ board, axis, at, view }}
          data-guide={at}
          data-guide-axis={axis}
          data-guide-board={board.id}
          title="Drag onto the ruler to remove"
          className={isDraggable ? "pointer-events-auto" : ""}
        />
      )),
  );
}

interface GuideProps extends ComponentProps<"div"> {
  readonly board: DesignArtboard;
  readonly axis: Axis;
  readonly at: number;
  readonly view: CanvasViewport;
}

function Guide({ board, axis, at, view, ...stripProps }: GuideProps) {
  const onScreen = toScreenBox(board, view);
  const start = Math.round(onScreen[axis] + at * view.zoom - GRIP_PX / 2);
  const strip = { ...onScreen, [axis]: start, [DIMENSION_OF[axis]]: GRIP_PX };
  return (
    <div style={{ ...boxStyle(strip), cursor: AXIS_CURSORS[axis] }} {...stripProps}>
      <div className={`absolute bg-danger ${axis === "x" ? "inset-x-0.75 inset-y-0" : "inset-x-0 inset-y-0.75"}`} />
    </div>
  );
}

function GuideLabel({ drag: { board, axis, at }, view }: { drag: GuideDrag; view: CanvasViewport }) {
  const place = { x: RULER_SIZE, y: RULER_SIZE, [axis]: toScreenBox(board, view)[axis] + at * view.zoom };
  return (
    <div
      className="absolute whitespace-nowrap rounded-xs bg-danger px-1.5 py-px font-medium text-danger-ink text-xs tabular-nums"
      style={{ left: place.x + LABEL_GAP_PX, top: place.y + LABEL_GAP_PX }}
    >
      {axis.toUpperCase()} {at}
    </div>
  );
}
