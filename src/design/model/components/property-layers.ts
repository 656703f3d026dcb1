/* A property of a main component refers to the layers that it controls by their name. */
import type { DesignComponentProperty, DesignNode } from "@shared/design/types";

export type PropertyType = DesignComponentProperty["type"];

const ownLayersByMain = new WeakMap<DesignNode, ReadonlyMap<string, DesignNode>>();

/** Returns the layers below a main component or variant by id, without those inside its nested instances. */
export function ownLayers(root: DesignNode): ReadonlyMap<string, DesignNode> {
  const known = ownLayersByMain.get(root);
  if (known) return known;
  const layers = new Map<string, DesignNode>();
  function visit(layer: DesignNode): void {
    layers.set(layer.id, layer);
    if (!layer.instanceOf) layer.children?.forEach(visit);
  }
  root.children?.forEach(visit);
  ownLayersByMain.set(root, layers);
  return layers;
}

export function canControl(layer: DesignNode, type: PropertyType): boolean {
  return type === "boolean" || (type === "text" ? layer.type === "text" : layer.instanceOf !== undefined);
}

/**
 * Whether a property controls a layer of its component's instances. The layer's id is its key. Layers of nested
 * instances count only if the component has none of that name itself: the title of a card would otherwise replace the
 * label of the button in it.
 */
export function controlsLayer(
  main: DesignNode,
  { type, layer: name }: DesignComponentProperty,
  layer: Pick<DesignNode, "id" | "name">,
): boolean {
  if (layer.name !== name) return false;
  const own = ownLayers(main);
  const ownLayer = own.get(layer.id);
  if (ownLayer) return canControl(ownLayer, type);
  return ![...own.values()].some((other) => other.name === name && canControl(other, type));
}
