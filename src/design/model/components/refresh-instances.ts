/* Rebuilds instances after changes of their main components. */
import type { DesignNode, DesignProps } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { type BoardTrees, mapTrees } from "../document/snapshot";
import { keepEqualLayers } from "../equal-layers";
import { descendantsOf, findNode, mapChildren, nodesOnPath, withFields } from "../layer-tree";
import { componentIndex, componentRef, dependencyRefs, mainsByRef, parseComponentRef } from "./component-graph";
import { copyId, copyLayer, keyOfCopy, withStorableIds } from "./copy-ids";
import { overridesFromProps, withPropsAsOverrides } from "./edit-instance";
import { inheritedStyle } from "./instance-styles";
import { detachInstance, getOverride, patchOverride, rekeyNested, setOverride } from "./overrides";
import { type MainLookup, resolveInstance } from "./resolve-instance";
import { chosenVariant, ownValue, propertyNames, variantProperties, variantsOf } from "./variants";

/**
 * Rebuilds the instances that are out of date. Instances that have not changed since `previous`, and whose main
 * components have not either, are skipped. The instances in `previous` must therefore be up to date. With `isReload`,
 * all instances are rebuilt, because other programs do not keep them up to date.
 */
export function refreshInstances(artboards: BoardTrees, previous?: BoardTrees, isReload = false): BoardTrees {
  if (previous && !isReload && !touchesComponents(previous, artboards)) return artboards;
  const { refreshLayer } = createRefresher(artboards, previous, isReload);
  const refreshed = mapTrees(artboards, (tree, boardId) => refreshLayer(tree, boardId));
  const storable = mapTrees(refreshed, (tree, id) =>
    hasSameIds(tree, artboards.get(id)) ? tree : withStorableIds(tree),
  );
  // An instance whose id has changed must be rebuilt, because its layers' ids contain it.
  return storable === refreshed ? refreshed : mapTrees(storable, createRefresher(storable, refreshed).refreshLayer);
}

function hasSameIds(node: DesignNode, other: DesignNode | null | undefined): boolean {
  if (node === other) return true;
  return (
    node.id === other?.id && (node.children ?? []).every((child, index) => hasSameIds(child, other.children?.[index]))
  );
}

function touchesComponents(previous: BoardTrees, next: BoardTrees): boolean {
  return hasChangedBoardWithComponents(previous, next) || hasChangedBoardWithComponents(next, previous);
}

function hasChangedBoardWithComponents(from: BoardTrees, to: BoardTrees): boolean {
  for (const [id, tree] of to) {
    const index = tree && tree !== from.get(id) && componentIndex(tree);
    if (index && (index.mains.length > 0 || index.refs.size > 0)) return true;
  }
  return false;
}

interface Refresher {
  readonly lookup: MainLookup;
  refreshLayer(node: DesignNode, boardId: string): DesignNode;
}

