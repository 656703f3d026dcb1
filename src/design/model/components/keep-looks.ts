/*
 * Keeps the appearance of instances after a change that gives their layers other values than the main component, such
 * as replacing a token by its value in each mode.
 */
import type { DesignNode } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { type BoardTrees, mapTrees } from "../document/snapshot";
import { collectIds, descendantsOf, findNode, mapChildren } from "../layer-tree";
import { resolveComponentRef } from "./component-graph";
import { keyOfCopy } from "./copy-ids";
import { filterStyle } from "./instance-styles";
import { getOverride, patchOverride } from "./overrides";
import { refreshInstances } from "./refresh-instances";
import { MAX_INSTANCE_DEPTH } from "./resolve-instance";
import { chosenVariant } from "./variants";

/**
 * Gives each instance the overrides that it needs so that a refresh does not change the styles and paints of its
 * layers.
 */
export function keepInstanceLooks(artboards: BoardTrees): BoardTrees {
  let current = artboards;
  // An override on an instance inside a main component changes the instances of that component, so each nesting level
  // needs another pass.
  for (let pass = 0; pass < MAX_INSTANCE_DEPTH; pass++) {
    const refreshed = refreshInstances(current);
    const next = mapTrees(current, (tree, boardId) => keepLooks(tree, refreshed.get(boardId) ?? tree, artboards));
    if (next === current) break;
    current = next;
  }
  return current;
}

function keepLooks(node: DesignNode, refreshedTree: DesignNode, artboards: BoardTrees): DesignNode {
  const refreshed = findNode(refreshedTree, node.id);
  if (!refreshed || refreshed === node) return node;
  const main = resolveComponentRef(artboards, node.instanceOf);
  if (!main) return mapChildren(node, (child) => keepLooks(child, refreshedTree, artboards));
  return descendantsOf(node).reduce(
    (instance, layer) => {
      const key = keyOfCopy(node.id, layer.id, () => collectIds(main));
      const rebuilt = findNode(refreshed, layer.id);
      return key && rebuilt ? keepLook(instance, key, layer, rebuilt) : instance;
    },
    keepLook(node, chosenVariant(main, node.props).id, node, refreshed),
  );
}

function keepLook(instance: DesignNode, key: string, layer: DesignNode, rebuilt: DesignNode): DesignNode {
  // Overrides cannot contain paints or formatted text, so such a layer is stored as a whole.
  const hasOtherPaints = !isDeepEqual(layer.paths, rebuilt.paths);
  const hasOtherSpans = layer.spans && !isDeepEqual(layer.spans, rebuilt.spans);
  if (hasOtherPaints || hasOtherSpans) return patchOverride(instance, key, { detached: { ...layer, id: key } });
  const style = filterStyle(layer.style, (property) => layer.style[property] !== rebuilt.style[property]);
  if (Object.keys(style).length === 0) return instance;
  return patchOverride(instance, key, { style: { ...getOverride(instance, key)?.style, ...style } });
}
