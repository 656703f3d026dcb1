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

/** Selects other layers of the selected board; without any, the board itself. */
export function selectLayers(session: DesignSession, nodes: readonly string[]): void {
  const board = session.editor.get().selection?.board;
  if (board) select(session, { board, nodes });
}

/** For a choice made in a panel: ends in-place editing and brings the selection into view on the canvas. */
export function selectAndReveal(session: DesignSession, selection: DesignSelection): void {
  session.editor.set({ editing: null });
  select(session, selection);
  revealSelection(session, selection);
}

/** Within one board, selects the siblings of the selection. Otherwise selects all boards of the page. */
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

/** Goes up one level: from a layer to its parent, from a top-level layer to its board, from a board to nothing. */
export function selectOutward(session: DesignSession): void {
  const selected = selectedLayers(session);
  if (selected) selectLayers(session, parentsOfSelection(selected.tree, selected.ids.slice(0, 1)));
  else select(session, null);
}

export function selectParents(session: DesignSession): void {
  const selected = selectedLayers(session);
  if (selected) selectLayers(session, parentsOfSelection(selected.tree, selected.ids));
}

/** Edits the first selected layer in place if it has an editor, or else goes down to its first child. */
export function enterSelection(session: DesignSession): void {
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
