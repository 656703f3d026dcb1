import { allArtboards } from "@shared/design/manifest";
import type { DesignNode } from "@shared/design/types";
import { findLayerElement, measureLayer, outerSizeOf, visibleCentreOf } from "../canvas/measure";
import {
  componentRef,
  componentsOf,
  mainsByRef,
  parseComponentRef,
  resolveComponentRef,
  wouldNestInItself,
} from "../model/components/component-graph";
import { findNestedInstanceKey, withStorableIds } from "../model/components/copy-ids";
import {
  detachKeepingLook,
  layerOutsideInstances,
  pushInstanceToMain,
  swapInstance,
} from "../model/components/edit-instance";
import { addVariant, newLayerName } from "../model/components/edit-main";
import { hiddenOverrides } from "../model/components/overrides";
import {
  removePropertyOfInstances,
  renamePropertyOfInstances,
  setVariantValueOfInstances,
} from "../model/components/rename-props";
import { newInstanceOf } from "../model/components/resolve-instance";
import { takenIds } from "../model/components/taken-ids";
import { chosenVariant, isComponentSet } from "../model/components/variants";
import { pxNumber, pxText } from "../model/css-values";
import { type BoardTrees, type DesignSnapshot, withTree } from "../model/document/snapshot";
import { AXES, type Axis, boxAround, DIMENSION_OF, type Point } from "../model/geometry";
import {
  findNode,
  findParent,
  insertNode,
  nodesOnPath,
  uniqueNodeId,
  updateNode,
  withFields,
} from "../model/layer-tree";
import { axisExtent, constraintOf, constraintOffsets, constraintPosition } from "../model/layout/constraints";
import { isAbsolute, isLayoutFrame } from "../model/layout/frame-kinds";
import { aboveDrawnLayers } from "../model/layout/placement";
import { sizeGivenByParent, sizeModeOf } from "../model/layout/size-modes";
import type { LayerRef } from "../model/selection";
import { boardTree, currentPage, type DesignSession, selectedLayers } from "../model/session";
import { setStyleEntries } from "../model/style-patch";
import { showBoard } from "./boards";
import { commitBoard, commitNewLayers, commitUnlessSelfNested, showSelfNestingNotice } from "./commit";
import { insertAbsolute } from "./create-layers";
import { select, showHint } from "./editor";
import { revealAddedLayers } from "./viewport";

/** Returns the changed layer. `taken` contains the ids of the layer's board; add new ids to it. */
export type LayerUpdate = (layer: DesignNode, taken: Set<string>) => DesignNode;

export interface ComponentOption {
  readonly ref: string;
  readonly name: string;
  /** The name of the board with the main component. */
  readonly board: string;
  /** Whether an instance at the selected place would put the main component inside itself. */
  readonly loops?: boolean;
}

/** Returns all main components of the design, in page order. */
export function componentList({ manifest, artboards }: DesignSnapshot): ComponentOption[] {
  return allArtboards(manifest).flatMap((board) =>
    componentsOf(artboards, [board.id]).map(({ ref, name }) => ({ ref, name, board: board.name })),
  );
}

export function changeLayer(session: DesignSession, { board, node }: LayerRef, update: LayerUpdate, key?: string) {
  commitBoard(
    session,
    board,
    (tree) => updateNode(tree, node, (layer) => update(layer, takenIds(session, board))),
    key,
  );
}

/**
 * Adds a variant. A main component that follows the size of its frame keeps its current size, because variants without a
 * size of their own would collapse, or put each of their texts on one line.
 */
export function addVariantTo(session: DesignSession, layer: LayerRef): void {
  const measured = measureLayer(layer.board, layer.node);
  const tree = boardTree(session, layer.board);
  const parent = tree && findParent(tree, layer.node)?.parent;
  function fixSize(main: DesignNode, axis: Axis): DesignNode {
    if (!measured || !/^(?:both|scale)$/.test(constraintOf(main.style, axis))) return main;
    const { size, parentSize } = axisExtent(measured, axis);
    const position = constraintPosition(main.style, axis, size, parentSize);
    const patch = constraintOffsets(main.style, axis, "start", position, size, parentSize);
    return { ...main, style: setStyleEntries(main.style, patch) };
  }
  function withOwnSize(main: DesignNode): DesignNode {
    if (!measured || !parent || isComponentSet(main)) return main;
    if (isAbsolute(main)) return AXES.reduce(fixSize, main);
    return { ...main, style: setStyleEntries(main.style, sizeGivenByParent(main, parent, measured)) };
  }
  changeLayer(session, layer, (main, taken) => addVariant(withOwnSize(main), taken), "variant");
}

