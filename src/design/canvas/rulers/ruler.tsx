import type { DesignArtboard } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { classNames } from "@/ui/class-names";
import { type Axis, type Box, CROSS_AXIS, endOf } from "../../model/geometry";
import { RULER_SIZE, type RulerScale, rulerTicks, rulerToScreen } from "../../model/ruler-ticks";
import type { CanvasViewport } from "../../model/viewport";
import { AXIS_CURSORS } from "../overlays/overlay-props";

interface RulerProps {
  readonly axis: Axis;
  readonly length: number;
  readonly view: CanvasViewport;
  readonly board: DesignArtboard | undefined;
  /** The box of the selection, in page coordinates. */
  readonly extent: Box | null;
}

/**
 * A ruler along one edge of the canvas. The left ruler is the top one, mirrored along the diagonal; its labels are
 * mirrored back, so that they read upwards.
 */
export function Ruler({ axis, length, view, board, extent }: RulerProps) {
  const scale = { offset: view[axis], zoom: view.zoom, origin: board?.[axis] ?? 0 };
  const ticks = rulerTicks(length, scale);
  const isVertical = axis === "y";
  const tickLines = (major: boolean, top: number) =>
    ticks.map((tick) => (tick.major === major ? `M${Math.round(tick.at) + 0.5} ${top}V${RULER_SIZE}` : "")).join("");
  return (
    <div
      data-guide-axis={CROSS_AXIS[axis]}
      data-ruler={axis}
      title={board && "Drag onto the artboard for a guide"}
      className="pointer-events-auto absolute top-0 left-0 origin-top-left overflow-clip border-b bg-panel text-[9px] tabular-nums"
      style={{
        width: length,
        height: RULER_SIZE,
        cursor: board && AXIS_CURSORS[CROSS_AXIS[axis]],
        transform: isVertical ? "matrix(0, 1, 1, 0, 0, 0)" : undefined,
      }}
    >
      <svg aria-hidden="true" className="absolute inset-0 size-full stroke-ink-secondary" strokeWidth={1}>
        <path d={tickLines(true, 8)} opacity={0.6} />
        <path d={tickLines(false, 14)} opacity={0.35} />
        {ticks
          .filter(({ major }) => major)
          .map(({ at, value }) => (
            <text
              key={value}
              x={3}
              y={10}
              transform={`translate(${Math.round(at)}) scale(${isVertical ? -1 : 1} 1)`}
              className="fill-ink-secondary stroke-none"
            >
              {value}
            </text>
          ))}
      </svg>
      {extent && (
        <RulerRangeLabel
          from={extent[axis] - scale.origin}
          to={endOf(extent, axis) - scale.origin}
          scale={scale}
          isVertical={isVertical}
        />
      )}
    </div>
  );
}

interface RulerRangeLabelProps {
  readonly from: number;
  readonly to: number;
  readonly scale: RulerScale;
  readonly isVertical: boolean;
}

/** Highlights the range of the selection on the ruler, with its first and last value. */
function RulerRangeLabel({ from, to, scale, isVertical }: RulerRangeLabelProps) {
  const [first, last] = [roundTo(from, 0), roundTo(to, 0)];
  const pill = classNames(
    "absolute top-0.5 rounded-xs bg-accent px-1 font-medium text-accent-ink leading-3.5",
    isVertical && "-scale-x-100",
  );
  return (
    <div
      className="absolute inset-y-0 min-w-px bg-accent/20"
      style={{ left: rulerToScreen(from, scale), width: (to - from) * scale.zoom }}
    >
      <span className={`${pill} right-full`}>{first}</span>
      {last !== first && <span className={`${pill} left-full`}>{last}</span>}
    </div>
  );
}
