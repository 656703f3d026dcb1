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
  const added = layers as readonly DesignNode[];
  return (tree) =>
    normalizeArtboard(
      replaceLayers(tree, new Set([frameId]), (frame) => {
        // Browsers paint drawn layers, such as a header, above layers without a position.
        const positioned = hasDrawnLayers(frame) ? added.map(withPosition) : added;
        return [{ ...frame, children: [...(frame.children ?? []), ...positioned] }];
      }),
    );
}

export function hasDrawnLayers({ children = [] }: DesignNode): boolean {
  return children.some(({ style }) => style.position === "absolute");
}

function withPosition(layer: DesignNode): DesignNode {
  return { ...layer, style: { position: "relative", ...layer.style } };
}

export function layersOf(node: DesignNode): DesignNode[] {
  return [node, ...(node.children ?? []).flatMap(layersOf)];
}
