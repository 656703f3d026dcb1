import { updateNode } from "../model/layer-tree";
import { updatePage } from "../model/pages";
import { linkNodeTo } from "../model/prototype/links";
import type { LayerRef } from "../model/selection";
import { currentPage, type DesignSession } from "../model/session";
import { commitBoard, commitManifest } from "./commit";

export function linkLayer(session: DesignSession, { board, node }: LayerRef, to: string): void {
  commitBoard(session, board, (tree) => updateNode(tree, node, (layer) => linkNodeTo(layer, to)));
}

/** Sets the board of the current page with which Present starts. */
export function setPageStart(session: DesignSession, start: string): void {
  commitManifest(session, (manifest) =>
    updatePage(manifest, currentPage(session)?.id, (page) => (page.start === start ? page : { ...page, start })),
  );
}

export function startPresenting(session: DesignSession): void {
  if (currentPage(session)?.artboards.length) session.editor.set({ presenting: true, editing: null });
}
