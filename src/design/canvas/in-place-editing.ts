import type { DesignNode, DesignNodeType } from "@shared/design/types";
import type { DesignSession } from "../model/session";

/** The layer types that have an in-place editor. The editor renders while `editing` names its layer. */
const EDITABLE_TYPES: readonly DesignNodeType[] = ["text", "vector"];

/** Starts editing a selected layer where it stands. Returns false if it is locked or has no editor. */
export function editInPlace({ editor }: DesignSession, board: string, node: DesignNode): boolean {
  if (node.locked || !EDITABLE_TYPES.includes(node.type)) return false;
  editor.set({ editing: { board, node: node.id } });
  return true;
}
