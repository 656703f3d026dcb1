import { type Axis, type Box, DIMENSION_OF, distanceToBox, endOf, middleOf, type Point } from "../geometry";

/** The box of a child in the flow, and its index among all children of its parent. */
export interface FlowCell {
  readonly index: number;
  readonly box: Box;
}

/** The index at which a dragged layer would be inserted, and the bar that shows this place. */
export interface DropIndicator {
  readonly index: number;
  readonly line: Box;
}

const LINE_WIDTH = 3;

export function gridDropIndicator(cells: readonly FlowCell[], point: Point): DropIndicator | null {
  if (cells.length === 0) return null;
  const { index, box } = cells.reduce((nearest, cell) =>
    distanceToBox(point, cell.box) < distanceToBox(point, nearest.box) ? cell : nearest,
  );
  const isAfter = point.x > middleOf(box, "x");
  const edge = isAfter ? endOf(box, "x") : box.x;
  return { index: isAfter ? index + 1 : index, line: barAt(box, "x", edge - LINE_WIDTH / 2) };
}

/** Finds the drop position in a frame whose children follow each other along one axis. */
export function flowDropIndicator(
  cells: readonly FlowCell[],
  point: Point,
  axis: Axis,
  childCount: number,
): DropIndicator | null {
  const next = cells.find(({ box }) => middleOf(box, axis) > point[axis]);
  if (next) return { index: next.index, line: barAt(next.box, axis, next.box[axis] - 2) };
  const last = cells.at(-1);
  return last ? { index: childCount, line: barAt(last.box, axis, endOf(last.box, axis) - 1) } : null;
}

function barAt(box: Box, axis: Axis, start: number): Box {
  return { ...box, [axis]: start, [DIMENSION_OF[axis]]: LINE_WIDTH };
}
