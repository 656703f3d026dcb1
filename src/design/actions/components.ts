import { allArtboards } from "@shared/design/manifest";
import type { DesignNode } from "@shared/design/types";
import { findLayerElement, measureLayer, outerSizeOf } from "../canvas/measure";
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
import { pxText } from "../model/css-values";
import { type BoardTrees, type DesignSnapshot, withTree } from "../model/document/snapshot";
import { AXES, type Axis, DIMENSION_OF, type Point } from "../model/geometry";
import { findNode, insertNode, nodesOnPath, uniqueNodeId, updateNode, withFields } from "../model/layer-tree";
import {
  axisExtent,
  constraintOf,
  constraintOffsets,
  constraintPosition,
  sizeBetweenPins,
} from "../model/layout/constraints";
import { isAbsolute, isRowFlex, takesIntoFlow } from "../model/layout/frame-kinds";
import { aboveDrawnLayers } from "../model/layout/placement";
import { isFitInWidth, keepCopiedSize, type SizeContext } from "../model/layout/size-modes";
import { fillsOf } from "../model/paint/fills";
import type { LayerRef } from "../model/selection";
import { boardTree, currentPage, type DesignSession, selectedLayers } from "../model/session";
import { setStyleEntries } from "../model/style-patch";
import { inheritedTextStyle, keepTextStyle } from "../model/text/inherited-text-style";
import { showBoard } from "./boards";
import { commitBoard, commitNewLayers, commitUnlessSelfNested, showSelfNestingNotice } from "./commit";
import { freePlaceInView, insertAbsolute, setSizeOf } from "./create-layers";
import { select, showHint } from "./editor";
import { shareOfWidth, sizeContextOf } from "./layout";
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
 * Adds a variant. A main component that gets its size from the frame around it keeps its current size, because variants
 * without a size of their own would collapse.
 */
export function addVariantTo(session: DesignSession, layer: LayerRef): void {
  const measured = measureLayer(layer.board, layer.node);
  const { givenSize } = sizeContextOf(layer.board, boardTree(session, layer.board), layer.node);
  function fixSize(main: DesignNode, axis: Axis): DesignNode {
    if (!measured || !/^(?:both|scale)$/.test(constraintOf(main.style, axis))) return main;
    const { size, parentSize } = axisExtent(measured, axis);
    const position = constraintPosition(main.style, axis, size, parentSize);
    const patch = constraintOffsets(main.style, axis, "start", position, size, parentSize);
    return { ...main, style: setStyleEntries(main.style, patch) };
  }
  function keepSize(main: DesignNode): DesignNode {
    if (isComponentSet(main)) return main;
    if (isAbsolute(main)) return AXES.reduce(fixSize, main);
    return { ...main, style: setStyleEntries(main.style, { ...givenSize, flex: null, "flex-grow": null }) };
  }
  changeLayer(session, layer, (main, taken) => addVariant(keepSize(main), taken), "variant");
}

/**
 * Makes a frame a main component. One with a background gets a text colour of its own: on a board with another one, the
 * texts of its instances could be unreadable.
 */
