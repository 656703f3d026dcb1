/*
 * Snapping of moved and resized boxes, in page coordinates. `reach` is the maximum distance over which a box snaps to a
 * target.
 */
import { AXES, type Axis, type Box, CROSS_AXIS, DIMENSION_OF, endOf, middleOf, type Point, startOf } from "../geometry";
import type { Lines } from "../layout/layout-grid";
import { draggedSide, type ResizeHandle } from "../resize";
import { equalGapMarks, equalGapOffsets } from "./equal-gaps";
import { type Line, lineAlong, type Mark } from "./marks";

export interface SnapResult {
  readonly box: Box;
  readonly lines: readonly Line[];
  readonly marks: readonly Mark[];
}

/** The maximum snapping distance in screen pixels. Divide it by the zoom to get page pixels. */
export const SNAP_TOLERANCE_PX = 6;
/** The maximum distance, in pixels, at which boxes count as aligned and get an alignment line. */
const SHOWN_TOLERANCE = 0.5;

export function snapMovedBox(box: Box, others: readonly Box[], reach: number, lines: Partial<Lines> = {}): SnapResult {
  let snapped = box;
  for (const axis of AXES) {
    const candidates = [
      nearestSnapDelta(snapPointsOf(snapped, axis), snapTargetsOf(others, axis), reach),
      nearestSnapDelta(edgesOf(snapped, axis), lines[axis] ?? [], reach),
      ...equalGapOffsets(snapped, others, axis),
    ].filter((offset) => offset !== null);
    snapped = { ...snapped, [axis]: snapped[axis] + (nearestSnapDelta([0], candidates, reach) ?? 0) };
  }
  const tolerance = Math.min(SHOWN_TOLERANCE, reach);
  return {
    box: snapped,
    lines: AXES.flatMap((axis) => [
      ...alignmentLines(snapped, others, axis, snapPointsOf(snapped, axis), tolerance),
      ...guideHitLines(snapped, lines, axis, edgesOf(snapped, axis), tolerance),
    ]),
    marks: AXES.flatMap((axis) => equalGapMarks(snapped, others, axis, tolerance)),
  };
}

export function snapResizedBox(
  box: Box,
  handle: ResizeHandle,
  others: readonly Box[],
  reach: number,
  lines: Partial<Lines> = {},
): SnapResult {
  const draggedAxes = AXES.filter((axis) => draggedSide(handle, axis) !== 0);
  const draggedEdge = (of: Box, axis: Axis) => [draggedSide(handle, axis) < 0 ? of[axis] : endOf(of, axis)];
  let snapped = box;
  for (const axis of draggedAxes) {
    const side = draggedSide(handle, axis);
    const targets = [...snapTargetsOf(others, axis), ...(lines[axis] ?? [])];
    const offset = nearestSnapDelta(draggedEdge(box, axis), targets, reach) ?? 0;
    const size = box[DIMENSION_OF[axis]] + side * offset;
    if (size >= 1) snapped = { ...snapped, [axis]: box[axis] + (side < 0 ? offset : 0), [DIMENSION_OF[axis]]: size };
  }
  const tolerance = Math.min(SHOWN_TOLERANCE, reach);
  const shownLines = draggedAxes.flatMap((axis) => [
    ...alignmentLines(snapped, others, axis, draggedEdge(snapped, axis), tolerance),
    ...guideHitLines(snapped, lines, axis, draggedEdge(snapped, axis), tolerance),
  ]);
  return { box: snapped, lines: shownLines, marks: [] };
}

/**
 * Returns the smallest offset that moves one of the points onto a target, if it is within reach. The first of equal
 * offsets is used.
 */
function nearestSnapDelta(points: readonly number[], targets: readonly number[], reach: number): number | null {
  let nearest: number | null = null;
  for (const point of points) {
    for (const target of targets) {
      const distance = Math.abs(target - point);
      if (distance <= reach && (nearest === null || distance < Math.abs(nearest))) nearest = target - point;
    }
  }
  return nearest;
}

function edgesOf(box: Box, axis: Axis): number[] {
  return [startOf(box, axis), endOf(box, axis)];
}

function snapPointsOf(box: Box, axis: Axis): number[] {
  return [startOf(box, axis), middleOf(box, axis), endOf(box, axis)];
}

function snapTargetsOf(boxes: readonly Box[], axis: Axis): number[] {
  return boxes.flatMap((box) => snapPointsOf(box, axis));
}

function alignmentLines(
  box: Box,
  others: readonly Box[],
  axis: Axis,
  points: readonly number[],
  tolerance: number,
): Line[] {
  const cross = CROSS_AXIS[axis];
  return points.flatMap((point) => {
    const aligned = others.filter((other) => nearestSnapDelta([point], snapPointsOf(other, axis), tolerance) !== null);
    if (aligned.length === 0) return [];
    const ends = [box, ...aligned].flatMap((each) => edgesOf(each, cross));
    return [lineAlong(cross, Math.min(...ends), Math.max(...ends), point)];
  });
}

function guideHitLines(
  box: Box,
  lines: Partial<Lines>,
  axis: Axis,
  points: readonly number[],
  tolerance: number,
): Line[] {
  const cross = CROSS_AXIS[axis];
  return points
    .filter((point) => nearestSnapDelta([point], lines[axis] ?? [], tolerance) !== null)
    .map((point) => lineAlong(cross, box[cross], endOf(box, cross), point));
}

/** Changes the direction of a drag to the nearest horizontal, vertical or diagonal one. */
export function constrainTo45(dx: number, dy: number): Point {
  const angle = Math.atan2(Math.abs(dy), Math.abs(dx));
  if (angle < Math.PI / 8) return { x: dx, y: 0 };
  if (angle > (3 * Math.PI) / 8) return { x: 0, y: dy };
  const length = (Math.abs(dx) + Math.abs(dy)) / 2;
  return { x: Math.sign(dx) * length, y: Math.sign(dy) * length };
}
