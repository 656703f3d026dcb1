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

/** Returns a function that appends layers to a frame; by default, above the frame's drawn layers. */
export function withLayersIn(
  frameId: string,
  layers: readonly object[],
  { above = true } = {},
): (tree: DesignNode) => DesignNode {
  const added = layers as readonly DesignNode[];
  return (tree) =>
    normalizeArtboard(
      replaceLayers(tree, new Set([frameId]), (frame) => {
        const placed = above && hasDrawnLayers(frame) ? added.map((layer) => withPositionAbove(frame, layer)) : added;
        return [{ ...frame, children: [...(frame.children ?? []), ...placed] }];
      }),
    );
}

export function isLaidOut({ style }: DesignNode): boolean {
  return /flex|grid/.test(style.display ?? "");
}

export function hasDrawnLayers({ children = [] }: DesignNode): boolean {
  return children.some(({ style }) => style.position === "absolute");
}

/**
 * Keeps an added layer above the drawn layers of its frame. These have a position, so browsers paint them above layers
 * without one, and the sticky header of an imported website also has a z-index.
 */
function withPositionAbove({ children = [] }: DesignNode, layer: DesignNode): DesignNode {
  const highest = Math.max(...children.map(({ style }) => Number.parseInt(style["z-index"] ?? "0", 10) || 0));
  const above = { position: "relative", ...(highest > 0 && { "z-index": String(highest) }) };
  return { ...layer, style: { ...above, ...layer.style } };
}

export function layersOf(node: DesignNode): DesignNode[] {
  return [node, ...(node.children ?? []).flatMap(layersOf)];
}
