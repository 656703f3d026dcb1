/*
 * Instances refer to the properties and variants of their main component by name. These functions rename them in both,
 * because the instances would otherwise lose the texts and variants that the user has chosen.
 */
import type { DesignNode, DesignProps } from "@shared/design/types";
import { type BoardTrees, mapTrees } from "../document/snapshot";
import { keepEqualLayers } from "../equal-layers";
import { findNode, findParent, mapChildren, updateNode, withFields } from "../layer-tree";
import type { LayerRef } from "../selection";
import { componentIndex, componentRef } from "./component-graph";
import { copyId } from "./copy-ids";
import { renameProperty, renameVariantProperty, setVariantValue } from "./edit-main";
import { ownValue, propertyNames, variantsOf } from "./variants";

type Prop = readonly [name: string, value: DesignProps[string]];

/** Renames a property or variant property of the main component `layer`, if the new name is allowed. */
export function renamePropertyOfInstances(artboards: BoardTrees, layer: LayerRef, from: string, text: string) {
  const tree = artboards.get(layer.board);
  const main = tree && findNode(tree, layer.node);
  if (!tree || !main) return artboards;
  const renamed = renameVariantProperty(renameProperty(main, from, text), from, text);
  if (renamed === main) return artboards;
  const to = propertyNames(renamed)[propertyNames(main).indexOf(from)] ?? from;
  const next = new Map(artboards).set(
    layer.board,
    updateNode(tree, layer.node, () => renamed),
  );
  const ref = componentRef(layer.board, layer.node);
  return mapInstanceProps(next, ref, ([name, value]) => [name === from ? to : name, value]);
}

/** Changes a value of the variant `layer`. Instances follow once no other variant has the old value. */
export function setVariantValueOfInstances(artboards: BoardTrees, layer: LayerRef, name: string, text: string) {
  const tree = artboards.get(layer.board);
  const variant = tree && findNode(tree, layer.node);
  if (!tree || !variant) return artboards;
  const changed = setVariantValue(variant, name, text);
  if (changed === variant) return artboards;
  const next = new Map(artboards).set(
    layer.board,
    updateNode(tree, layer.node, () => changed),
  );
  const [from, to] = [ownValue(variant.variant, name), ownValue(changed.variant, name)];
  const set = findParent(tree, layer.node)?.parent;
  const isUsed = set && variantsOf(set).some((other) => other !== variant && ownValue(other.variant, name) === from);
  if (!set || isUsed || from === undefined || to === undefined) return next;
  const ref = componentRef(layer.board, set.id);
  return mapInstanceProps(next, ref, ([prop, value]) => [prop, prop === name && value === from ? to : value]);
}

function mapInstanceProps(artboards: BoardTrees, ref: string, map: (prop: Prop) => Prop): BoardTrees {
  const mapProps = (props: DesignProps | undefined) => props && Object.fromEntries(Object.entries(props).map(map));
  function updateInstances(node: DesignNode): DesignNode {
    if (!node.instanceOf) return mapChildren(node, updateInstances);
    if (!componentIndex(node).refs.has(ref)) return node;
    const overrides = Object.entries(node.overrides ?? {}).map(([key, override]) => {
      const isRenamed = override.props && findNode(node, copyId(node.id, key))?.instanceOf === ref;
      return [key, isRenamed ? { ...override, props: mapProps(override.props) } : override] as const;
    });
    return withFields(node, {
      props: node.instanceOf === ref ? mapProps(node.props) : node.props,
      overrides: node.overrides && Object.fromEntries(overrides),
    });
  }
  return mapTrees(artboards, (tree) => keepEqualLayers(tree, updateInstances(tree)));
}
