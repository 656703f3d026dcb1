import { expect, test } from "vitest";
import { expressionAt, interpolate } from "./expression";
import { type Point, type Polygon, rangeOf, rotate } from "./eye";
import { FRAME_COUNT, UNEVEN_FRAMES } from "./frames";
import { framesOf } from "./pools";

const frames = Array.from({ length: FRAME_COUNT }, (_, frame) => expressionAt(frame));

test("states leave out of their cycles the frames whose eyes are not about equally open", () => {
  const uneven = frames.flatMap(({ eyes: [left, right] }, frame) => {
    const [thinness, other] = [thinnessOf(left), thinnessOf(right)];
    return Math.min(thinness, other) / Math.max(thinness, other) < 0.7 ? [frame] : [];
  });
  expect([...UNEVEN_FRAMES]).toEqual(uneven);
  expect(framesOf("thinking")).toEqual([17, 8, 16]);
  expect(framesOf("bored")).toEqual([4, 22]);
  expect(framesOf("suspicious")).toEqual(framesOf("searching"));
});

test("no eye self-intersects or collapses while morphing between any two frames", () => {
  for (const from of frames) {
    for (const to of frames) {
      for (const part of [0.25, 0.5, 0.75]) {
        const { eyes } = interpolate(from, to, part);
        for (const side of [0, 1] as const) {
          const smaller = Math.min(areaOf(from.eyes[side]), areaOf(to.eyes[side]));
          expect(areaOf(eyes[side])).toBeGreaterThan(smaller / 2);
          expect(crossesItself(eyes[side])).toBe(false);
        }
      }
    }
  }
});

/** The smallest height-to-width ratio over all rotations: near 1 for a round eye, near 0 for a slit. */
function thinnessOf(eye: Polygon): number {
  const ratios = Array.from({ length: 36 }, (_, step) => {
    const turned = eye.map((point) => rotate(point, -5 * step));
    return rangeOf(turned.map(([, y]) => y)) / rangeOf(turned.map(([x]) => x));
  });
  return Math.min(...ratios);
}

function areaOf(polygon: Polygon): number {
  return Math.abs(edgesOf(polygon).reduce((sum, [a, b]) => sum + a[0] * b[1] - b[0] * a[1], 0)) / 2;
}

function crossesItself(polygon: Polygon): boolean {
  const edges = edgesOf(polygon);
  return edges.some(([a, b], index) =>
    edges
      .slice(index + 1)
      .some(([c, d]) => sideOfLine(a, b, c) * sideOfLine(a, b, d) < 0 && sideOfLine(c, d, a) * sideOfLine(c, d, b) < 0),
  );
}

function edgesOf(polygon: Polygon): readonly (readonly [Point, Point])[] {
  return polygon.map((point, index) => [point, polygon[(index + 1) % polygon.length] ?? point]);
}

/** Returns the side of a line on which a point lies, as 1 or -1; 0 for the line's own end points. */
function sideOfLine(from: Point, to: Point, point: Point): number {
  if (point === from || point === to) return 0;
  return Math.sign((to[0] - from[0]) * (point[1] - from[1]) - (to[1] - from[1]) * (point[0] - from[0]));
}