export function makeComponent(session: DesignSession, layer: LayerRef): void {
  changeLayer(session, layer, (node) => (node.type === "frame" ? withFields(node, { component: true }) : node));
}

/** Makes a main component a plain frame. Its instances keep their values, also if it becomes a component again. */
export function unmakeComponent(session: DesignSession, layer: LayerRef): void {
  commitBoards(session, (boards) => {
    const main = resolveComponentRef(boards, componentRef(layer.board, layer.node));
    const kept =
      main?.properties?.reduce((next, { name }) => removePropertyOfInstances(next, layer, name), boards) ?? boards;
    const tree = kept.get(layer.board);
    if (!main || !tree) return boards;
    const plain = updateNode(tree, layer.node, (node) => withFields(node, { component: undefined }));
    return new Map(kept).set(layer.board, plain);
  });
}

/** Renames a property of a main component, also in the props of its instances. */
export function renameComponentProperty(session: DesignSession, main: LayerRef, from: string, text: string): void {
  commitBoards(session, (boards) => renamePropertyOfInstances(boards, main, from, text));
}

/** Removes a property of a main component. Its instances keep what it has set in them. */
export function removeComponentProperty(session: DesignSession, main: LayerRef, name: string): void {
  commitBoards(session, (boards) => removePropertyOfInstances(boards, main, name));
}

/** Changes a value of a variant, also in the props of the instances that show it. */
export function changeVariantValue(session: DesignSession, variant: LayerRef, name: string, text: string): void {
  commitBoards(session, (boards) => setVariantValueOfInstances(boards, variant, name, text));
}

function commitBoards({ document }: DesignSession, update: (artboards: BoardTrees) => BoardTrees): void {
  document.commit((snapshot) => {
    const artboards = update(snapshot.artboards);
    return artboards === snapshot.artboards ? snapshot : { ...snapshot, artboards };
  });
}

export function detachLayer(session: DesignSession, { board, node }: LayerRef): void {
  const mains = mainsByRef(session.document.get().snapshot?.artboards ?? new Map());
  commitBoard(session, board, (tree) => {
    const detach = (layer: DesignNode) => detachKeepingLook(layerOutsideInstances(tree, node, mains) ?? layer, mains);
    return withStorableIds(updateNode(tree, node, detach));
  });
}

export function swapComponent(session: DesignSession, layer: LayerRef, ref: string): void {
  const main = findMain(session, ref);
  if (!main) return;
  const tree = boardTree(session, layer.board);
  const properties = tree ? nodesOnPath(tree, layer.node).flatMap((around) => around.properties ?? []) : [];
  changeLayer(session, layer, (instance) => {
    if (!instance.instanceOf) return instance;
    const swapped = swapInstance(findMain(session, instance.instanceOf), main, instance, ref);
    // Keep a name by which a property of the main component around the layer refers to it.
    return properties.some((property) => property.layer === instance.name)
      ? { ...swapped, name: instance.name }
      : swapped;
  });
}

/** Applies the instance's changes to its main component, as one undo step. */
export function pushToMain(session: DesignSession, { board, node }: LayerRef): void {
  const tree = boardTree(session, board);
  const instance = tree && !findNestedInstanceKey(tree, node) ? findNode(tree, node) : undefined;
  const shownMain = instance?.instanceOf && findMain(session, instance.instanceOf);
  if (!tree || !instance?.instanceOf || !instance.overrides || !shownMain) return;
  const { boardId, nodeId } = parseComponentRef(instance.instanceOf);
  const overrides = hiddenOverrides(instance, shownMain);
  commitUnlessSelfNested(session, boardId, (snapshot) => {
    const cleared = withTree(
      snapshot,
      board,
      updateNode(tree, node, (layer) => withFields(layer, { overrides })),
    );
    const mainTree = cleared.artboards.get(boardId);
    if (!mainTree) return snapshot;
    const mains = mainsByRef(snapshot.artboards);
    const pushed = updateNode(mainTree, nodeId, (main) => pushInstanceToMain(main, instance, mains));
    return withTree(cleared, boardId, withStorableIds(pushed));
  });
}

/**
 * Shows the board of a main component. Selects the given layer of the component if it exists, otherwise the component.
 */
export function goToMain(session: DesignSession, ref: string, layerId?: string): void {
  const main = findMain(session, ref);
  if (!main) return;
  const { boardId } = parseComponentRef(ref);
  showBoard(session, boardId);
  const target = (layerId && findNode(main, layerId)) || main;
  if (target !== boardTree(session, boardId)) select(session, { board: boardId, nodes: [target.id] });
}

