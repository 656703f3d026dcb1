import type { DesignNode } from "@shared/design/types";
import { collectIds } from "../layer-tree";
import { boardTree, type DesignSession } from "../session";
import { componentIndex, parseComponentRef } from "./component-graph";

/**
 * Returns the ids that a new layer of the board must not get: those in use, and those of deleted layers to which
 * instances still refer. A new main component would otherwise replace the content of a deleted one's instances. A new
 * layer of a main component would take the texts and styles that instances have set for a deleted layer.
 */
export function takenIds(session: DesignSession, boardId: string): Set<string> {
  const tree = boardTree(session, boardId);
  const taken = tree ? collectIds(tree) : new Set<string>();

  function reserveReferences(node: DesignNode): void {
    const refs = [...componentIndex(node).refs].map(parseComponentRef).filter((ref) => ref.boardId === boardId);
    if (refs.length === 0) return;
    if (!node.instanceOf) {
      node.children?.forEach(reserveReferences);
      return;
    }
    for (const { nodeId } of refs) taken.add(nodeId);
    for (const key of Object.keys(node.overrides ?? {})) {
      // The override key of a layer in a nested instance is the instance's id and the layer's id, joined by "-".
      const words = key.split("-");
      for (const index of words.keys()) {
        taken.add(words.slice(index).join("-"));
        taken.add(words.slice(0, index + 1).join("-"));
      }
    }
  }
  for (const board of session.document.get().snapshot?.artboards.values() ?? []) if (board) reserveReferences(board);
  return taken;
}
