/*
 * Boolean operations on polygons. All edges are split where they intersect. The pieces that have the result on exactly
 * one side are kept and joined to rings. The area of outer rings is positive, and that of holes negative.
 */
import { type Point, vectorBetween } from "../../geometry";
import { pointBetween } from "../curves";
import { indexShapes, type OwnedRing } from "./containment";
import {
  crossProduct,
  type Edge,
  edgesOf,
  pointKey,
  type Ring,
  roundPoint,
  splitAtCrossings,
  TOUCH_DISTANCE,
} from "./edges";

export type BooleanOperation = "union" | "subtract" | "intersect" | "exclude";

interface FilledPath {
  readonly fillRule: "nonzero" | "evenodd";
  readonly rings: readonly Ring[];
}

/** The area of one layer: everything that at least one of its paths fills. */
export type Shape = readonly FilledPath[];

/**
 * The distance from an edge at which the two sides are tested. It is as small as possible: a test point beyond a nearby
 * edge would leave a gap in the outline.
 */
const PROBE_DISTANCE = 1.5 * TOUCH_DISTANCE;
const COLLINEAR_DISTANCE = 0.001;
const MIN_AREA = 1e-6;

/** Combines shapes, which are listed from the lowest to the topmost. */
export function booleanPaths(shapes: readonly Shape[], operation: BooleanOperation): Ring[] {
  const rings = shapes.flatMap(ownedRings);
  if (rings.length === 0) return [];
  const shapesAt = indexShapes(rings);
  const isInside = (point: Point) => booleanInside(operation, shapesAt(point), shapes.length);
  const outline = splitAtCrossings(rings.flatMap(({ edges }) => edges)).flatMap((edge) =>
    orientOutlineEdge(edge, isInside),
  );
  return chainRings(outline)
    .map(dropCollinearPoints)
    .filter((ring) => Math.abs(ringArea(ring)) > MIN_AREA);
}

function ownedRings(paths: Shape, shape: number): OwnedRing[] {
  return paths.flatMap(({ fillRule, rings }) => {
    const path = { shape, isEvenOdd: fillRule === "evenodd" };
    return rings
      .map((ring) => ({ path, edges: edgesOf(ring.map((point) => roundPoint(point))) }))
      .filter(({ edges }) => edges.length > 2);
  });
}

function booleanInside(operation: BooleanOperation, containing: ReadonlySet<number>, shapeCount: number): boolean {
  switch (operation) {
    case "union":
      return containing.size > 0;
    case "subtract":
      return containing.size === 1 && containing.has(0);
    case "intersect":
      return containing.size === shapeCount;
    case "exclude":
      return containing.size % 2 === 1;
  }
}

/**
 * Returns the edge, directed so that the result is on its right on the screen; an empty list if both sides are inside
 * or both are outside.
 */
function orientOutlineEdge([from, to]: Edge, isInside: (point: Point) => boolean): Edge[] {
  const { x, y } = vectorBetween(from, to);
  const middle = pointBetween(from, to, 0.5);
  const reach = Math.min(PROBE_DISTANCE / Math.hypot(x, y), 1 / 4);
  const [right, left] = [reach, -reach].map((side) => isInside({ x: middle.x - y * side, y: middle.y + x * side }));
  if (right === left) return [];
  return [right ? [from, to] : [to, from]];
}

function chainRings(edges: readonly Edge[]): Ring[] {
  const unused = new Set(edges);
  const edgesFrom = new Map<string, Edge[]>();
  for (const edge of edges) edgesFrom.set(pointKey(edge[0]), [...(edgesFrom.get(pointKey(edge[0])) ?? []), edge]);

  const rings: Ring[] = [];
  for (const first of unused) {
    const ring: Point[] = [];
    let edge: Edge | undefined = first;
    while (edge) {
      unused.delete(edge);
      ring.push(edge[0]);
      const end = pointKey(edge[1]);
      if (end === pointKey(first[0])) break;
      const onward: Edge[] = edgesFrom.get(end)?.filter((next) => unused.has(next)) ?? [];
      if (onward.length === 0) ring.push(edge[1]);
      edge = sharpestTurn(edge, onward);
    }
    rings.push(ring);
  }
  return rings;
}

/** Returns the candidate that turns most sharply: the one with the smallest clockwise angle from the reversed edge. */
function sharpestTurn([from, to]: Edge, candidates: readonly Edge[]): Edge | undefined {
  const back = Math.atan2(from.y - to.y, from.x - to.x);
  const clockwiseAngleOf = ([, end]: Edge) => {
    const angle = Math.atan2(end.y - to.y, end.x - to.x) - back;
    return angle > 0 ? angle : angle + 2 * Math.PI;
  };
  return candidates.toSorted((a, b) => clockwiseAngleOf(a) - clockwiseAngleOf(b))[0];
}

function dropCollinearPoints(ring: Ring): Ring {
  const kept: Point[] = [];
  for (const [index, point] of ring.entries()) {
    const previous = kept.at(-1) ?? ring.at(-1) ?? point;
    const chord = vectorBetween(previous, ring[index + 1] ?? kept[0] ?? point);
    const offChord = Math.abs(crossProduct(vectorBetween(previous, point), chord));
    const canDrop = kept.length + ring.length - index > 3;
    if (!canDrop || offChord > COLLINEAR_DISTANCE * Math.max(Math.hypot(chord.x, chord.y), 1e-9)) kept.push(point);
  }
  return kept.length < ring.length ? dropCollinearPoints(kept) : ring;
}

export function ringArea(ring: Ring): number {
  return edgesOf(ring).reduce((sum, edge) => sum + crossProduct(...edge), 0) / 2;
}
