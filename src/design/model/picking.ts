import type { DesignNode } from "@shared/design/types";
import { type Box, boxContains, boxesMeet } from "./geometry";
import { findNode, findParent, nodesOnPath, pathToNode } from "./layer-tree";
import { isSelectable } from "./selection";

/**
 * Returns the layer to select after a press on `leaf`; null for the root and for a locked layer. With `isDirect`, that
 * is the leaf itself. Otherwise it is the leaf's ancestor at the level of the selected layer, or at the top level.
 */
export function pickTarget(
  tree: DesignNode,
  leaf: string | null,
  isDirect: boolean,
  selectedId: string | undefined,
): DesignNode | null {
  const path = leaf === null ? [] : pathToNode(tree, leaf);
  if (path.length < 2) return null;
  const level = selectedId === undefined ? undefined : findParent(tree, selectedId)?.parent.id;
  const id = isDirect ? path.at(-1) : (stepAfter(path, level) ?? path[1]);
  const picked = id === undefined ? undefined : findNode(tree, id);
  return picked && !picked.locked ? picked : null;
}

/**
 * Returns the layer to select after a double click on `leaf`: the one a level below the selected layer, or else the
 * leaf.
 */
export function pickDeeper(tree: DesignNode, leaf: string, selectedId: string | undefined): DesignNode | null {
  const picked = findNode(tree, stepAfter(pathToNode(tree, leaf), selectedId) ?? leaf);
  return picked && picked !== tree ? picked : null;
}

function stepAfter(path: readonly string[], id: string | undefined): string | undefined {
  return id !== undefined && path.includes(id) ? path[path.indexOf(id) + 1] : undefined;
}

/** Returns the innermost frame that is or contains the layer and accepts new layers. Instances do not accept any. */
export function containerFrameOf(tree: DesignNode, leaf: string | null): DesignNode {
  const path = leaf === null ? [] : nodesOnPath(tree, leaf);
  const instance = path.findIndex(({ instanceOf }) => instanceOf);
  return path.slice(0, instance < 0 ? path.length : instance).findLast(({ type }) => type === "frame") ?? tree;
}

/** Returns the given layers, except those inside another one of them, which move along with it. */
export function outermostLayers(tree: DesignNode, ids: readonly string[]): DesignNode[] {
  const listed = new Set(ids);
  const isInsideOther = (id: string) => pathToNode(tree, id).some((step) => step !== id && listed.has(step));
  return ids.flatMap((id) => (isInsideOther(id) ? [] : (findNode(tree, id) ?? [])));
}

/** Returns the outermost layers that are completely inside the area, or with `isDeep` the innermost ones. */
export function layersInArea(
  frame: DesignNode,
  area: Box,
  isDeep: boolean,
  boxOf: (id: string) => Box | null,
): string[] {
  return (frame.children ?? []).filter(isSelectable).flatMap((child) => {
    const box = boxOf(child.id);
    if (!box) return [];
    const isContained = boxContains(area, box);
    if (isContained && !isDeep) return [child.id];
    const inner = boxesMeet(area, box) ? layersInArea(child, area, isDeep, boxOf) : [];
    return isContained && inner.length === 0 ? [child.id] : inner;
  });
}
