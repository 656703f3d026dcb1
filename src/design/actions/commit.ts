import type { DesignManifest, DesignNode } from "@shared/design/types";
import { findNewlySelfNested } from "../model/components/component-graph";
import { type DesignSnapshot, withManifest, withTree } from "../model/document/snapshot";
import { type BoardFields, patchBoard } from "../model/pages";
import type { DesignSession } from "../model/session";
import { showHint } from "./editor";

/** Does nothing if the board has no tree. Refuses, with a notice, a change that puts a component inside itself. */
export function commitBoard(
  session: DesignSession,
  boardId: string,
  update: (tree: DesignNode) => DesignNode,
  key?: string,
): void {
  const updateBoard = (snapshot: DesignSnapshot) => {
    const tree = snapshot.artboards.get(boardId);
    return tree ? withTree(snapshot, boardId, update(tree)) : snapshot;
  };
  commitUnlessSelfNested(session, boardId, updateBoard, key);
}

/** For a change of one board that reaches others too. */
export function commitUnlessSelfNested(
  session: DesignSession,
  boardId: string,
  update: (snapshot: DesignSnapshot) => DesignSnapshot,
  key?: string,
): void {
  session.document.commit((snapshot) => {
    const next = update(snapshot);
    const selfNested = findNewlySelfNested(snapshot.artboards, next.artboards, boardId);
    if (!selfNested) return next;
    showSelfNestingNotice(session, selfNested);
    return snapshot;
  }, key);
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
