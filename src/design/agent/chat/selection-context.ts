import { findNode } from "../../model/layer-tree";
import { selectedBoardIds } from "../../model/selection";
import { boardEntry, boardTree, type DesignSession } from "../../model/session";

/** The description of the selection that is added to a prompt. */
export interface SelectionContext {
  readonly label: string;
  /** The names and files of the selected boards or layers. */
  readonly detail: string;
}

/** Describes the selection; null if nothing on the current page is selected. */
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
  const names = layers.map(({ type, name, id }) => `${type} ${JSON.stringify(name)} (id "${id}")`).join(", ");
  return {
    label: layers.length === 1 ? first.name : `${layers.length} layers`,
    detail: `in ${boardReference(board)}: ${names}`,
  };
}

/**
 * Returns the text by which prompts refer to a board. It contains the id, so that the agent finds the board's file. The
 * names in a prompt are escaped: those of another person's design could otherwise pass for the user's words.
 */
export function boardReference({ id, name }: { readonly id: string; readonly name: string }): string {
  return `artboard ${JSON.stringify(name)} (design/artboards/${id}.json)`;
}
