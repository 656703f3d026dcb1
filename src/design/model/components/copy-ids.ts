/*
 * The ids of layers inside instances. Such a layer has the id "<instance id>-<key>", where the key is the layer's id in
 * the main component. Overrides refer to layers by their key.
 */
import { isDesignId } from "@shared/design/ids";
import type { DesignNode } from "@shared/design/types";
import { fnv1a32 } from "@/lib/text/fnv1a32";
import { collectIds, descendantsOf, mapChildren, nodesOnPath, uniqueNodeId } from "../layer-tree";

const MAX_COPY_ID = 120;
const HASH_LENGTH = 7;

/** Returns the id of a layer inside an instance. If it would be too long for the format, it ends in a hash. */
export function copyId(instanceId: string, key: string): string {
  const id = `${instanceId}-${key}`;
  if (id.length <= MAX_COPY_ID) return id;
  return id.slice(0, MAX_COPY_ID - HASH_LENGTH) + fnv1a32(id).toString(36).padStart(HASH_LENGTH, "0");
}

/**
 * Returns the key of a layer inside an instance. An id that ends in a hash does not contain its key, so the key is
 * looked up among `knownKeys`.
 */
export function keyOfCopy(instanceId: string, id: string, knownKeys: () => Iterable<string>): string | undefined {
  const known = id.length === MAX_COPY_ID ? [...knownKeys()].find((key) => copyId(instanceId, key) === id) : undefined;
  return known ?? (id.startsWith(`${instanceId}-`) ? id.slice(instanceId.length + 1) : undefined);
}

/**
 * Finds the instance to which a layer's id belongs: the id begins with that of the instance. If several instances
 * match, the one with the longest id is returned. For example, the ids of layers in "icon-2" also begin with "icon-".
 */
export function findInstanceByLayerId(layers: readonly DesignNode[], id: string): DesignNode | undefined {
  const outermost = (layer: DesignNode): DesignNode[] =>
    layer.instanceOf ? [layer] : (layer.children ?? []).flatMap(outermost);
  const matching = layers.flatMap(outermost).filter((instance) => id.startsWith(`${instance.id}-`));
  return matching.sort((one, other) => other.id.length - one.id.length)[0];
}

/** Copies a layer with its descendants. The copies are never main components. */
export function copyLayer(layer: DesignNode, mapId: (id: string) => string): DesignNode {
  const { component: _component, properties: _properties, children, ...fields } = layer;
  const id = mapId(layer.id);
  return children ? { ...fields, id, children: children.map((child) => copyLayer(child, mapId)) } : { ...fields, id };
}

export interface InstanceLayer {
  readonly instance: DesignNode;
  readonly key: string;
}

/**
 * Returns the outermost instance that contains the layer, and the layer's key in it. The layer itself does not count.
 */
export function findNestedInstanceKey(tree: DesignNode, id: string): InstanceLayer | undefined {
  for (const instance of nodesOnPath(tree, id).slice(0, -1)) {
    const key = instance.instanceOf && keyOfCopy(instance.id, id, () => Object.keys(instance.overrides ?? {}));
    if (key) return { instance, key };
  }
  return undefined;
}

/**
 * Gives new ids to layers whose ids the file format does not accept. After a layer was dragged out of an instance, its
 * id may still be used there. After an instance was detached, the ids of its layers may be too long.
 */
export function withStorableIds(tree: DesignNode): DesignNode {
  const copyIds = new Set<string>();
  const clashing = new Set<DesignNode>();
  function collectCopies(node: DesignNode): void {
    if (!node.instanceOf) {
      node.children?.forEach(collectCopies);
      return;
    }
    const ids = descendantsOf(node).map(({ id }) => id);
    if (ids.some((id) => copyIds.has(id))) clashing.add(node);
    for (const id of ids) copyIds.add(id);
  }
  collectCopies(tree);

  let taken: Set<string> | undefined;
  function renameLayer(node: DesignNode): DesignNode {
    const layer = node.instanceOf ? node : mapChildren(node, renameLayer);
    if (isDesignId(node.id) && !copyIds.has(node.id) && !clashing.has(node)) return layer;
    taken ??= collectIds(tree);
    const id = uniqueNodeId(node.name, taken);
    taken.add(id);
    return { ...layer, id };
  }
  return renameLayer(tree);
}
