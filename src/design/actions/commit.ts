import type { DesignManifest, DesignNode } from "@shared/design/types";
import { findNewlySelfNested } from "../model/components/component-graph";
import { withManifest, withTree } from "../model/document/snapshot";
import { type BoardFields, patchBoard } from "../model/pages";
import type { DesignSession } from "../model/session";
import { showNotice } from "./editor";

/** Does nothing if the board has no tree. Refuses, with a notice, a change that puts a component inside itself. */
export function commitBoard(
  session: DesignSession,
  boardId: string,
  update: (tree: DesignNode) => DesignNode,
  key?: string,
): void {
  session.document.commit((snapshot) => {
    const tree = snapshot.artboards.get(boardId);
    const next = tree ? withTree(snapshot, boardId, update(tree)) : snapshot;
    const selfNested = findNewlySelfNested(snapshot.artboards, next.artboards, boardId);
    if (!selfNested) return next;
    showSelfNestingNotice(session, selfNested);
    return snapshot;
  }, key);
}

export function showSelfNestingNotice(session: DesignSession, main: DesignNode): void {
  showNotice(session, `${main.name} can't go inside itself`);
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
