import { withRuns } from "@shared/design/span-editing";
import type { DesignNode, DesignSpan } from "@shared/design/types";
import { isDeepEqual } from "@/lib/records/structural-sharing";
import { updateNode } from "../model/layer-tree";
import type { LayerRef } from "../model/selection";
import type { DesignSession } from "../model/session";
import { fitRuns } from "../model/text/run-edits";
import { commitBoard } from "./commit";

/**
 * Replaces the text of a text layer, as one undo step. Does nothing if the text is unchanged or the layer no longer
 * exists.
 */
export function setTextRuns(session: DesignSession, { board, node }: LayerRef, runs: readonly DesignSpan[]): void {
  commitBoard(session, board, (tree) =>
    updateNode(tree, node, (layer) => {
      const edited = withRuns(layer, fitRuns(runs));
      return layer.type !== "text" || isDeepEqual(edited, layer) ? layer : preserveSpaces(edited);
    }),
  );
}

/**
 * Makes a text layer preserve leading and repeated spaces, if it has any. The in-place editor shows them, so the text
 * would otherwise shift when editing ends.
 */
function preserveSpaces(layer: DesignNode): DesignNode {
  const whiteSpace = layer.style["white-space"] ?? "normal";
  const collapses = whiteSpace === "normal" || whiteSpace === "nowrap";
  if (!collapses || !/^ | {2}|\t/m.test(layer.text ?? "")) return layer;
  return { ...layer, style: { ...layer.style, "white-space": whiteSpace === "nowrap" ? "pre" : "pre-wrap" } };
}
