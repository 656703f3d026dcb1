import type { DesignManifest, DesignNode } from "@shared/design/types";
import { findNewlySelfNested } from "../model/components/component-graph";
import { type DesignSnapshot, withManifest, withTree } from "../model/document/snapshot";
import { keepSetSizes } from "../model/layout/size-modes";
import { type BoardFields, patchBoard } from "../model/pages";
import type { DesignSelection } from "../model/selection";
import type { DesignSession } from "../model/session";
import { select, showHint } from "./editor";

/**
 * Commits a new tree of a board. Does nothing if the board has no tree. Returns false and shows a hint if the change is
 * not allowed: a component inside itself, or a layer that an instance cannot contain.
 */
export function commitBoard(
  session: DesignSession,
  boardId: string,
  update: (tree: DesignNode) => DesignNode,
  key?: string,
): boolean {
  const updateBoard = (snapshot: DesignSnapshot) => {
    const tree = snapshot.artboards.get(boardId);
    return tree ? withTree(snapshot, boardId, update(tree)) : snapshot;
  };
  return commitUnlessSelfNested(session, boardId, updateBoard, key);
}

/** Commits new layers and, unless `mustSelect` is false, selects them. Does nothing if the change is not allowed. */
export function commitNewLayers(
  session: DesignSession,
  selection: DesignSelection,
  update: (tree: DesignNode) => DesignNode,
  mustSelect = true,
): void {
  const insert = (tree: DesignNode) => keepSetSizes(update(tree), selection.nodes);
  if (commitBoard(session, selection.board, insert) && mustSelect) select(session, selection);
}

/** Like `commitBoard`, but `update` receives the whole design, for a change that also affects other boards. */
export function commitUnlessSelfNested(
  session: DesignSession,
  boardId: string,
  update: (snapshot: DesignSnapshot) => DesignSnapshot,
  key?: string,
): boolean {
  const before = session.document.get().snapshot;
  if (!before) return false;
  const next = update(before);
  const selfNested = findNewlySelfNested(before.artboards, next.artboards, boardId);
  session.document.commit(() => (selfNested ? before : next), key);
  if (selfNested) {
    showSelfNestingNotice(session, selfNested);
    return false;
  }
  const isTakenBack = next !== before && session.document.get().snapshot === before;
  if (isTakenBack) showMainOnlyHint(session);
  return !isTakenBack;
}

/** Shows a hint that an instance cannot store the user's change. */
export function showMainOnlyHint(session: DesignSession): void {
  showHint(session, "Change this in the main component, or detach the instance");
}

export function showSelfNestingNotice(session: DesignSession, main: DesignNode): void {
  showHint(session, `${main.name} can't go inside itself`);
}

export function commitManifest(
  { document }: DesignSession,
  update: (manifest: DesignManifest) => DesignManifest,
  key?: string,
): void {
  document.commit((snapshot) => withManifest(snapshot, update(snapshot.manifest)), key);
}

export function patchBoardEntry(session: DesignSession, boardId: string, fields: BoardFields, key?: string): void {
  commitManifest(session, (manifest) => patchBoard(manifest, boardId, fields), key);
}
