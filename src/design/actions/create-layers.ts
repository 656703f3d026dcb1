import { IMAGE_SIZE_ERROR, MAX_ASSET_BYTES } from "@shared/design/limits";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { encodeBase64 } from "@shared/values/base64";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { checkSvg } from "@/lib/images/check-svg";
import { showError } from "@/lib/notices/notices";
import { editInPlace } from "../canvas/in-place-editing";
import {
  bordersOf,
  boxInFrame,
  clientPointOf,
  containingBlockOf,
  findLayerElement,
  visibleCentreOf,
} from "../canvas/measure";
import { isOnShape } from "../canvas/vector/drawing-hit";
import { newLayerName } from "../model/components/edit-main";
import { takenIds } from "../model/components/taken-ids";
import { pxNumber, pxText } from "../model/css-values";
import type { DrawingTool } from "../model/editor-store";
import { type Axis, type Box, boxAround, boxesMeet, endOf, moveBox, type Point, type Size } from "../model/geometry";
import { findNode, insertNode, setNodeStyle, uniqueNodeId, updateNode } from "../model/layer-tree";
import { isAbsolute, takesClickIntoFlow, takesIntoFlow } from "../model/layout/frame-kinds";
import { aboveDrawnLayers, holdsAbsoluteLayers } from "../model/layout/placement";
import { droppedImageLayer, newLayer } from "../model/new-layer";
import { fillsOf, fillsToCss } from "../model/paint/fills";
import { boardTree, type DesignSession } from "../model/session";
import { maskStyle } from "../model/vector/masks";
import { type Flips, isShapeTool, type ShapeTool, shapeVectorNode } from "../model/vector/vector-nodes";
import { commitBoard, commitNewLayers } from "./commit";
import { styleLayers } from "./edit-layers";
import { showHint, trackMovingOn } from "./editor";

/**
 * Adds a layer that the user drew. `box` is relative to the inside of the parent's border, in design pixels. After a
 * click without a drag, its width and height are 0.
 */
export function createLayer(
  session: DesignSession,
  boardId: string,
  parentId: string,
  index: number,
  tool: DrawingTool | ShapeTool,
  box: Box,
  flips: Flips = { x: false, y: false },
): void {
  const tree = boardTree(session, boardId);
  const parent = tree && findNode(tree, parentId);
  if (!tree || parent?.type !== "frame") return;

  const id = uniqueNodeId(tool === "rect" ? "rectangle" : tool, takenIds(session, boardId));
  const { node, offset } = isShapeTool(tool)
    ? shapeVectorNode(tool, id, box, flips)
    : { node: newLayer(tool, id, box), offset: { x: 0, y: 0 } };
  const layer = { ...node, name: newLayerName(tree, parentId, node.name) };
  const joinsFlow = box.width === 0 && box.height === 0 && takesClickIntoFlow(parent, tree);
  commitNewLayers(session, { board: boardId, nodes: [id] }, () => {
    if (joinsFlow) return insertNode(tree, parentId, index, aboveDrawnLayers(layer, parent));
    return insertAbsolute(boardId, tree, parent, index, [{ layer, at: moveBox(box, offset) }]);
  });
  if (tool === "text") editInPlace(session, boardId, layer);
  if (tool === "image") void pickLayerImage(session, boardId, id);
}

export async function pickLayerImage(session: DesignSession, boardId: string, layerId: string): Promise<void> {
  const src = await reportFailure(session.bridge.pickImage(session.folder));
  if (!src) return;
  commitBoard(session, boardId, (tree) =>
    updateNode(tree, layerId, (layer) => (layer.type === "image" ? { ...layer, src } : layer)),
  );
}

export function isImageFile({ name }: File): boolean {
  return /\.(?:png|jpe?g|gif|webp|avif|svg)$/i.test(name);
}

/** The distance between the images of one drop, in pixels. */
const DROP_CASCADE = 24;

/**
 * Adds dropped image files as layers. `point` is relative to the inside of the parent's border. The layers are
 * selected, unless the user has moved on meanwhile.
 */
