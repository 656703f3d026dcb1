import { MAX_ARTBOARD_BYTES } from "@shared/design/limits";
import type { DesignNode } from "@shared/design/types";
import { formatJson } from "@shared/design/values";

/** Space left in the file, so that the user can still edit the imported board. */
const SPARE_BYTES = 64 * 1024;

/**
 * Returns the tree with as many of its `count` layers as fit into a board file. Removes layers from the end of the
 * page.
 */
export function fitBoardFile(tree: DesignNode, count: number): { readonly tree: DesignNode; readonly nodes: number } {
  const isSavable = (candidate: DesignNode) =>
    Buffer.byteLength(formatJson(candidate)) <= MAX_ARTBOARD_BYTES - SPARE_BYTES;
  if (isSavable(tree)) return { tree, nodes: count };
  let nodes = 1;
  let tooMany = count;
  while (tooMany - nodes > 1) {
    const half = Math.floor((nodes + tooMany) / 2);
    if (isSavable(firstLayers(tree, half))) nodes = half;
    else tooMany = half;
  }
  return { tree: firstLayers(tree, nodes), nodes };
}

/** Returns the tree with the root and the first `count` layers. Layer ids end with a consecutive number. */
function firstLayers(frame: DesignNode, count: number): DesignNode {
  const children = frame.children?.filter(({ id }) => Number.parseInt(id.slice(id.indexOf("-") + 1), 36) < count - 1);
  return children ? { ...frame, children: children.map((child) => firstLayers(child, count)) } : frame;
}
