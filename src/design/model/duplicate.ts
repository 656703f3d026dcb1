import type { DesignNode } from "@shared/design/types";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { pxText } from "./css-values";
import type { Point } from "./geometry";
import { cloneWithFreshIds, collectIds, findNode } from "./layer-tree";
import { isAbsolute } from "./layout/frame-kinds";
import { type StylePatch, setStyleEntries } from "./style-patch";

const COPY_OFFSET = { x: 16, y: 16 };

interface CopyRules {
  /** The ids that are in use. The ids of the copies are added. */
  readonly taken: Set<string>;
  /** Returns the patch that offsets the copy of an absolute layer. */
  readonly move: (layer: DesignNode, by: Point) => StylePatch;
  /** Returns the content of a layer's copy. */
  readonly copy: (layer: DesignNode) => DesignNode;
}

/**
 * Inserts a copy after each layer, and returns the ids of the copies in the given order. The copy of a mask is inserted
 * after all layers that the mask clips, and so are the copies that follow it. The copied mask would otherwise clip
 * these layers itself.
 */
export function duplicateNodes(
  tree: DesignNode,
  ids: readonly string[],
  { taken = collectIds(tree), move = shiftOffsets, copy = (layer) => layer }: Partial<CopyRules> = {},
): { readonly tree: DesignNode; readonly ids: string[] } {
  const copies = new Map<string, DesignNode>();
  for (const layer of ids.flatMap((id) => findNode(tree, id) ?? []).filter((layer) => layer !== tree)) {
    const style = isAbsolute(layer) ? setStyleEntries(layer.style, move(layer, COPY_OFFSET)) : layer.style;
    copies.set(layer.id, cloneWithFreshIds(copy({ ...layer, style }), taken));
  }

  function withCopies(node: DesignNode): DesignNode {
    if (!node.children) return node;
    const children: DesignNode[] = [];
    const maskCopies: DesignNode[] = [];
    for (const child of node.children) {
      if (child.mask) children.push(...maskCopies.splice(0));
      children.push(withCopies(child));
      const copy = copies.get(child.id);
      if (copy) (copy.mask || maskCopies.length > 0 ? maskCopies : children).push(copy);
    }
    children.push(...maskCopies);
    return isShallowEqual(children, node.children) ? node : { ...node, children };
  }
  return { tree: withCopies(tree), ids: [...copies.values()].map(({ id }) => id) };
}

export function shiftOffsets({ style }: DesignNode, by: Point): Record<"left" | "top", string> {
  return { left: shiftPx(style.left, by.x), top: shiftPx(style.top, by.y) };
}

/** Shifts a pixel value. A missing or unreadable value counts as 0. */
function shiftPx(value: string | undefined, by: number): string {
  return pxText((Number.parseFloat(value ?? "") || 0) + by);
}