/** Returns a refresher, which resolves each main component at most once. */
export function createRefresher(artboards: BoardTrees, previous?: BoardTrees, isReload = false): Refresher {
  const mains = mainsByRef(artboards);
  const previousMains = previous && mainsByRef(previous);
  const dependenciesOf = memoizeByRef((ref) => dependencyRefs([ref], mains));
  const isStale = memoizeByRef((ref) =>
    [...dependenciesOf(ref)].some((used) => !hasSameInstances(previousMains?.get(used), mains.get(used))),
  );
  const hasOtherTargets = memoizeByRef((ref) => {
    if (isReload) return isStale(ref);
    const [before, after] = [previousMains?.get(ref), mains.get(ref)].map((main) => main && targetsIn(main));
    return !isDeepEqual(before, after);
  });
  const lookup: MainLookup = memoizeByRef((ref) => {
    const main = mains.get(ref);
    return main && refreshContent(main, parseComponentRef(ref).boardId, ref);
  });

  function refreshLayer(node: DesignNode, boardId: string, enclosingRef?: string): DesignNode {
    const resolvedMain = node.component && lookup(componentRef(boardId, node.id));
    return resolvedMain || refreshContent(node, boardId, enclosingRef);
  }

  function refreshContent(node: DesignNode, boardId: string, enclosingRef?: string): DesignNode {
    if (isUpToDate(node, boardId)) return node;
    // An instance inside the main component that it refers to keeps its layers; rebuilding it would nest it without
    // end.
    const isInCycle = node.instanceOf && enclosingRef && usesRef(node, enclosingRef);
    if (isInCycle) return node;
    const main = node.instanceOf && lookup(node.instanceOf);
    if (main) return keepEqualLayers(node, resolveInstance(main, withVariantKeys(node, main, boardId), lookup));
    // Without the main component, the user's edits could not be applied again after a refresh of the nested instances.
    const refreshChild = node.instanceOf && (node.props || node.overrides) ? refreshRetargeted : refreshLayer;
    return mapChildren(node, (child) => refreshChild(child, boardId, enclosingRef));
  }

  /**
   * Transfers the overrides if the instance, or one inside it, now shows another variant or component. The cause is a
   * change of a main component, or a property that has swapped a nested instance. Without this, the texts that
   * instances have set in a variant would be lost when the variant is deleted.
   */
  function withVariantKeys(instance: DesignNode, main: DesignNode, boardId: string): DesignNode {
    const tree = previous?.get(boardId);
    const before = tree && findNode(tree, instance.id);
    let next = withVariantKey(before ? withShownVariant(instance, before, main) : instance, main);
    if (!before || !(next.overrides || next.props)) return next;
    const isMainChanged = [...componentIndex(instance).refs].some(hasOtherTargets);
    const isRetargeted = !isShallowEqual(before.props, instance.props);
    if (!isMainChanged && !isRetargeted) return next;
    // If the overrides have changed too, they are already up to date: the main component and this instance were changed
    // by the same edit, or by another window that saved both.
    const hasSameOverrides = isDeepEqual(before.overrides, instance.overrides);
    if (!hasSameOverrides && (isReload || !isMainChanged)) return next;
    const resolved = resolveInstance(main, next, lookup);
    for (const old of [...(isMainChanged ? [before] : []), ...descendantsOf(before)]) {
      const current = findNode(resolved, old.id);
      const [oldMain, newMain] = [previousMains?.get(old.instanceOf ?? ""), lookup(current?.instanceOf ?? "")];
      const key = old.id.slice(instance.id.length + 1);
      const isSameMain = old.instanceOf === current?.instanceOf;
      const isDetached = old.instanceOf !== undefined && current !== undefined && !current.instanceOf;
      if (isDetached && (getOverride(next, key)?.swap || picksVariant(oldMain, next, key) || isPicked(before, old))) {
        // The nested instance was detached in the main component. This instance shows another component or variant
        // there, which must stay.
        const detached = copyLayer(detachInstance(old), (id) => keyOfCopy(instance.id, id, () => []) ?? id);
        next = setOverride(next, key, { detached });
        continue;
      }
      if (oldMain && current && !isSameMain && (newMain || !current.instanceOf)) {
        // This nested instance has just been swapped or detached, so its properties no longer apply.
        const kept = newMain ? propertyNames(newMain) : [];
        next = withPropsAsOverrides(next, { ...old, props: getOverride(next, key)?.props }, oldMain, kept, key);
      }
      if (!oldMain || !newMain) continue;
      const [from, to] = [chosenVariant(oldMain, old.props), chosenVariant(newMain, current?.props)];
      const prefix = old === before ? "" : `${key}-`;
      if (isSameMain && from.id === to.id && !isReload) continue;
      const moved = isSameMain && !isReload && key && movedVariant(oldMain, newMain, old.props, current?.props);
      if (moved) {
        next = patchOverride(next, key, { props: { ...getOverride(next, key)?.props, ...moved } });
        continue;
      }
      next = withFields(next, { overrides: rekeyNested(next.overrides, prefix, from, to, isSameMain) });
    }
    return next;
  }

  /** Whether a property of `instance`, or of an instance inside it, has picked the component of the nested instance. */
  function isPicked(instance: DesignNode, nested: DesignNode): boolean {
    const around = nodesOnPath(instance, nested.id).findLast((layer) => layer !== nested && layer.instanceOf);
    const main = previousMains?.get(around?.instanceOf ?? "");
    if (!around || !main) return false;
    const key = around.id.slice(instance.id.length + 1);
    const props = around === instance ? instance.props : getOverride(instance, key)?.props;
    const picked = overridesFromProps({ ...around, props }, main).filter(([, { swap }]) => swap);
    return picked.some(([innerKey]) => copyId(around.id, innerKey) === nested.id);
  }

  function withShownVariant(instance: DesignNode, before: DesignNode, main: DesignNode): DesignNode {
    const oldMain = before.instanceOf === instance.instanceOf && previousMains?.get(instance.instanceOf ?? "");
    const moved = oldMain && !isReload && movedVariant(oldMain, main, before.props, instance.props);
    return moved ? withFields(instance, { props: { ...instance.props, ...moved } }) : instance;
  }

  /** Rebuilds only the nested instances that this change has given another component or other props. */
  function refreshRetargeted(node: DesignNode, boardId: string, enclosingRef?: string): DesignNode {
    const tree = previous?.get(boardId);
    const before = tree && findNode(tree, node.id);
    const isSame = before?.instanceOf === node.instanceOf && isShallowEqual(before?.props, node.props);
    if (before?.instanceOf && node.instanceOf && !isSame) return refreshLayer(node, boardId, enclosingRef);
    return mapChildren(node, (child) => refreshRetargeted(child, boardId, enclosingRef));
  }

  /** Whether an instance uses a component. The instance's layers are ignored, because they may be out of date. */
  function usesRef(instance: DesignNode, ref: string): boolean {
    return [...componentIndex({ ...instance, children: [] }).refs].some((used) => dependenciesOf(used).has(ref));
  }

  function isUpToDate(node: DesignNode, boardId: string): boolean {
    const { refs } = componentIndex(node);
    if (refs.size === 0) return true;
    const before = previous?.get(boardId);
    if (!before || isReload || [...refs].some(isStale)) return false;
    return before === artboards.get(boardId) || findNode(before, node.id) === node;
  }

  return { lookup, refreshLayer: (node, boardId) => refreshLayer(node, boardId) };
}

