/* Builds the layers of an instance: its main component's variant, with the instance's props and overrides applied. */
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { findNode, mapChildren, withFields } from "../layer-tree";
import { holdsAbsoluteLayers } from "../layout/placement";
import { componentRef, type Mains } from "./component-graph";
import { copyId, copyLayer, keyOfCopy } from "./copy-ids";
import { layerOutsideInstances, retargetInstance } from "./edit-instance";
import { filterStyle, inheritedStyle, ownStyle } from "./instance-styles";
import { applyOverride, detachInstance, getOverride, propertyEffects, replaceDetached } from "./overrides";
import { chosenVariant, isComponentSet } from "./variants";

/** Returns a main component whose own instances are up to date. */
export type MainLookup = (ref: string) => DesignNode | undefined;

/** The nesting level up to which props and swaps of instances are applied. */
export const MAX_INSTANCE_DEPTH = 8;

export function newInstanceOf(main: DesignNode, ref: string, id: string): DesignNode {
  const style = filterStyle(chosenVariant(main).style, (property) => property === "width" || property === "height");
  return resolveInstance(main, { id, type: "frame", name: main.name, style, instanceOf: ref }, () => undefined);
}

/**
 * Converts a layer for use in a copy: each main component inside it is replaced by an instance of that component.
 * Component sets are copied unchanged, and so are main components that no longer exist.
 */
export function withInstancesOfMains(layer: DesignNode, board: string, mains: Mains): DesignNode {
  const ref = componentRef(board, layer.id);
  const main = layer.component && !isComponentSet(layer) ? mains.get(ref) : undefined;
  if (!main) return mapChildren(layer, (child) => withInstancesOfMains(child, board, mains));
  const instance = newInstanceOf(main, ref, layer.id);
  const placement = ownStyle(layer.style);
  return { ...instance, name: layer.name, style: { ...instance.style, ...placement } };
}

export function resolveInstance(main: DesignNode, instance: DesignNode, lookup: MainLookup, depth = 0): DesignNode {
  const resolved = resolveWithKeys(main, instance, lookup, depth);
  return mapChildren(resolved, (child) => copyLayer(child, (key) => copyId(instance.id, key)));
}

/** Like `resolveInstance`, but the layers' ids are their keys. */
export function resolveWithKeys(main: DesignNode, instance: DesignNode, lookup: MainLookup, depth = 0): DesignNode {
  const variant = chosenVariant(main, instance.props);

  /**
   * Builds a layer of the instance from `source`, the layer in the main component. `tree` contains the layers around
   * it. `swapped` lists the names of those that an instance property has swapped. A layer with the same name inside the
   * new component must not be swapped again, because the components would nest without end.
   */
  function resolveLayer(source: DesignNode, swapped: readonly string[], tree: DesignNode): DesignNode {
    const override = getOverride(instance, source.id);
    if (override?.detached)
      return applyOverridesInside(instance, applyOverride(replaceDetached(source, override), override));
    const { swap, ...fromProps } = propertyEffects(main, instance, source);
    const target = override?.swap ?? (swapped.includes(source.name) ? undefined : swap);
    let layer = source;
    if ((target || override?.props) && depth < MAX_INSTANCE_DEPTH) {
      const ref = target ?? source.instanceOf ?? "";
      const copy = lastCopy(instance, source.id, ref);
      const shown = lookup(ref) ? undefined : copy;
      // If this layer is inside a nested instance, the main component's edits of it are in that instance's overrides.
      const own = shown ?? layerOutsideInstances(tree, source.id, { get: lookup }) ?? source;
      // The props may refer to a deleted component, whose layers now exist only in the current copy.
      const withCopies = copy?.children && !target ? { ...own, children: copy.children } : own;
      layer = resolveNested(withCopies, target, override?.props, lookup, depth + 1);
    }
    if (override?.detach) layer = detachInstance(layer);
    const swappedAround = swap !== undefined && source.instanceOf !== undefined ? [...swapped, source.name] : swapped;
    const edited = applyOverride(applyOverride(layer, fromProps), override);
    return mapChildren(edited, (child) => resolveLayer(child, swappedAround, layer === source ? tree : layer));
  }

  const children = variant.children?.map((child) => resolveLayer(child, [], variant)) ?? [];
  const root = withFields(instance, { tag: variant.tag, style: rootStyle(variant, instance), children });
  return applyOverride(root, { style: getOverride(instance, variant.id)?.style });
}

/** Returns the instance's copy of the component `ref` at `key`. The copy is kept when that component is deleted. */
function lastCopy(instance: DesignNode, key: string, ref: string): DesignNode | undefined {
  const shown = findNode(instance, copyId(instance.id, key));
  if (shown?.instanceOf !== ref) return undefined;
  return copyLayer(shown, (id) => keyOfCopy(instance.id, id, () => []) ?? id);
}

/** Applies the instance's overrides to the layers inside a detached nested instance. */
function applyOverridesInside(instance: DesignNode, layer: DesignNode): DesignNode {
  return mapChildren(layer, (child) =>
    applyOverridesInside(instance, applyOverride(child, getOverride(instance, child.id))),
  );
}

function rootStyle(variant: DesignNode, instance: DesignNode): DesignStyle {
  const own = ownStyle(instance.style);
  // Without a `position`, the instance's absolute layers would be positioned relative to a frame around the instance.
  const position = !own.position && holdsAbsoluteLayers(variant) ? { position: "relative" } : undefined;
  return { ...inheritedStyle(variant.style), ...own, ...position };
}

function resolveNested(
  layer: DesignNode,
  target: string | undefined,
  props: DesignNode["props"],
  lookup: MainLookup,
  depth: number,
): DesignNode {
  if (!layer.instanceOf) return layer;
  const ref = target ?? layer.instanceOf;
  const main = lookup(ref);
  if (!main) return layer;
  return resolveInstance(main, retargetInstance(layer, main, ref, props, { get: lookup }), lookup, depth);
}
