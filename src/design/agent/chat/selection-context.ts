import { findNode } from "../../model/layer-tree";
import { selectedBoardIds } from "../../model/selection";
import { boardEntry, boardTree, type DesignSession } from "../../model/session";

/** Describes the selection in the prompt for the agent. */
export interface SelectionContext {
  readonly label: string;
  /** Names the selected boards or layers with their files. */
  readonly detail: string;
}

/** Null without a selection on the current page. */
export function selectionContext(session: DesignSession): SelectionContext | null {
  const { selection } = session.editor.get();
  const board = boardEntry(session, selection?.board);
  if (!selection || !board) return null;
  if (selection.boards) {
    const boards = selectedBoardIds(selection).flatMap((id) => boardEntry(session, id) ?? []);
    return { label: `${boards.length} artboards`, detail: boards.map(boardReference).join(", ") };
  }
  const tree = boardTree(session, board.id);
  if (!tree || selection.nodes.length === 0) return { label: board.name, detail: boardReference(board) };
  const layers = selection.nodes.flatMap((id) => findNode(tree, id) ?? []);
  const [first] = layers;
  if (!first) return null;
  const names = layers.map(({ type, name, id }) => `${type} "${name}" (id "${id}")`).join(", ");
  return {
    label: layers.length === 1 ? first.name : `${layers.length} layers`,
    detail: `in ${boardReference(board)}: ${names}`,
  };
}

/** How every prompt names a board: the agent finds its file by it. */
export function boardReference({ id, name }: { readonly id: string; readonly name: string }): string {
  return `artboard "${name}" (design/artboards/${id}.json)`;
}
