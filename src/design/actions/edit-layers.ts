import type { DesignNode } from "@shared/design/types";
import { normalizeName } from "@shared/design/values";
import { findNestedInstanceKey } from "../model/components/copy-ids";
import { nameForPropertyLayer, renamePropertyLayer } from "../model/components/edit-main";
import { findNode, pathToNode, removeNodes, setNodeStyle, updateNode } from "../model/layer-tree";
import { type DesignSelection, selectedBoardIds } from "../model/selection";
import { type DesignSession, selectedLayers } from "../model/session";
import { isStorablePatch, type StylePatch } from "../model/style-patch";
import { deleteBoards } from "./boards";
import { commitBoard } from "./commit";
import { showHint } from "./editor";

export type LayerFlag = "hidden" | "locked";

/** Deletes the selected layers, or else the selected boards. */
export function deleteSelection(session: DesignSession, selection = session.editor.get().selection): void {
  if (!selection) return;
  if (selection.isVacated) showHint(session, "To delete the artboard, select it first");
  else if (selection.nodes.length === 0) deleteBoards(session, selectedBoardIds(selection));
  else commitBoard(session, selection.board, (tree) => removeNodes(tree, new Set(selection.nodes)));
}

export function toggleLayerFlag(session: DesignSession, boardId: string, layerId: string, flag: LayerFlag): void {
  commitBoard(session, boardId, (tree) => withFlagToggled(tree, layerId, flag));
}

/** Toggles the flag of each selected layer, as one undo step. */
export function toggleSelectionFlag(session: DesignSession, flag: LayerFlag): void {
  const selected = selectedLayers(session);
  if (!selected) return;
  commitBoard(session, selected.board, (tree) =>
    selected.ids.reduce((toggled, id) => withFlagToggled(toggled, id, flag), tree),
  );
}

function withFlagToggled(tree: DesignNode, layerId: string, flag: LayerFlag): DesignNode {
  return updateNode(tree, layerId, (layer) => {
    const toggled = { ...layer, [flag]: true };
    if (layer[flag]) delete toggled[flag];
    return toggled;
  });
}

/** A blank name is ignored. */
export function renameLayer(session: DesignSession, boardId: string, layerId: string, text: string): void {
  const wanted = normalizeName(text, "");
  if (!wanted) return;
  commitBoard(session, boardId, (tree) => {
    const former = findNode(tree, layerId)?.name;
    if (former === undefined || former === wanted) return tree;
    const name = nameForPropertyLayer(tree, layerId, wanted);
    const renamed = updateNode(tree, layerId, (layer) => ({ ...layer, name }));
    if (findNestedInstanceKey(tree, layerId)) return renamed; // `commitBoard` rejects this and shows a hint.
    // Update the main components around the layer too, because their properties refer to layers by name.
    return pathToNode(tree, layerId)
      .slice(0, -1)
      .reduce((next, id) => updateNode(next, id, (around) => renamePropertyLayer(around, former, name)), renamed);
  });
}

/** Returns the style patch for one of several layers. */
export type LayerPatch = (layer: DesignNode) => StylePatch;

/**
 * Applies a style patch to the given layer, or else to the selected layers or the selected board's root. Does nothing
 * if the file format would drop one of the values.
 */
export function styleSelection(
  session: DesignSession,
  patch: StylePatch | LayerPatch,
  key?: string,
  layerId?: string,
): void {
  const { selection } = session.editor.get();
  if (selection) styleLayers(session, layerId ? { ...selection, nodes: [layerId] } : selection, patch, key);
}

/** Like `styleSelection`, for layers that were selected earlier. */
export function styleLayers(
  session: DesignSession,
  { board, nodes }: DesignSelection,
  change: StylePatch | LayerPatch,
  key?: string,
): void {
  function styleLayer(tree: DesignNode, id: string): DesignNode {
    const layer = findNode(tree, id);
    if (!layer) return tree;
    const patch = typeof change === "function" ? change(layer) : change;
    return isStorablePatch(layer.style, patch) ? setNodeStyle(tree, id, patch) : tree;
  }
  commitBoard(session, board, (tree) => (nodes.length > 0 ? nodes : [tree.id]).reduce(styleLayer, tree), key);
}

/** Updates the selected layer, or the selected board's root. Does nothing if several layers are selected. */
export function updateSelectedLayer(
  session: DesignSession,
  update: (layer: DesignNode) => DesignNode,
  key?: string,
): void {
  const { selection } = session.editor.get();
  if (!selection || selection.nodes.length > 1) return;
  commitBoard(session, selection.board, (tree) => updateNode(tree, selection.nodes[0] ?? tree.id, update), key);
}