export function makeComponent(session: DesignSession, layer: LayerRef): void {
  const tree = boardTree(session, layer.board);
  const { color } = inheritedTextStyle(tree ? nodesOnPath(tree, layer.node).slice(0, -1) : []);
  const withColor = (node: DesignNode) =>
    color && fillsOf(node.style).length > 0 ? keepTextStyle(node, { color }, {}) : node;
  changeLayer(session, layer, (node) =>
    node.type === "frame" ? withFields(withColor(node), { component: true }) : node,
  );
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

/** Removes a property of a main component. Its instances keep the property's values as overrides. */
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
  const { snapshot } = session.document.get();
  const main = findMain(session, ref);
  if (!snapshot || !main) return;
  const tree = boardTree(session, layer.board);
  const path = tree ? nodesOnPath(tree, layer.node) : [];
  const properties = path.flatMap((around) => around.properties ?? []);
  changeLayer(session, layer, (instance) => {
    if (!instance.instanceOf) return instance;
    const parent = path.at(-2);
    const getsWidth = parent && !isAbsolute(instance) && !isRowFlex(parent);
    const sizedMain = (component: DesignNode, componentRef: string) => {
      const { givenSize } = sizeContextOfMain(snapshot, component, componentRef);
      const { width: _stretched, ...height } = givenSize;
      const sized = withBoardSize(snapshot, component, componentRef);
      return { ...sized, style: setStyleEntries(sized.style, getsWidth ? height : givenSize) };
    };
    const oldMain = findMain(session, instance.instanceOf);
    const sizedOldMain = oldMain && sizedMain(oldMain, instance.instanceOf);
    const swapped = swapInstance(sizedOldMain, sizedMain(main, ref), instance, ref);
    // Keep the layer's name if a property of the surrounding main component refers to the layer by this name.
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
  const at = takesIntoFlow(target, tree) ? null : placeInView(board, target, ref, main);
  const context = sizeContextOfMain(snapshot, main, ref);
  const instance = { ...newInstanceOf(withBoardSize(snapshot, main, ref), ref, id), name };
  const sized = { ...instance, style: setStyleEntries(instance.style, context.givenSize) };
  const inFlow = keepCopiedSize(instance, target, context, shareOfWidth(board, target, 1));
  commitNewLayers(session, { board, nodes: [id] }, () =>
    withStorableIds(
      at
        ? insertAbsolute(board, tree, target, end, [{ layer: sized, at }])
        : insertNode(tree, target.id, end, aboveDrawnLayers(inFlow, target)),
    ),
  );
  revealAddedLayers(session, { board, nodes: [id] });
}

/**
 * Returns a position in the middle of the visible part of the frame, next to earlier copies; null if the frame has
 * layers in its flow.
 */
function placeInView(board: string, frame: DesignNode, ref: string, main: DesignNode): Point | null {
  if (frame.children?.every(isAbsolute) === false) return null;
  const { id, style } = chosenVariant(main);
  const shown = findLayerElement(parseComponentRef(ref).boardId, id);
  // Boards of other pages are not rendered, so main components on them cannot be measured.
  return freePlaceInView(board, frame, shown ? outerSizeOf(shown) : setSizeOf(style));
}

/** Adds the board's size to a main component that is a board's root, because a root has no size of its own. */
function withBoardSize({ manifest, artboards }: DesignSnapshot, main: DesignNode, ref: string): DesignNode {
  const { boardId } = parseComponentRef(ref);
  const board = allArtboards(manifest).find(({ id }) => id === boardId);
  if (!board || artboards.get(boardId) !== main) return main;
  return { ...main, style: { width: pxText(board.width), height: pxText(board.height), ...main.style } };
}

/**
 * Returns the size context of a main component, or of the variant that a new instance of a component set shows. An
 * instance may need the size that the frame around its main component provides, or it would collapse.
 */
function sizeContextOfMain({ manifest, artboards }: DesignSnapshot, main: DesignNode, ref: string): SizeContext {
  if (isComponentSet(main)) return { frame: main, givenSize: {}, isFit: isFitInWidth(chosenVariant(main), main) };
  const { boardId, nodeId } = parseComponentRef(ref);
  const board = allArtboards(manifest).find(({ id }) => id === boardId);
  const root = artboards.get(boardId);
  const isOnBoard = board && isAbsolute(main) && root?.children?.some(({ id }) => id === main.id);
  // A board on another page is not rendered. The size of a layer that is pinned to both sides follows from the size of
  // the board.
  const pinned = AXES.flatMap((axis) => {
    const size = isOnBoard ? sizeBetweenPins(main.style, axis, board[DIMENSION_OF[axis]]) : null;
    return size === null ? [] : [[DIMENSION_OF[axis], pxText(Math.max(0, size))]];
  });
  const context = sizeContextOf(boardId, root ?? undefined, nodeId);
  return { ...context, givenSize: { ...Object.fromEntries(pinned), ...context.givenSize } };
}

function findMain({ document }: DesignSession, ref: string): DesignNode | undefined {
  const { snapshot } = document.get();
  return snapshot ? resolveComponentRef(snapshot.artboards, ref) : undefined;
}
