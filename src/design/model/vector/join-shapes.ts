import type { DesignNode } from "@shared/design/types";
import { safePaint } from "@shared/design/vector";
import type { Box, Point, Size } from "../geometry";
import { type BooleanOperation, booleanPaths, type Shape } from "./boolean/boolean-paths";
import { curveTracer } from "./boolean/curve-tracer";
import { parseViewBox } from "./fit-paths";
import { parsePathData } from "./parse-path-data";
import { type FlattenedCurve, flattenPathToRings } from "./path-bounds";
import { mapPathPoints, type PathCommand } from "./path-commands";
import { roundedRectCommands } from "./shapes";
import {
  DEFAULT_SHAPE_FILL,
  type FittedVector,
  isPainted,
  newVectorNode,
  type PathPaint,
  vectorScale,
} from "./vector-nodes";

/** The boolean operations with their labels, which also name the resulting layers. */
export const BOOLEAN_OPERATIONS: readonly { readonly id: BooleanOperation; readonly label: string }[] = [
  { id: "union", label: "Union" },
  { id: "subtract", label: "Subtract" },
  { id: "intersect", label: "Intersect" },
  { id: "exclude", label: "Exclude" },
];

/**
 * The maximum distance in pixels between a curve and its polygon. It is too small to be visible where two curves meet.
 */
const FLATTENING_TOLERANCE = 0.02;

export interface PlacedShape {
  readonly layer: DesignNode;
  /** The layer's box before its transform, in the parent's coordinates. */
  readonly box: Box;
  /** Applies the layer's own transform to a point, in the coordinates of its box. */
  readonly transform?: (point: Point) => Point;
}

export function isJoinable({ type, children }: DesignNode): boolean {
  return type === "vector" || (type === "frame" && !children?.length);
}

/** Combines shapes, listed from the lowest to the topmost, into one vector layer. Returns null if nothing remains. */
export function joinShapes(
  shapes: readonly PlacedShape[],
  operation: BooleanOperation,
  id: string,
): FittedVector | null {
  const [lowest, second] = shapes;
  if (!lowest || !second) return null;
  const curves: FlattenedCurve[] = [];
  const rings = booleanPaths(
    shapes.map((shape) => layerOutlineRings(shape, curves)),
    operation,
  );
  const commands = rings.flatMap(curveTracer(curves));
  if (commands.length === 0) return null;
  const name = BOOLEAN_OPERATIONS.find((known) => known.id === operation)?.label ?? "Vector";
  return newVectorNode(id, name, { paint: paintOf(lowest.layer), commands });
}

function layerOutlineRings({ layer, box, transform = (point) => point }: PlacedShape, curves: FlattenedCurve[]): Shape {
  const ringsOf = (commands: readonly PathCommand[]) => {
    const inParent = mapPathPoints(commands, (point) => {
      const { x, y } = transform(point);
      return { x: box.x + x, y: box.y + y };
    });
    return flattenPathToRings(inParent, FLATTENING_TOLERANCE, curves);
  };
  if (layer.type !== "vector") {
    const outline = roundedRectCommands({ ...box, x: 0, y: 0 }, cornerRadiiOf(layer, box));
    return [{ fillRule: "nonzero", rings: ringsOf(outline) }];
  }
  const origin = parseViewBox(layer.viewBox);
  const scale = vectorScale({ ...layer, style: {} }, box);
  const toLayer = ({ x, y }: Point) => ({ x: (x - origin.x) * scale.x, y: (y - origin.y) * scale.y });
  return (layer.paths ?? []).map(({ d, fillRule = "nonzero" }) => ({
    fillRule,
    rings: ringsOf(mapPathPoints(parsePathData(d), toLayer)),
  }));
}

/** Returns the first radius of `border-radius` in pixels for each axis, limited to what fits a box of this size. */
export function cornerRadiiOf({ style }: DesignNode, { width, height }: Size): Point {
  const radius = style["border-radius"]?.trim() ?? "";
  const amount = Math.max(0, Number.parseFloat(radius) || 0);
  if (radius.endsWith("%")) {
    const share = Math.min(0.5, amount / 100);
    return { x: share * width, y: share * height };
  }
  const length = Math.min(amount, width / 2, height / 2);
  return { x: length, y: length };
}

function paintOf({ paths, style }: DesignNode): PathPaint {
  const frameFill = { d: "", fill: safePaint(style["background-color"] ?? style.background) };
  const { d: _outline, ...paint } = paths?.find(({ fill }) => isPainted(fill)) ?? paths?.[0] ?? frameFill;
  return { ...paint, fill: isPainted(paint.fill) ? paint.fill : DEFAULT_SHAPE_FILL };
}
