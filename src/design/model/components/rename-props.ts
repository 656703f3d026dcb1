/*
 * Instances refer to the properties and variants of their main component by name. These functions rename or remove them
 * in both, because the instances would otherwise lose the texts and variants that the user has chosen.
 */
import type { DesignNode, DesignProps } from "@shared/design/types";
import { undefinedIfEmpty } from "@shared/design/values";
import { isDeepEqual } from "@shared/values/deep-equal";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { type BoardTrees, mapTrees } from "../document/snapshot";
import { keepEqualLayers } from "../equal-layers";
import { descendantsOf, findNode, findParent, mapChildren, updateNode, withFields } from "../layer-tree";
import type { LayerRef } from "../selection";
import { componentIndex, componentRef, mainsByRef } from "./component-graph";
import { copyId } from "./copy-ids";
import { removeProperty, renameProperty, renameVariantProperty, setVariantValue } from "./edit-main";
import { getOverride, OVERRIDE_FIELDS, patchOverride } from "./overrides";
import { canControl, controlsLayer, ownLayers } from "./property-layers";
import { chosenVariant, ownValue, propertyNames, variantProperties, variantsOf } from "./variants";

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

/**
 * Changes a value of the variant `layer`. If no other variant has the old value, the props of the instances change too.
 */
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

/**
 * Completes renames that another program has made in a main component. Properties get the new names of the layers that
 * they control, and instances get the new names of properties and variants. Agents often change only the main
 * component, and its instances would otherwise lose their texts and variants.
 */
export function completeRenames(previous: BoardTrees, next: BoardTrees): BoardTrees {
  const former = mainsByRef(previous);
  return [...mainsByRef(next)].reduce(
    (current, [ref, main]) => {
      const before = former.get(ref);
      if (!before || isDeepEqual(propNames(before), propNames(main))) return current;
      return mapInstanceProps(current, ref, (prop) => renamedProp(before, main, prop));
    },
    withRenamedLayers(previous, next),
  );
}

function propNames({ properties = [], children = [] }: DesignNode) {
  return [properties.map(({ name }) => name), children.map(({ variant }) => variant && Object.entries(variant))];
}

/** Returns a prop of an instance under the name and value that replace it in the main component. */
function renamedProp(before: DesignNode, main: DesignNode, prop: Prop): Prop {
  const [name, value] = prop;
  const known = variantProperties(main).find((property) => property.name === name);
  if (known ? known.options.includes(String(value)) : propertyNames(main).includes(name)) return prop;

  // If the component already had the name, it belongs to another property, which has only moved to this position.
  const isNew = (to: string) => to === name || !propertyNames(before).includes(to);
  const index = before.properties?.findIndex((property) => property.name === name) ?? -1;
  const [old, property] = [before, main].map(({ properties }) => properties?.[index]);
  if (old && property) {
    const controlled = [...ownLayers(main).values()].filter((layer) => layer.name === property.layer);
    const isSameLayer =
      old.layer === property.layer || controlled.some(({ id }) => ownLayers(before).get(id)?.name === old.layer);
    return old.type === property.type && isSameLayer && isNew(property.name) ? [property.name, value] : prop;
  }

  const variant = variantsOf(before).find((each) => ownValue(each.variant, name) === value);
  const renamed = variantsOf(main).find(({ id }) => id === variant?.id);
  const place = Object.keys(variant?.variant ?? {}).indexOf(name);
  const replacement = Object.entries(renamed?.variant ?? {})[place];
  return replacement && isNew(replacement[0]) ? replacement : prop;
}

