import { type Axis, type Box, CROSS_AXIS, DIMENSION_OF, endOf, overlapsOn } from "../geometry";
import { gapMeasure, type Mark } from "./marks";

interface Gap {
  readonly before: Box;
  readonly after: Box;
  readonly size: number;
}

function neighboursOnAxis(box: Box, others: readonly Box[], axis: Axis): { before?: Box; after?: Box } {
  let before: Box | undefined;
  let after: Box | undefined;
  for (const other of others) {
    if (other === box || !overlapsOn(box, other, CROSS_AXIS[axis])) continue;
    const end = endOf(other, axis);
    if (end <= box[axis] && (!before || end > endOf(before, axis))) before = other;
    if (other[axis] >= endOf(box, axis) && (!after || other[axis] < after[axis])) after = other;
  }
  return { before, after };
}

const knownGaps = { x: new WeakMap<readonly Box[], Gap[]>(), y: new WeakMap<readonly Box[], Gap[]>() };

/**
 * Returns the gaps between boxes. The result is cached per list, because a drag requests it on every move. Boxes that
 * touch have no gap.
 */
function gapsBetween(boxes: readonly Box[], axis: Axis): readonly Gap[] {
  const known = knownGaps[axis].get(boxes);
  if (known) return known;
  const sorted = boxes.toSorted((a, b) => a[axis] - b[axis]);
  const gaps = boxes.flatMap((before) => {
    const end = endOf(before, axis);
    const after = sorted.find((box) => box[axis] >= end && box !== before && overlapsOn(before, box, CROSS_AXIS[axis]));
    return after && after[axis] > end ? [gapOf(before, after, axis)] : [];
  });
  knownGaps[axis].set(boxes, gaps);
  return gaps;
}

function gapOf(before: Box, after: Box, axis: Axis): Gap {
  return { before, after, size: after[axis] - endOf(before, axis) };
}

/** Returns the positions that would centre the box between its neighbours, or repeat a gap between other boxes. */
export function equalGapOffsets(box: Box, others: readonly Box[], axis: Axis): number[] {
  const { before, after } = neighboursOnAxis(box, others, axis);
  const offsets: number[] = [];
  if (before && after) {
    const room = after[axis] - endOf(before, axis) - box[DIMENSION_OF[axis]];
    if (room > 0) offsets.push(endOf(before, axis) + room / 2 - box[axis]);
  }
  for (const { size } of gapsBetween(others, axis)) {
    if (before) offsets.push(endOf(before, axis) + size - box[axis]);
    if (after) offsets.push(after[axis] - size - endOf(box, axis));
  }
  return offsets;
}

/** Returns marks for the gaps next to the box that equal another gap, and for those other gaps. */
export function equalGapMarks(box: Box, others: readonly Box[], axis: Axis, tolerance: number): Mark[] {
  const { before, after } = neighboursOnAxis(box, others, axis);
  const ownGaps = [...(before ? [gapOf(before, box, axis)] : []), ...(after ? [gapOf(box, after, axis)] : [])];
  const candidates = [...ownGaps, ...gapsBetween(others, axis)];
  const marks = new Map<string, Mark>();
  for (const own of ownGaps) {
    const equal = own.size > tolerance ? candidates.filter(({ size }) => Math.abs(size - own.size) <= tolerance) : [];
    if (equal.length < 2) continue;
    for (const gap of equal) {
      const mark = gapMeasure(gap.before, gap.after, axis);
      marks.set(Object.values(mark).join(), mark);
    }
  }
  return [...marks.values()];
}