export async function dropImages(
  session: DesignSession,
  boardId: string,
  parentId: string,
  point: Point,
  files: readonly File[],
  hasMovedOn = trackMovingOn(session),
): Promise<void> {
  const images = files.filter(isImageFile);
  if (images.length < files.length) showHint(session, "Only PNG, JPEG, GIF, WebP, AVIF and SVG images can be dropped");
  if (images.length === 0) return;
  const saved = await reportFailure(Promise.all(images.map((file) => saveImage(session, file))));
  const tree = boardTree(session, boardId);
  const parent = tree && findNode(tree, parentId);
  if (!saved || !tree || !parent?.children) return;

  const taken = takenIds(session, boardId);
  const placed = saved.map(({ name, src }, number) => {
    const id = uniqueNodeId("image", taken);
    taken.add(id);
    const at = { x: point.x + DROP_CASCADE * number, y: point.y + DROP_CASCADE * number };
    return { layer: droppedImageLayer(id, name, src), at };
  });
  const firstOnTop = placed.toReversed();
  const index = parent.children.length;
  const insert = () =>
    takesIntoFlow(parent, tree)
      ? insertNode(tree, parentId, index, ...firstOnTop.map(({ layer }) => aboveDrawnLayers(layer, parent)))
      : insertAbsolute(boardId, tree, parent, index, firstOnTop);
  commitNewLayers(session, { board: boardId, nodes: placed.map(({ layer }) => layer.id) }, insert, !hasMovedOn());
}

export async function saveImage({ bridge, folder }: DesignSession, file: File): Promise<{ name: string; src: string }> {
  if (file.size > MAX_ASSET_BYTES) throw new Error(IMAGE_SIZE_ERROR);
  const bytes = new Uint8Array(await file.arrayBuffer());
  // An SVG that takes very long to render would freeze the app now and at each start, which reopens the last design.
  if (/\.svg$/i.test(file.name)) await checkSvg(`data:image/svg+xml;base64,${encodeBase64(bytes)}`);
  return { name: file.name, src: await bridge.saveImage(folder, file.name, bytes) };
}

/**
 * Uploads an image that the user picks, and shows it in an image fill of the layers that were selected at the time of
 * the call.
 */
export async function uploadFillImage(session: DesignSession, index: number): Promise<void> {
  const { selection } = session.editor.get();
  const upload = session.bridge.uploadImage?.();
  const src = upload && (await reportFailure(upload));
  const tree = boardTree(session, selection?.board);
  const layer = tree && findNode(tree, selection?.nodes[0] ?? tree.id);
  const fills = fillsOf(layer?.style ?? {});
  const fill = fills[index];
  if (!src || !selection || !layer || fill?.kind !== "image") return;
  styleLayers(session, selection, fillsToCss(fills.with(index, { ...fill, src }), layer.style));
}

/** Shows an error if a picture cannot be read or saved. */
export async function reportFailure<Result>(request: Promise<Result>): Promise<Result | undefined> {
  try {
    return await request;
  } catch (error) {
    showError(bridgeErrorText(error), { title: "The picture could not be used" });
    return undefined;
  }
}

/**
 * Inserts layers at points relative to the inside of the parent's border. This also works if the parent has no
 * `position`.
 */
export function insertAbsolute(
  boardId: string,
  tree: DesignNode,
  parent: DesignNode,
  index: number,
  placed: readonly { readonly layer: DesignNode; readonly at: Point }[],
  decimals = 0,
): DesignNode {
  const offset = offsetInContainingBlock(boardId, parent.id);
  const makesRelative = shouldBecomeRelative(boardId, tree, parent);
  const origin = offset && !makesRelative ? offset : { x: 0, y: 0 };
  const layers = placed.map(({ layer, at }) => {
    const [left, top] = [pxText(roundTo(origin.x + at.x, decimals)), pxText(roundTo(origin.y + at.y, decimals))];
    return { ...layer, style: { ...layer.style, position: "absolute", left, top } };
  });
  const inserted = insertNode(tree, parent.id, indexOutsideMasks(boardId, parent, index, layers), ...layers);
  return makesRelative ? setNodeStyle(inserted, parent.id, { position: "relative" }) : inserted;
}

/** The distance between layers that are added one after the other, in pixels. */
const CASCADE = 16;

/**
 * Returns a position in the middle of the visible part of the frame, next to earlier copies; null if the frame is not
 * rendered.
 */
