import type { DesignNode, DesignVectorPath } from "@shared/design/types";
import { pxNumber, pxText } from "../css-values";
import type { Axis, Box, Point, Size } from "../geometry";
import { parseViewBox, viewBoxText } from "./fit-paths";
import { pathBounds } from "./path-bounds";
import { mapPathPoints, type PathCommand, pathString } from "./path-commands";
import { arrowPath, ellipseCommands, polygonPath, polylineCommands, starPath } from "./shapes";

export const SHAPE_NAMES = { ellipse: "Ellipse", line: "Line", arrow: "Arrow", polygon: "Polygon", star: "Star" };
export type ShapeTool = keyof typeof SHAPE_NAMES;

export function isShapeTool(tool: string): tool is ShapeTool {
  return Object.hasOwn(SHAPE_NAMES, tool);
}

export type PathPaint = Omit<DesignVectorPath, "d">;

export interface PaintedPath {
  readonly paint: PathPaint;
  readonly commands: readonly PathCommand[];
}

/** A vector layer whose size fits its paths, and the position of its corner in the coordinates of the given paths. */
export interface FittedVector {
  readonly node: DesignNode;
  readonly offset: Point;
}

/** Whether the user dragged to the left (`x`) or upwards (`y`). */
export type Flips = Readonly<Record<Axis, boolean>>;

export const DEFAULT_SHAPE_FILL = "#d9d9d9";
const LINE_PAINT: PathPaint = { stroke: "#000000", strokeWidth: 2, strokeLinecap: "round", strokeLinejoin: "round" };
const DEFAULT_SIDE = 100;
/** The length in pixels up to which a drawn side counts as a slip of the pointer. */
export const MIN_DRAWN_SIDE = 2;
const UNSCALED: Point = { x: 1, y: 1 };

export function shapeVectorNode(tool: ShapeTool, id: string, drawn: Size, flips: Flips): FittedVector {
  const [width, height] = [drawn.width, drawn.height].map((side) => (side > MIN_DRAWN_SIDE ? side : undefined));
  if (tool === "line" || tool === "arrow") {
    const span = { x: width ?? (height ? 0 : DEFAULT_SIDE), y: height ?? 0 };
    const from = { x: flips.x ? span.x : 0, y: flips.y ? span.y : 0 };
    const to = { x: span.x - from.x, y: span.y - from.y };
    const commands = tool === "line" ? polylineCommands([from, to]) : arrowPath(from, to);
    return newVectorNode(id, SHAPE_NAMES[tool], { paint: LINE_PAINT, commands });
  }
  const box = { x: 0, y: 0, width: width ?? DEFAULT_SIDE, height: height ?? DEFAULT_SIDE };
  const commands = { ellipse: ellipseCommands, polygon: polygonPath, star: starPath }[tool](box);
  return newVectorNode(id, SHAPE_NAMES[tool], { paint: { fill: DEFAULT_SHAPE_FILL }, commands });
}

export function penVectorNode(id: string, commands: readonly PathCommand[]): FittedVector {
  return newVectorNode(id, "Vector", { paint: LINE_PAINT, commands });
}

export function newVectorNode(id: string, name: string, path: PaintedPath): FittedVector {
  return setVectorPaths({ id, type: "vector", name, style: {} }, [path], UNSCALED);
}

/**
 * Replaces the paths, which are given in the layer's view box, and adjusts the layer's size to them. The caller must
 * move the layer by `offset`.
 */
export function setVectorPaths(node: DesignNode, paths: readonly PaintedPath[], scale: Point): FittedVector {
  const origin = parseViewBox(node.viewBox);
  const { box, fit } = fitPathsToBox(
    paths.flatMap(({ commands }) => commands),
    scale,
  );
  return {
    node: {
      ...node,
      style: { ...node.style, width: pxText(box.width), height: pxText(box.height) },
      viewBox: viewBoxText({ ...box, x: 0, y: 0 }),
      paths: paths.map(({ paint, commands }) => ({ d: pathString(mapPathPoints(commands, fit)), ...paint })),
    },
    offset: { x: box.x - origin.x * scale.x, y: box.y - origin.y * scale.y },
  };
}

/**
 * Returns the box of the scaled paths, and the function that maps their points into it. If the paths have no width or
 * height, the box gets a minimum size.
 */
function fitPathsToBox(commands: readonly PathCommand[], scale: Point): { box: Box; fit: (point: Point) => Point } {
  const bounds = pathBounds(commands) ?? { x: 0, y: 0, width: 0, height: 0 };
  const [width, height] = [bounds.width * scale.x, bounds.height * scale.y];
  const room = { x: width < 1 ? 1 : 0, y: height < 1 ? 1 : 0 };
  const corner = { x: bounds.x * scale.x - room.x, y: bounds.y * scale.y - room.y };
  return {
    box: { ...corner, width: width + 2 * room.x, height: height + 2 * room.y },
    fit: ({ x, y }) => ({ x: x * scale.x - corner.x, y: y * scale.y - corner.y }),
  };
}

/** Returns the number of layer pixels per unit of the view box, for each axis. */
export function vectorScale({ viewBox, style }: DesignNode, measured: Size): Point {
  const { width, height } = parseViewBox(viewBox);
  return {
    x: width > 0 ? (pxNumber(style.width) ?? measured.width) / width : 1,
    y: height > 0 ? (pxNumber(style.height) ?? measured.height) / height : 1,
  };
}

export function isPainted(paint: string | undefined): paint is string {
  return Boolean(paint) && paint !== "none";
}
