import type { DesignBridge } from "@shared/bridge/design";
import type { DesignArtboard, DesignNode, DesignPage } from "@shared/design/types";
import { createDocumentStore, type DesignDocumentStore } from "./document/document-store";
import { createEditorStore, type EditorStore } from "./editor-store";
import { findNode } from "./layer-tree";
import { pageOfBoard } from "./pages";
import { boardsSelection, type DesignSelection } from "./selection";
import { subscribeToAll } from "./store";
import { createViewportStore, type ViewportStore } from "./viewport";

/**
 * The stores and services of one open design. The object stays the same while the design is open, and every action
 * takes it as its first argument.
 */
export interface DesignSession {
  readonly folder: string;
  readonly bridge: DesignBridge;
  readonly document: DesignDocumentStore;
  readonly editor: EditorStore;
  readonly viewport: ViewportStore;
}

export function createDesignSession(bridge: DesignBridge, folder: string): DesignSession {
  const editor = createEditorStore();
  const document = createDocumentStore(bridge, folder, {
    get: () => editor.get().selection,
    set: (selection) => editor.set({ selection }),
    show(stored, before) {
      const { manifest } = document.get().snapshot ?? before;
      const selection = keepVacated(editor.get().selection, stored);
      const current = currentPage(session);
      const changed = manifest.pages.filter((page) => !before.manifest.pages.includes(page));
      const page =
        (selection && pageOfBoard(manifest, selection.board)) ?? changed.find((each) => each === current) ?? changed[0];
      editor.set(page ? { selection, pageId: page.id } : { selection });
    },
  });
  const viewport = createViewportStore({ x: 0, y: 0, zoom: 1 });
  const session = { folder, bridge, document, editor, viewport };
  subscribeToSession(session, () => dropStaleReferences(session));
  return session;
}

/**
 * Returns the selection after an undo step, normally the one stored with it. If the step has removed the selected
 * layers, the selection stays vacated, even if the user had selected their board before: Delete must not remove it.
 */
function keepVacated(current: DesignSelection | null, stored: DesignSelection | null): DesignSelection | null {
  const isSameBoard = stored?.board === current?.board && stored?.nodes.length === 0 && !stored.boards;
  return current?.isVacated && isSameBoard ? current : stored;
}

/** Calls the listener after changes of the document or the editor, but not of the viewport. */
export function subscribeToSession({ document, editor }: DesignSession, listener: () => void): () => void {
  return subscribeToAll([document, editor], listener);
}

/** Returns the page that the user chose, or else the first one; undefined until the design is loaded. */
export function currentPage({ document, editor }: DesignSession): DesignPage | undefined {
  const pages = document.get().snapshot?.manifest.pages;
  const { pageId } = editor.get();
  return pages?.find(({ id }) => id === pageId) ?? pages?.[0];
}

/** Returns the manifest's entry for a board on the current page. */
export function boardEntry(session: DesignSession, boardId: string | undefined): DesignArtboard | undefined {
  return currentPage(session)?.artboards.find(({ id }) => id === boardId);
}

/** Returns a board's layer tree; undefined if its file could not be loaded. */
export function boardTree({ document }: DesignSession, boardId: string | undefined): DesignNode | undefined {
  return boardId === undefined ? undefined : (document.get().snapshot?.artboards.get(boardId) ?? undefined);
}

export function selectedBoard(session: DesignSession): DesignArtboard | undefined {
  return boardEntry(session, session.editor.get().selection?.board);
}

export function selectedTree(session: DesignSession): DesignNode | undefined {
  return boardTree(session, session.editor.get().selection?.board);
}

export interface SelectedLayers {
  readonly board: string;
  readonly tree: DesignNode;
  /** The ids of the selected layers, in the order in which they were selected, like `layers`. Never empty. */
  readonly ids: readonly string[];
  readonly layers: readonly DesignNode[];
}

/**
 * Returns the selected layers; undefined if none are selected. The result is a new object each time, so do not use this
 * function as a selector for a hook.
 */
export function selectedLayers(session: DesignSession): SelectedLayers | undefined {
  const { selection } = session.editor.get();
  const tree = selectedTree(session);
  if (!selection || !tree || selection.nodes.length === 0) return undefined;
  const { board, nodes: ids } = selection;
  return { board, tree, ids, layers: ids.flatMap((id) => findNode(tree, id) ?? []) };
}

/**
 * Removes boards and layers that no longer exist on the current page from the selection. Editing in place ends if the
 * layer is no longer selected.
 */
function dropStaleReferences(session: DesignSession): void {
  const { selection: previous, editing } = session.editor.get();
  const selection = previous && existingPartOf(session, previous);
  const isEditedSelected = editing?.board === selection?.board && selection?.nodes.includes(editing?.node ?? "");
  session.editor.set({ selection, editing: isEditedSelected ? editing : null });
}

function existingPartOf(session: DesignSession, selection: DesignSelection): DesignSelection | null {
  if (selection.boards) {
    const boards = selection.boards.filter((id) => boardEntry(session, id));
    return boards.length === selection.boards.length ? selection : boardsSelection(boards);
  }
  if (!boardEntry(session, selection.board)) return null;
  const tree = boardTree(session, selection.board);
  const nodes = tree ? selection.nodes.filter((id) => findNode(tree, id)) : [];
  if (nodes.length === selection.nodes.length) return selection;
  return { board: selection.board, nodes, ...(nodes.length === 0 && { isVacated: true }) };
}
