/*
 * Converts the polygons that result from boolean operations back to the curves from which they were flattened. The
 * outline is then as smooth as before and has no unnecessary anchors.
 */
import { type Point, vectorBetween } from "../../geometry";
import { type Cubic, type FlattenedCurve, splitCubic } from "../path-bounds";
import type { PathCommand } from "../path-commands";
import { crossProduct, pointKey, type Ring, roundPoint } from "./edges";

/** An edge of the result: a part of `curve`, or a straight line if there is none. */
interface Piece {
  readonly curve?: FlattenedCurve;
  readonly from: number;
  readonly to: number;
}

/** The maximum distance between a rounded point and the chord on which it lies. */
const OFF_CHORD = 0.001;
const LINE: Piece = { from: 0, to: 0 };

/** Returns a function that converts a ring of the result to a closed subpath. */
export function curveTracer(curves: readonly FlattenedCurve[]): (ring: Ring) => PathCommand[] {
  const places = new Map<string, { readonly curve: FlattenedCurve; readonly step: number }[]>();
  for (const curve of curves) {
    for (const [step, point] of curve.points.entries()) {
      const key = pointKey(roundPoint(point));
      places.set(key, [...(places.get(key) ?? []), { curve, step }]);
    }
  }

  /**
   * Returns the piece between two points of the result. `start` is a vertex of a curve; `end` may be an intersection on
   * the chord to the next vertex.
   */
  function pieceFrom(start: Point, end: Point): Piece | undefined {
    for (const { curve, step } of places.get(pointKey(start)) ?? []) {
      for (const direction of [1, -1]) {
        const next = curve.points[step + direction];
        const share = next && shareOfChord(start, next, end);
        const steps = curve.points.length - 1;
        if (share) return { curve, from: step / steps, to: (step + direction * share) / steps };
      }
    }
    return undefined;
  }

  function pieceBetween(start: Point, end: Point): Piece {
    const ahead = pieceFrom(start, end);
    const back = ahead ? undefined : pieceFrom(end, start);
    return ahead ?? (back ? { ...back, from: back.to, to: back.from } : LINE);
  }

  return (ring) => {
    const pieces = ring.map((point, index) => pieceBetween(point, ring[(index + 1) % ring.length] ?? point));
    const first = pieces.findIndex((piece, index) => !isContinuedBy(pieces.at(index - 1), piece));
    const start = Math.max(0, first);
    const ringPoint = (index: number) => ring[(start + index) % ring.length] ?? { x: 0, y: 0 };
    const commands: PathCommand[] = [{ c: "M", p: ringPoint(0) }];
    for (let index = 0; index < ring.length; ) {
      const from = index;
      const piece = pieces[(start + index++) % ring.length] ?? LINE;
      let last = piece;
      while (index < ring.length) {
        const next = pieces[(start + index) % ring.length];
        if (!next || !isContinuedBy(last, next)) break;
        last = next;
        index += 1;
      }
      commands.push(
        piece.curve
          ? partOfCurve(piece.curve.cubic, piece.from, last.to, ringPoint(from), ringPoint(index))
          : { c: "L", p: ringPoint(index) },
      );
    }
    return [...commands, { c: "Z" }];
  };
}

/** Returns the position of `point` on a chord, from 0 to 1; undefined if the point is not on it. */
function shareOfChord(start: Point, end: Point, point: Point): number | undefined {
  const [chord, part] = [vectorBetween(start, end), vectorBetween(start, point)];
  const length = Math.hypot(chord.x, chord.y);
  if (length === 0 || Math.abs(crossProduct(chord, part)) / length > OFF_CHORD) return undefined;
  const share = (chord.x * part.x + chord.y * part.y) / length ** 2;
  if (Math.abs(1 - share) * length < OFF_CHORD) return 1;
  return share > 0 && share < 1 ? share : undefined;
}

function isContinuedBy(piece: Piece | undefined, next: Piece): boolean {
  if (!piece?.curve || piece.curve !== next.curve || Math.abs(piece.to - next.from) > 1e-9) return false;
  return piece.to > piece.from === next.to > next.from;
}

/**
 * Returns the part of a curve between two parameters, in either direction. Its end points are moved to exactly `start`
 * and `end`.
 */
function partOfCurve(cubic: Cubic, from: number, to: number, start: Point, end: Point): PathCommand {
  const [low, high] = [Math.min(from, to), Math.max(from, to)];
  const [, rest] = splitCubic(cubic, low);
  const [part] = splitCubic(rest, (high - low) / (1 - low));
  const [a, c1, c2, b] = from < to ? part : part.toReversed();
  const moveControl = (control: Point = start, old: Point = start, anchor = start) => ({
    x: control.x + anchor.x - old.x,
    y: control.y + anchor.y - old.y,
  });
  return { c: "C", c1: moveControl(c1, a, start), c2: moveControl(c2, b, end), p: end };
}
