// biome-ignore-all lint/suspicious/noArrayIndexKey: lines and marks have no identity and no state
import type { CSSProperties } from "react";
import { type Box, boxAround, boxBetween, centerOf } from "../../model/geometry";
import type { Line, Mark } from "../../model/snapping/marks";
import { type CanvasViewport, toScreenBox } from "../../model/viewport";
import { boxStyle } from "./overlay-props";

/** The colour of spacing marks in every skin. It differs from the accent colour, which marks the selection. */
export const SPACING_COLOR = "#f24e9a";
const ACCENT = "var(--color-accent)";

function screenSpanOf({ x1, y1, x2, y2 }: Line, view: CanvasViewport): Box {
  return toScreenBox(boxBetween({ x: x1, y: y1 }, { x: x2, y: y2 }), view);
}

/** Returns the style of a 1 px line between two points in page coordinates. */
function canvasLineStyle(line: Line, view: CanvasViewport, isDashed = false, color = ACCENT): CSSProperties {
  const span = screenSpanOf(line, view);
  const border = `1px ${isDashed ? "dashed" : "solid"} ${color}`;
  if (line.y1 === line.y2) return { ...boxStyle({ ...span, y: span.y - 0.5 }), borderTop: border };
  return { ...boxStyle({ ...span, x: span.x - 0.5 }), borderLeft: border };
}

export function markLabelBox(mark: Mark, view: CanvasViewport): Box {
  return boxAround(centerOf(screenSpanOf(mark, view)), { width: String(mark.value).length * 6 + 8, height: 14 });
}

interface CanvasLinesProps {
  lines: readonly Line[] | undefined;
  view: CanvasViewport;
  isDashed?: boolean;
}

export function CanvasLines({ lines = [], view, isDashed }: CanvasLinesProps) {
  return lines.map((line, index) => (
    <div key={index} data-overlay="line" style={canvasLineStyle(line, view, isDashed)} />
  ));
}

interface DistanceMarksProps {
  marks: readonly Mark[] | undefined;
  view: CanvasViewport;
  color?: string;
}

export function DistanceMarks({ marks = [], view, color }: DistanceMarksProps) {
  return marks.map((mark, index) => <DistanceMark key={index} mark={mark} view={view} color={color} />);
}

function DistanceMark({ mark, view, color }: { mark: Mark; view: CanvasViewport; color?: string }) {
  return (
    <>
      <div style={canvasLineStyle(mark, view, false, color)} />
      <div
        data-overlay="distance"
        className="rounded-xs bg-accent text-center font-medium text-2xs text-accent-ink tabular-nums"
        style={{ ...boxStyle(markLabelBox(mark, view)), ...(color && { background: color, color: "white" }) }}
      >
        {mark.value}
      </div>
    </>
  );
}
