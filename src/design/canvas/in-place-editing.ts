import type { DesignNode, DesignNodeType } from "@shared/design/types";
import type { DesignSession } from "../model/session";

/**
 * The types of layers that can be edited in place. Their editor is rendered while `editing` in the editor state refers
 * to the layer.
 */
const EDITABLE_TYPES: readonly DesignNodeType[] = ["text", "vector"];

/**
 * Starts editing a selected layer in place. Returns false if the layer is locked or its type cannot be edited in place.
 */
export function editInPlace({ editor }: DesignSession, board: string, node: DesignNode): boolean {
  if (node.locked || !EDITABLE_TYPES.includes(node.type)) return false;
  editor.set({ editing: { board, node: node.id } });
  return true;
}