function withRenamedLayers(previous: BoardTrees, next: BoardTrees): BoardTrees {
  function followIn(main: DesignNode, before: DesignNode): DesignNode {
    const [layers, former] = [ownLayers(main), ownLayers(before)];
    const properties = main.properties?.map((property, index) => {
      const old = before.properties?.find(({ name }) => name === property.name) ?? before.properties?.[index];
      if (!old || [...layers.values()].some(({ name }) => name === property.layer)) return property;
      const isControlled = ({ id }: DesignNode) => former.get(id)?.name === old.layer;
      const name = [...layers.values()].find(isControlled)?.name;
      const isUnique = [...layers.values()].every((layer) => (layer.name === name) === isControlled(layer));
      return name && isUnique ? { ...property, layer: name } : property;
    });
    return isShallowEqual(properties, main.properties) ? main : { ...main, properties };
  }
  return mapTrees(next, (tree, boardId) => {
    const before = previous.get(boardId);
    if (!before || before === tree) return tree;
    return componentIndex(tree).mains.reduce(
      (current, { id }) => updateNode(current, id, (main) => followIn(main, findNode(before, id) ?? main)),
      tree,
    );
  });
}

/** Removes a property of the main component `layer`. Its instances keep the values as overrides. */
export function removePropertyOfInstances(artboards: BoardTrees, layer: LayerRef, name: string): BoardTrees {
  const tree = artboards.get(layer.board);
  const main = tree && findNode(tree, layer.node);
  const property = main?.properties?.find((known) => known.name === name);
  if (!tree || !main || !property) return artboards;

  const ref = componentRef(layer.board, layer.node);
  const omit = (props: DesignProps | undefined) =>
    undefinedIfEmpty(Object.fromEntries(Object.entries(props ?? {}).filter(([prop]) => prop !== name)));

  /** Adds the value in `props` to the overrides of `outer`, which is the instance `used` or contains it. */
  function keepValue(outer: DesignNode, used: DesignNode, props: DesignProps | undefined, keyOf = (id: string) => id) {
    const value = ownValue(props, name);
    if (value === undefined || !main || !property) return outer;
    const override = { [OVERRIDE_FIELDS[property.type]]: property.type === "boolean" ? value === false : value };
    return descendantsOf(chosenVariant(main, used.props))
      .filter((known) => controlsLayer(main, property, known) && canControl(known, property.type))
      .map(({ id }) => keyOf(id))
      .reduce((next, key) => patchOverride(next, key, { ...override, ...getOverride(next, key) }), outer);
  }
  function keepValues(instance: DesignNode): DesignNode {
    const kept =
      instance.instanceOf === ref
        ? withFields(keepValue(instance, instance, instance.props), { props: omit(instance.props) })
        : instance;
    return Object.entries(instance.overrides ?? {}).reduce((next, [key, { props }]) => {
      const nested = props && findNode(instance, copyId(instance.id, key));
      if (nested?.instanceOf !== ref) return next;
      const cleared = patchOverride(next, key, { props: omit(props) });
      return keepValue(cleared, nested, props, (id) => copyId(key, id));
    }, kept);
  }
  const next = new Map(artboards).set(
    layer.board,
    updateNode(tree, layer.node, () => removeProperty(main, name)),
  );
  return mapInstances(next, ref, keepValues);
}

function mapInstanceProps(artboards: BoardTrees, ref: string, map: (prop: Prop) => Prop): BoardTrees {
  const mapProps = (props: DesignProps | undefined) => props && Object.fromEntries(Object.entries(props).map(map));
  return mapInstances(artboards, ref, (node) => {
    const overrides = Object.entries(node.overrides ?? {}).map(([key, override]) => {
      const isRenamed = override.props && findNode(node, copyId(node.id, key))?.instanceOf === ref;
      return [key, isRenamed ? { ...override, props: mapProps(override.props) } : override] as const;
    });
    return withFields(node, {
      props: node.instanceOf === ref ? mapProps(node.props) : node.props,
      overrides: node.overrides && Object.fromEntries(overrides),
    });
  });
}

/** Updates all instances that use a component, except for the copies inside other instances. */
function mapInstances(artboards: BoardTrees, ref: string, update: (instance: DesignNode) => DesignNode): BoardTrees {
  function visit(node: DesignNode): DesignNode {
    if (!node.instanceOf) return mapChildren(node, visit);
    return componentIndex(node).refs.has(ref) ? update(node) : node;
  }
  return mapTrees(artboards, (tree) => keepEqualLayers(tree, visit(tree)));
}