export function freePlaceInView(boardId: string, frame: DesignNode, size: Size): Point | null {
  const element = findLayerElement(boardId, frame.id);
  if (!element) return null;
  const centred = boxAround(visibleCentreOf(element), size);
  let [x, y] = [Math.max(0, Math.round(centred.x)), Math.max(0, Math.round(centred.y))];
  while (frame.children?.some(({ style }) => style.left === pxText(x) && style.top === pxText(y))) {
    x += CASCADE;
    y += CASCADE;
  }
  return { x, y };
}

/** Returns the size that a style sets in pixels, and 0 for a side that it does not set. */
export function setSizeOf({ width, height }: DesignStyle): Size {
  return { width: pxNumber(width) ?? 0, height: pxNumber(height) ?? 0 };
}

/**
 * Returns the index at which new layers can be seen. A mask clips all absolute layers after it, so layers that lie
 * completely outside its shape are inserted before it.
 */
export function indexOutsideMasks(
  boardId: string,
  parent: DesignNode,
  index: number,
  layers: readonly DesignNode[],
): number {
  const siblings = parent.children ?? [];
  const maskIndex = siblings.slice(0, index).findLastIndex((layer) => layer.mask && !layer.hidden && isAbsolute(layer));
  const mask = siblings[maskIndex];
  const [element, frame] = [findLayerElement(boardId, mask?.id ?? ""), findLayerElement(boardId, parent.id)];
  if (!mask || !maskStyle(mask) || !element || !frame) return index;
  const block = containingBlockOf(frame);
  const maskBox = boxInFrame(element, block);
  const isHidden = ({ style }: DesignNode) => {
    const [x, y] = [pxNumber(style.left), pxNumber(style.top)];
    if (style.position !== "absolute" || x === null || y === null) return false;
    const box = { x, y, ...setSizeOf(style) };
    return !boxesMeet(box, maskBox) || (element instanceof SVGSVGElement && !meetsShape(element, block, box, maskBox));
  };
  return layers.every(isHidden) ? indexOutsideMasks(boardId, parent, maskIndex, layers) : index;
}

/** The number of steps per side in which a layer is compared with the shape of a mask. */
const SHAPE_STEPS = 8;

/** Whether a box that meets the mask's box also meets the mask's shape. Both boxes are in inner coordinates. */
function meetsShape(mask: SVGSVGElement, frame: Element, box: Box, maskBox: Box): boolean {
  const steps = Array.from({ length: SHAPE_STEPS + 1 }, (_, step) => step / SHAPE_STEPS);
  const pointsOn = (axis: Axis) => {
    const [start, end] = [Math.max(box[axis], maskBox[axis]), Math.min(endOf(box, axis), endOf(maskBox, axis))];
    return steps.map((step) => start + step * (end - start));
  };
  const columns = pointsOn("x");
  return pointsOn("y").some((y) => columns.some((x) => isOnShape(mask, clientPointOf(frame, { x, y }))));
}

/**
 * Returns the frame's offset in the element from which its absolute children are positioned; null if that element is
 * the frame itself.
 */
function offsetInContainingBlock(boardId: string, frameId: string): Point | null {
  const frame = findLayerElement(boardId, frameId);
  const block = frame && containingBlockOf(frame);
  if (!frame || !block || block === frame) return null;
  const { x, y } = boxInFrame(frame, block);
  const { left, top } = bordersOf(frame);
  return { x: x + left, y: y + top };
}

/** Whether a frame needs `position: relative` for new absolute layers in it, and can be given it. */
export function shouldBecomeRelative(boardId: string, tree: DesignNode, frame: DesignNode): boolean {
  if (frame === tree || !canBecomeRelative(frame)) return false;
  // A shader makes its frame positioned, but the new layers must stay in place after the user removes the shader.
  return offsetInContainingBlock(boardId, frame.id) !== null || Boolean(frame.shader && !frame.style.position);
}

/** Properties that take effect only once a frame has a `position`. */
const DORMANT_PROPERTIES = ["inset", "left", "top", "right", "bottom", "z-index"];

/** Whether a static frame can be given `position: relative` without moving anything. */
function canBecomeRelative(frame: DesignNode): boolean {
  return !DORMANT_PROPERTIES.some((property) => frame.style[property]) && !holdsAbsoluteLayers(frame);
}