/**
 * An instance without props shows the first variant. If the user has moved another variant to the front, returns the
 * values with which the instance keeps the variant that it has shown so far.
 */
function movedVariant(
  oldMain: DesignNode,
  main: DesignNode,
  oldProps: DesignProps | undefined,
  props: DesignProps | undefined,
): DesignNode["variant"] {
  const { id } = chosenVariant(oldMain, oldProps);
  const shown = isShallowEqual(oldProps, props) && variantsOf(main).find((variant) => variant.id === id);
  if (!shown || chosenVariant(main, props) === shown) return undefined;
  return chosenVariant(main, { ...props, ...shown.variant }) === shown ? shown.variant : undefined;
}

/** Whether the instance has picked a variant of its nested instance at `key`, whose main component is `main`. */
function picksVariant(main: DesignNode | undefined, instance: DesignNode, key: string): boolean {
  const props = getOverride(instance, key)?.props;
  return main !== undefined && variantProperties(main).some(({ name }) => ownValue(props, name) !== undefined);
}

/** Returns the variants and nested instances of a main component, which decide what its instances show. */
function targetsIn(main: DesignNode) {
  return descendantsOf(main)
    .filter(({ variant, instanceOf }) => variant || instanceOf)
    .map(({ id, variant, instanceOf, props }) => [id, Object.entries(variant ?? {}), instanceOf, props]);
}

/**
 * Moves the override of an instance's own style from the main component's key to that of the variant. It has the old
 * key if it was made before the main component had variants.
 */
function withVariantKey(instance: DesignNode, main: DesignNode): DesignNode {
  const override = getOverride(instance, main.id);
  const id = override && chosenVariant(main, instance.props).id;
  if (!id || id === main.id) return instance;
  return setOverride(setOverride(instance, main.id, {}), id, { ...override, ...getOverride(instance, id) });
}

/**
 * Whether two versions of a main component have identical instances. This is also the case if the component was only
 * moved.
 */
function hasSameInstances(one: DesignNode | undefined, other: DesignNode | undefined): boolean {
  if (!one || !other || one === other) return one === other;
  return (
    isShallowEqual({ ...one, style: null }, { ...other, style: null }) &&
    isDeepEqual(Object.entries(inheritedStyle(one.style)), Object.entries(inheritedStyle(other.style))) &&
    one.style.width === other.style.width &&
    one.style.height === other.style.height
  );
}

function memoizeByRef<Value>(compute: (ref: string) => Value): (ref: string) => Value {
  const results = new Map<string, { readonly value: Value }>();
  return (ref) => {
    const result = results.get(ref) ?? { value: compute(ref) };
    results.set(ref, result);
    return result.value;
  };
}