/** Adds an instance to the selected frame, or else to the selected or first board. */
export function insertComponent(session: DesignSession, ref: string): void {
  const { snapshot } = session.document.get();
  const board = session.editor.get().selection?.board ?? currentPage(session)?.artboards[0]?.id;
  const tree = boardTree(session, board);
  const main = findMain(session, ref);
  if (!board) showHint(session, "Make an artboard first");
  if (!snapshot || !board || !tree || !main) return;

  const [selected, ...others] = selectedLayers(session)?.layers ?? [];
  const takesLayers = selected?.type === "frame" && !selected.instanceOf && !findNestedInstanceKey(tree, selected.id);
  const target = takesLayers && others.length === 0 ? selected : tree;
  if (wouldNestInItself(snapshot.artboards, board, target.id, ref)) {
    showSelfNestingNotice(session, main);
    return;
  }
  const id = uniqueNodeId(`${main.name}-copy`, takenIds(session, board));
  const name = newLayerName(tree, target.id, main.name);
  const end = target.children?.length ?? 0;
  const at = placeInView(board, target, ref, main);
  const getsWidth = !at && (!isLayoutFrame(target) || sizeModeOf({ ...main, style: {} }, target, "width") === "fill");
  const sizedMain = withBoardSize(snapshot, main, ref, getsWidth ? ["y"] : AXES);
  const instance = { ...newInstanceOf(sizedMain, ref, id), name };
  commitNewLayers(session, { board, nodes: [id] }, () =>
    withStorableIds(
      at
        ? insertAbsolute(board, tree, target, end, [{ layer: instance, at }])
        : insertNode(tree, target.id, end, aboveDrawnLayers(instance, target)),
    ),
  );
  revealAddedLayers(session, { board, nodes: [id] });
}

const CASCADE = 16;

/**
 * Returns a position in the middle of the visible part of the frame, next to earlier copies; null if the frame
 * positions its children itself.
 */
function placeInView(board: string, frame: DesignNode, ref: string, main: DesignNode): Point | null {
  const element = findLayerElement(board, frame.id);
  const layers = frame.children ?? [];
  if (!element || isLayoutFrame(frame) || !layers.every(isAbsolute)) return null;
  const { id, style } = chosenVariant(main);
  const shown = findLayerElement(parseComponentRef(ref).boardId, id);
  // The canvas has no boards of other pages.
  const size = shown ? outerSizeOf(shown) : { width: pxNumber(style.width) ?? 0, height: pxNumber(style.height) ?? 0 };
  const centred = boxAround(visibleCentreOf(element), size);
  let [x, y] = [Math.max(0, Math.round(centred.x)), Math.max(0, Math.round(centred.y))];
  while (layers.some(({ style }) => style.left === pxText(x) && style.top === pxText(y))) {
    x += CASCADE;
    y += CASCADE;
  }
  return { x, y };
}

/**
 * Adds the size that a main component gets from its board: all of it for the board's root, and the part between both pins
 * for a layer that is pinned to both sides of the board on one of these axes.
 */
function withBoardSize(
  { manifest, artboards }: DesignSnapshot,
  main: DesignNode,
  ref: string,
  pinnedAxes: readonly Axis[],
): DesignNode {
  const { boardId } = parseComponentRef(ref);
  const board = allArtboards(manifest).find(({ id }) => id === boardId);
  const root = artboards.get(boardId);
  if (!board || !root) return main;
  if (root === main)
    return { ...main, style: { width: pxText(board.width), height: pxText(board.height), ...main.style } };
  if (!isAbsolute(main) || !root.children?.some(({ id }) => id === main.id)) return main;
  const sizes = pinnedAxes.flatMap((axis) => {
    const [start, end] = axis === "x" ? ["left", "right"] : ["top", "bottom"];
    const [before, after] = [pxNumber(main.style[start]), pxNumber(main.style[end])];
    const isPinned = constraintOf(main.style, axis) === "both" && before !== null && after !== null;
    const dimension = DIMENSION_OF[axis];
    return isPinned ? [[dimension, pxText(Math.max(0, board[dimension] - before - after))]] : [];
  });
  return { ...main, style: { ...main.style, ...Object.fromEntries(sizes) } };
}

function findMain({ document }: DesignSession, ref: string): DesignNode | undefined {
  const { snapshot } = document.get();
  return snapshot ? resolveComponentRef(snapshot.artboards, ref) : undefined;
}
