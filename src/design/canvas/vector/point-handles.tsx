import type { Point } from "../../model/geometry";
import type { Contour } from "../../model/vector/anchors";

const HANDLE_RADIUS = 3.5;

interface PointHandlesProps {
  /** The contours in surface coordinates. */
  readonly contours: readonly Contour[];
  readonly selected?: Point;
  readonly cursor?: string;
}

/**
 * The anchors and handles of a vector. All of one kind are drawn as a single path, because a vector can have thousands.
 */
export function PointHandles({ contours, selected, cursor }: PointHandlesProps) {
  const anchors = contours.flatMap((contour) => contour.anchors);
  const handles = anchors.flatMap((anchor) => [anchor.in, anchor.out].flatMap((at) => (at ? [{ anchor, at }] : [])));
  return (
    <g className="fill-white stroke-accent" strokeWidth={1.5} style={{ cursor }}>
      <path
        className="pointer-events-none"
        strokeWidth={1}
        d={handles.map(({ anchor, at }) => `M${anchor.x} ${anchor.y}L${at.x} ${at.y}`).join("")}
      />
      <path d={handles.map(({ at }) => circle(at)).join("")} />
      <path d={anchors.map(roundedSquare).join("")} />
      {selected && <path className="fill-accent" d={roundedSquare(selected)} />}
    </g>
  );
}

function circle({ x, y }: Point): string {
  const r = HANDLE_RADIUS;
  return `M${x - r} ${y}a${r} ${r} 0 0 1 ${2 * r} 0a${r} ${r} 0 0 1 ${-2 * r} 0Z`;
}

/** Returns the path of a square, 8 px wide with corners of 1.5 px. */
function roundedSquare({ x, y }: Point): string {
  return `M${x - 2.5} ${y - 4}h5q1.5 0 1.5 1.5v5q0 1.5-1.5 1.5h-5q-1.5 0-1.5-1.5v-5q0-1.5 1.5-1.5Z`;
}
