import { normalizeArtboard } from "@shared/design/artboard";
import type { DesignNode } from "@shared/design/types";

export function replaceLayers(
  tree: DesignNode,
  ids: ReadonlySet<string>,
  change: (layer: DesignNode) => readonly DesignNode[],
): DesignNode {
  const changed = ids.has(tree.id) ? (change(tree)[0] ?? tree) : tree;
  const visit = (node: DesignNode): DesignNode =>
    node.children ? { ...node, children: node.children.flatMap(replace) } : node;
  const replace = (node: DesignNode): readonly DesignNode[] => (ids.has(node.id) ? change(node) : [visit(node)]);
  return visit(changed);
}

/** Returns a function that appends layers to a frame. */
export function withLayersIn(frameId: string, layers: readonly object[]): (tree: DesignNode) => DesignNode {
  return (tree) =>
    normalizeArtboard(
      replaceLayers(tree, new Set([frameId]), (frame) => [
        { ...frame, children: [...(frame.children ?? []), ...(layers as readonly DesignNode[])] },
      ]),
    );
}

export function layersOf(node: DesignNode): DesignNode[] {
  return [node, ...(node.children ?? []).flatMap(layersOf)];
}
