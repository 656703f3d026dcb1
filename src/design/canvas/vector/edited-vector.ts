import { MAX_D } from "@shared/design/limits";
import type { DesignNode } from "@shared/design/types";
import { commitBoard } from "../../actions/commit";
import { showHint } from "../../actions/editor";
import { pxNumber, pxText } from "../../model/css-values";
import type { Point } from "../../model/geometry";
import { updateNode } from "../../model/layer-tree";
import { applyConstraints, hasConstraints } from "../../model/layout/constraints";
import { isAbsolute } from "../../model/layout/frame-kinds";
import type { DesignSession } from "../../model/session";
import { setStyleEntries } from "../../model/style-patch";
import { anchorsToPath, type Contour, mapContour, pathToAnchors } from "../../model/vector/anchors";
import { fitVectorPaths, parseViewBox } from "../../model/vector/fit-paths";
import { parsePathData } from "../../model/vector/parse-path-data";
import { pathString } from "../../model/vector/path-commands";
import { type FittedVector, setVectorPaths, vectorScale } from "../../model/vector/vector-nodes";
import { constrainedFrame } from "../gestures/constrained-frame";
import { onlySelectedLayer } from "../gestures/selected-layer";
import { ownTransformOf, vectorToSurfaceOf } from "../measure";

/** The vector layer in the point editor, with its measurements. */
export interface EditedVector {
  readonly id: string;
  /** The contours of all paths, in the units of the rendered view box. */
  readonly contours: readonly Contour[];
  /** The same contours in surface coordinates. */
  readonly onSurface: readonly Contour[];
  fromSurface(point: Point): Point;
  /** Commits the layer with one contour replaced or removed. The last contour cannot be removed. */
  replaceContour(index: number, contour: Contour | null, key: string): void;
}

export function measureEditedVector(session: DesignSession): EditedVector | null {
  const layer = session.editor.get().editing && onlySelectedLayer(session);
  const toSurface = layer && vectorToSurfaceOf(layer.element);
  if (layer?.node.type !== "vector" || !toSurface) return null;
  const { viewBox, paths } = fitVectorPaths(layer.node);
  const node = { ...layer.node, viewBox, paths };
  const parsed = paths.map(({ d, ...paint }) => ({ paint, contours: pathToAnchors(parsePathData(d)) }));
  const contours = parsed.flatMap((path) => path.contours);
  const frame = constrainedFrame(node, layer.element);
  const transform = ownTransformOf(layer.element);

  function replaceContour(index: number, contour: Contour | null, key: string): void {
    const edited = parsed
      .map(({ paint, contours: own }) => ({
        paint,
        commands: anchorsToPath(own.flatMap((each) => (each === contours[index] ? (contour ?? []) : each))),
      }))
      .filter(({ commands }) => commands.length > 0);
    if (!layer || edited.length === 0) return;
    // In the flow, a new size would move the layer and all of its points, so its box stays unchanged.
    const next = isAbsolute(node)
      ? keepPointsInPlace(setVectorPaths(node, edited, vectorScale(node, frame.box)), frame, transform)
      : { ...node, paths: edited.map(({ paint, commands }) => ({ d: pathString(commands), ...paint })) };
    // Edited paths are longer than those of optimised files. The format would drop a path that is too long.
    if (next.paths?.some(({ d }) => d.length > MAX_D)) {
      showHint(session, "This drawing has too many points to edit");
      return;
    }
    commitBoard(session, layer.board, (tree) => updateNode(tree, node.id, () => next), key);
  }

  return {
    id: node.id,
    contours,
    onSurface: contours.map((contour) => mapContour(contour, createPointMapper(toSurface))),
    fromSurface: createPointMapper(toSurface.inverse()),
    replaceContour,
  };
}

/**
 * Moves a layer whose size has changed, so that its points stay in place even though its centre of rotation is
 * different.
 */
function keepPointsInPlace(
  { node, offset }: FittedVector,
  { box, parentSize }: ReturnType<typeof constrainedFrame>,
  { a, b, c, d }: DOMMatrix,
): DesignNode {
  const { width, height } = parseViewBox(node.viewBox);
  const growth = { x: (width - box.width) / 2, y: (height - box.height) / 2 };
  const centerShift = { x: offset.x + growth.x, y: offset.y + growth.y };
  const dx = a * centerShift.x + c * centerShift.y - growth.x;
  const dy = b * centerShift.x + d * centerShift.y - growth.y;
  const { style } = node;
  const patch = hasConstraints(style)
    ? applyConstraints(style, { x: box.x + dx, y: box.y + dy, width, height }, parentSize, false)
    : { left: pxText((pxNumber(style.left) ?? box.x) + dx), top: pxText((pxNumber(style.top) ?? box.y) + dy) };
  return { ...node, style: setStyleEntries(style, patch) };
}

/** Returns a function that applies a matrix to a point. It is several times faster than `transformPoint`. */
function createPointMapper({ a, b, c, d, e, f }: DOMMatrix): (point: Point) => Point {
  return ({ x, y }) => ({ x: a * x + c * y + e, y: b * x + d * y + f });
}
