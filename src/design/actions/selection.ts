import { editInPlace } from "../canvas/in-place-editing";
import {
  boardsSelection,
  cycleSelection,
  type DesignSelection,
  parentsOfSelection,
  selectableSiblings,
  selectSameLook,
} from "../model/selection";
import { currentPage, type DesignSession, selectedLayers, selectedTree } from "../model/session";
import { select, showHint } from "./editor";
import { revealSelection } from "./viewport";

/** Selects layers of the selected board. Without any layer ids, the board itself is selected. */
export function selectLayers(session: DesignSession, nodes: readonly string[]): void {
  const board = session.editor.get().selection?.board;
  if (board) select(session, { board, nodes });
}

/** Selects something that the user chose in a panel: ends in-place editing and scrolls the canvas to the selection. */
export function selectAndReveal(session: DesignSession, selection: DesignSelection): void {
  session.editor.set({ editing: null });
  select(session, selection);
  revealSelection(session, selection);
}

/**
 * Selects all siblings of the selected layers, or all top-level layers of the selected board. If no board or several
 * boards are selected, selects all boards of the page.
 */
export function selectAll(session: DesignSession): void {
  const { selection } = session.editor.get();
  const tree = selectedTree(session);
  if (selection && tree && !selection.boards) selectLayers(session, selectableSiblings(tree, selection.nodes));
  else select(session, boardsSelection(currentPage(session)?.artboards.map(({ id }) => id) ?? []));
}

export function selectMatching(session: DesignSession): void {
  const selected = selectedLayers(session);
  if (!selected) return;
  const matches = selectSameLook(selected.tree, selected.ids);
  selectLayers(session, matches);
  const hasGrown = matches.length > selected.ids.length;
  showHint(session, hasGrown ? `Selected ${matches.length} matching layers` : "No other layers match");
}

/**
 * Moves the selection up one level: from a layer to its parent, from a top-level layer to its board, or from a board to
 * nothing.
 */
export function selectOneLevelUp(session: DesignSession): void {
  const selected = selectedLayers(session);
  if (selected) selectLayers(session, parentsOfSelection(selected.tree, selected.ids.slice(0, 1)));
  else select(session, null);
}

export function selectParents(session: DesignSession): void {
  const selected = selectedLayers(session);
  if (selected) selectLayers(session, parentsOfSelection(selected.tree, selected.ids));
}

/** Edits the first selected layer in place if its type supports that; otherwise selects its first child. */
export function editOrSelectChild(session: DesignSession): void {
  const selected = selectedLayers(session);
  const layer = selected?.layers[0];
  if (layer && editInPlace(session, selected.board, layer)) return;
  const child = (layer ?? selectedTree(session))?.children?.[0];
  if (child) selectLayers(session, [child.id]);
}

export function selectSibling(session: DesignSession, direction: 1 | -1): void {
  const tree = selectedTree(session);
  const sibling = tree && cycleSelection(tree, selectedLayers(session)?.ids.at(-1) ?? null, direction);
  if (sibling) selectLayers(session, [sibling]);
}
