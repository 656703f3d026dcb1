import { isDeepEqual } from "@shared/values/deep-equal";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { showError } from "@/lib/notices/notices";
import type { DesignTool, EditorState } from "../model/editor-store";
import type { DesignSelection } from "../model/selection";
import type { DesignSession } from "../model/session";

export function select({ editor }: DesignSession, selection: DesignSelection | null): void {
  if (!isDeepEqual(selection, editor.get().selection)) editor.set({ selection });
}

/**
 * Moves the selection to the board on which the user draws. Unless it is selected, a small board is shown as a picture,
 * which has no layers to measure. The selection is marked as vacated, because the user has not selected the board
 * itself: after an undo, Delete must not remove it.
 */
export function selectBoardToDrawOn(session: DesignSession, board: string): void {
  const { selection } = session.editor.get();
  if (selection?.board !== board) select(session, { board, nodes: [], isVacated: true });
}

/**
 * Call this before a longer operation. The returned function tells whether the user has moved on to something else
 * since. The operation must then not select its result, because the user's next key presses would act on it.
 */
export function trackMovingOn({ editor }: DesignSession): () => boolean {
  const start = editor.get();
  return () => {
    const { editing, selection, pageId } = editor.get();
    return editing !== null || selection !== start.selection || pageId !== start.pageId;
  };
}

export function setTool({ editor }: DesignSession, tool: DesignTool): void {
  editor.set(tool === "select" ? { tool } : { tool, editing: null });
}

/**
 * Shows a short message on the canvas, which disappears after a moment. For the result of an operation that may end
 * after the user has left the design, use `showNotice` or `showError` instead.
 */
export function showHint({ editor }: DesignSession, hint: string): void {
  editor.set({ hint });
}

/** Opens or closes Inspiration. Opening it closes the version history, which uses the same area. */
export function toggleInspiration({ editor }: DesignSession): void {
  editor.set({ inspirationOpen: !editor.get().inspirationOpen, historyOpen: false, editing: null });
}

/** Opens the context menu at a point of the window. The caller must select the menu's target first. */
export function openContextMenu({ editor }: DesignSession, contextMenu: NonNullable<EditorState["contextMenu"]>): void {
  editor.set({ contextMenu });
}

/** Shows the design in the system's file manager. */
export function revealFolder(session: DesignSession): void {
  session.bridge.reveal(session.folder).catch((error) => showError(bridgeErrorText(error)));
}
