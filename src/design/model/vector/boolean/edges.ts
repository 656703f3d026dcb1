import { roundTo } from "@shared/design/values";
import Flatbush from "flatbush";
import { type Point, vectorBetween } from "../../geometry";
import { pointBetween } from "../curves";

/** A closed polygon. The edge from its last point to its first is implied. */
export type Ring = readonly Point[];
export type Edge = readonly [from: Point, to: Point];

interface Cut {
  readonly t: number;
  readonly point: Point;
}

/**
 * The precision at which points count as equal. Intersections keep more digits, so that splitting does not bend an
 * edge.
 */
const VERTEX_DECIMALS = 4;
const CROSSING_DECIMALS = 7;
/** The distance below which parallel edges count as one. */
export const TOUCH_DISTANCE = 1e-6;

export function roundPoint({ x, y }: Point, decimals = VERTEX_DECIMALS): Point {
  return { x: roundTo(x, decimals), y: roundTo(y, decimals) };
}

export function pointKey({ x, y }: Point): string {
  return `${x},${y}`;
}

export function crossProduct(a: Point, b: Point): number {
  return a.x * b.y - a.y * b.x;
}

/** Returns the edges of a ring, without those of length 0. */
export function edgesOf(ring: Ring): Edge[] {
  return ring
    .map((point, index): Edge => [point, ring[(index + 1) % ring.length] ?? point])
    .filter(([from, to]) => from.x !== to.x || from.y !== to.y);
}

/** Indexes the bounding boxes of edges, of which there must be at least one. */
export function indexEdges(edges: readonly Edge[]): Flatbush {
  const index = new Flatbush(edges.length);
  for (const edge of edges) index.add(...edgeBounds(edge, 0));
  index.finish();
  return index;
}

function edgeBounds([a, b]: Edge, margin: number): [number, number, number, number] {
  return [
    Math.min(a.x, b.x) - margin,
    Math.min(a.y, b.y) - margin,
    Math.max(a.x, b.x) + margin,
    Math.max(a.y, b.y) + margin,
  ];
}

/** Splits edges wherever they intersect. Pieces that coincide are listed only once. */
export function splitAtCrossings(edges: readonly Edge[]): Edge[] {
  const index = indexEdges(edges);
  const records = edges.map((edge) => ({ edge, cuts: [] as Cut[] }));
  for (const [number, first] of records.entries()) {
    for (const found of index.search(...edgeBounds(first.edge, TOUCH_DISTANCE))) {
      const second = records[found];
      if (!second || found <= number) continue;
      const [onFirst, onSecond] = cutsBetween(first.edge, second.edge);
      first.cuts.push(...onFirst);
      second.cuts.push(...onSecond);
    }
  }

  const pieces = new Map<string, Edge>();
  for (const { edge, cuts } of records) {
    let [from] = edge;
    for (const to of [...cuts.sort((a, b) => a.t - b.t).map(({ point }) => point), edge[1]]) {
      if (from.x === to.x && from.y === to.y) continue;
      const key = [pointKey(from), pointKey(to)].sort().join("|");
      if (!pieces.has(key)) pieces.set(key, [from, to]);
      from = to;
    }
  }
  return [...pieces.values()];
}

function cutsBetween(first: Edge, second: Edge): [onFirst: Cut[], onSecond: Cut[]] {
  const [d1, d2] = [vectorBetween(...first), vectorBetween(...second)];
  const [length1, length2] = [Math.hypot(d1.x, d1.y), Math.hypot(d2.x, d2.y)];
  const between = vectorBetween(first[0], second[0]);
  const turn = crossProduct(d1, d2);
  if (Math.abs(turn) <= 1e-9 * length1 * length2 + 1e-12) {
    const isCollinear = Math.abs(crossProduct(between, d1)) <= TOUCH_DISTANCE * Math.max(length1, 1);
    return isCollinear ? [endsWithin(first, second), endsWithin(second, first)] : [[], []];
  }

  const [t1, t2] = [crossProduct(between, d2) / turn, crossProduct(between, d1) / turn];
  const [slack1, slack2] = [1e-7 / length1, 1e-7 / length2];
  if (t1 < -slack1 || t1 > 1 + slack1 || t2 < -slack2 || t2 > 1 + slack2) return [[], []];
  const point =
    pointOnEdge(second, t2, slack2) ??
    pointOnEdge(first, t1, slack1) ??
    roundPoint(pointBetween(...first, t1), CROSSING_DECIMALS);
  return [[{ t: t1, point }], [{ t: t2, point }]];
}

function pointOnEdge([from, to]: Edge, t: number, slack: number): Point | undefined {
  if (t <= slack) return from;
  return t >= 1 - slack ? to : undefined;
}

/** Returns the cuts at the end points of a collinear edge that overlaps this one. */
function endsWithin(edge: Edge, other: Edge): Cut[] {
  const direction = vectorBetween(...edge);
  return other.flatMap((point) => {
    const { x, y } = vectorBetween(edge[0], point);
    const t = (x * direction.x + y * direction.y) / (direction.x ** 2 + direction.y ** 2);
    return t > 0 && t < 1 ? [{ t, point }] : [];
  });
}
