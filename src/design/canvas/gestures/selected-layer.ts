import type { DesignNode } from "@shared/design/types";
import { findNode, findParent } from "../../model/layer-tree";
import { type DesignSession, selectedTree } from "../../model/session";
import { findLayerElement } from "../measure";

export interface SelectedLayer {
  readonly board: string;
  readonly tree: DesignNode;
  readonly node: DesignNode;
  readonly parent: DesignNode;
  readonly element: Element;
}

/** Returns the selected layer with its measurements; null unless exactly one layer is selected and has a box. */
export function onlySelectedLayer(session: DesignSession): SelectedLayer | null {
  const { selection } = session.editor.get();
  const tree = selectedTree(session);
  const id = selection?.nodes.length === 1 ? selection.nodes[0] : undefined;
  if (!selection || !tree || id === undefined) return null;
  const node = findNode(tree, id);
  const parent = findParent(tree, id)?.parent;
  const element = findLayerElement(selection.board, id);
  return node && parent && element ? { board: selection.board, tree, node, parent, element } : null;
}
