import Flatbush from "flatbush";
import { type Point, vectorBetween } from "../../geometry";
import { crossProduct, type Edge, indexEdges } from "./edges";

/** One ring of a filled path. Rings of the same path share the `path` object. */
export interface OwnedRing {
  readonly edges: readonly Edge[];
  readonly path: { readonly shape: number; readonly isEvenOdd: boolean };
}

/**
 * Returns a function that finds the shapes that contain a point. For speed, it only tests rings whose bounds contain
 * the point, and only their edges at the height of the point.
 */
export function indexShapes(rings: readonly OwnedRing[]): (point: Point) => Set<number> {
  const indexed = rings.map((ring) => ({ ...ring, index: indexEdges(ring.edges) }));
  const ringIndex = new Flatbush(rings.length);
  for (const { index } of indexed) ringIndex.add(index.minX, index.minY, index.maxX, index.maxY);
  ringIndex.finish();

  return (point) => {
    const { x, y } = point;
    const windings = new Map<OwnedRing["path"], number>();
    for (const { edges, index, path } of ringIndex.search(x, y, x, y).flatMap((found) => indexed[found] ?? [])) {
      const winding = index.search(x, y, index.maxX, y).reduce((sum, found) => sum + windingOf(edges[found], point), 0);
      windings.set(path, (windings.get(path) ?? 0) + winding);
    }
    const filled = [...windings].filter(([{ isEvenOdd }, winding]) => (isEvenOdd ? winding % 2 : winding) !== 0);
    return new Set(filled.map(([{ shape }]) => shape));
  };
}

/** Returns the amount that an edge adds to the winding number of a point. */
function windingOf(edge: Edge | undefined, point: Point): number {
  if (!edge) return 0;
  const [from, to] = edge;
  const side = crossProduct(vectorBetween(from, to), vectorBetween(from, point));
  if (from.y <= point.y) return to.y > point.y && side > 0 ? 1 : 0;
  return to.y <= point.y && side < 0 ? -1 : 0;
}
