import type { DesignManifest, DesignNode } from "@shared/design/types";
import { withManifest, withTree } from "../model/document/snapshot";
import { type BoardFields, patchBoard } from "../model/pages";
import type { DesignSession } from "../model/session";

/** Does nothing if the board has no tree. */
export function commitBoard(
  { document }: DesignSession,
  boardId: string,
  update: (tree: DesignNode) => DesignNode,
  key?: string,
): void {
  document.commit((snapshot) => {
    const tree = snapshot.artboards.get(boardId);
    return tree ? withTree(snapshot, boardId, update(tree)) : snapshot;
  }, key);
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
