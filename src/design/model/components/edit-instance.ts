/* Edits the fields of an instance. `refreshInstances` then rebuilds the instance's layers in the same commit. */
import { normalizeProps } from "@shared/design/component-fields";
import type { DesignNode, DesignOverride, DesignProps } from "@shared/design/types";
import { collectIds, descendantsOf, findNode, mapChildren, updateNode, withFields } from "../layer-tree";
import { setStyleEntries } from "../style-patch";
import { type Mains, parseComponentRef } from "./component-graph";
import { copyId, copyLayer, findNestedInstanceKey, keyOfCopy } from "./copy-ids";
import { findSwappedLayer } from "./counterparts";
import { inheritedStyle } from "./instance-styles";
import {
  applyOverride,
  detachInstance,
  getOverride,
  OVERRIDE_FIELDS,
  patchOverride,
  propertyEffects,
  rekeyNested,
  rekeyOverrides,
  rekeyToVariant,
  replaceDetached,
} from "./overrides";
import { controlsLayer } from "./property-layers";
import { chosenVariant, ownValue, propertyNames, variantProperties, variantsOf, variantValue } from "./variants";

export type PropertyControl = { readonly name: string } & (
  | { readonly kind: "variant"; readonly value: string; readonly options: readonly string[] }
  | { readonly kind: "boolean"; readonly value: boolean }
  | { readonly kind: "instance"; readonly value: string; readonly preferred: readonly string[] }
  | { readonly kind: "text"; readonly value: string; readonly placeholder: string }
);

/** Returns the controls with the values that an instance shows. Without an instance, they have the main component's. */
export function instancePropertyControls(
  main: DesignNode,
  { props, overrides }: Pick<DesignNode, "props" | "overrides"> = {},
): PropertyControl[] {
  const chosen = chosenVariant(main, props);
  const variants = variantProperties(main).map(
    (property): PropertyControl => ({ kind: "variant", ...property, value: variantValue(chosen, property) }),
  );
  const others = (main.properties ?? []).map((property): PropertyControl => {
    const { name, type: kind, preferred = [] } = property;
    const layer = descendantsOf(chosen).find((known) => controlsLayer(main, property, known));
    // A layer that was edited before the main component got the property still shows that edit.
    const edited = ownValue(overrides, layer?.id ?? "") ?? {};
    const prop = ownValue(props, name);
    if (kind === "boolean") {
      const isHidden = edited.hidden ?? (typeof prop === "boolean" ? !prop : layer?.hidden);
      return { kind, name, value: !isHidden };
    }
    const text = edited[OVERRIDE_FIELDS[kind]] ?? (typeof prop === "string" ? prop : undefined);
    if (kind === "instance") return { kind, name, value: text ?? layer?.instanceOf ?? "", preferred };
    return { kind, name, value: text ?? "", placeholder: layer?.text ?? "" };
  });
  return [...variants, ...others];
}

/** Sets a prop of an instance. Null or a blank text removes it. */
export function setInstanceProp(main: DesignNode, instance: DesignNode, name: string, value: string | boolean | null) {
  const changed = withProps(main, instance, withReachableValue(main, { ...instance.props, [name]: value ?? "" }, name));
  return withoutOverridesOfProps(changed, main, changed.props, [name]);
}

/**
 * If no variant has the new value of a property together with the values of the others, selects the closest variant
 * that has the new value. Otherwise the user's choice could have no effect.
 */
function withReachableValue(main: DesignNode, props: DesignProps, name: string): DesignProps {
  const matching = variantsOf(main).filter(({ variant }) => ownValue(variant, name) === props[name]);
  if (matching.length === 0 || matching.includes(chosenVariant(main, props))) return props;
  return { ...props, ...chosenVariant({ ...main, children: matching }, props).variant };
}

/**
 * Removes the overrides that take precedence over the given props of an instance of `main`, so that these take effect.
 * `keyOf` returns the override key of a layer of `main`.
 */
export function withoutOverridesOfProps(
  instance: DesignNode,
  main: DesignNode,
  props: DesignProps | undefined,
  names: readonly string[],
  keyOf = (id: string) => id,
): DesignNode {
  const layers = descendantsOf(chosenVariant(main, props));
  const controlled = (main.properties ?? [])
    .filter(({ name }) => names.includes(name))
    .flatMap((property) =>
      layers
        .filter((layer) => controlsLayer(main, property, layer))
        .map(({ id }) => [keyOf(id), property.type] as const),
    );
  return controlled.reduce(
    (next, [key, type]) =>
      getOverride(next, key) ? patchOverride(next, key, { [OVERRIDE_FIELDS[type]]: undefined }) : next,
    instance,
  );
}

/** Sets the props of an instance. If they select another variant, the overrides and the size are transferred to it. */
export function withProps(main: DesignNode, instance: DesignNode, wanted: DesignProps): DesignNode {
  const props = normalizeProps(wanted);
  const [from, to] = [chosenVariant(main, instance.props), chosenVariant(main, props)];
  const style = sizeInVariant(instance, from, to, { keepsSize: true });
  return withFields(instance, { style, props, overrides: rekeyToVariant(instance.overrides, main, to) });
}

/** Replaces the component of an instance. `oldMain` is undefined if the old component no longer exists. */
export function swapInstance(oldMain: DesignNode | undefined, newMain: DesignNode, instance: DesignNode, ref: string) {
  const names = propertyNames(newMain);
  const known = Object.entries(instance.props ?? {}).filter(([name]) => names.includes(name));
  const props = normalizeProps(Object.fromEntries(known));
  const from = oldMain ? chosenVariant(oldMain, instance.props) : lastCopyOfMain(instance);
  const to = chosenVariant(newMain, props);
  const name = instance.name === oldMain?.name ? newMain.name : instance.name;
  const edited = oldMain
    ? withPropsAsOverrides(instance, instance, oldMain, names)
    : withTextPropsAsOverrides(instance, from, names);
  // Keep overrides without a counterpart only if the new main component is on the same board: layer ids are unique only
  // within a board, so an override could apply to an unrelated layer.
  const keepsOthers = parseComponentRef(ref).boardId === parseComponentRef(instance.instanceOf ?? "").boardId;
  return withFields(instance, {
    name,
    instanceOf: ref,
    props,
    style: oldMain ? sizeInVariant(instance, from, to, { keepsSize: false }) : instance.style,
    overrides: rekeyOverrides(edited.overrides, from, to, { keepsOthers }),
  });
}

/** Rebuilds a deleted main component from an instance, with the layer ids that the overrides refer to. */
function lastCopyOfMain(instance: DesignNode): DesignNode {
  const knownKeys = () => Object.keys(instance.overrides ?? {});
  const copy = copyLayer(instance, (id) => keyOfCopy(instance.id, id, knownKeys) ?? id);
  return { ...copy, id: parseComponentRef(instance.instanceOf ?? "").nodeId };
}

/**
 * Does the same as `withPropsAsOverrides` for a deleted main component. It is no longer known which layers its text
 * properties set, so these are taken to be the layers of `copy` whose text equals the value of a property.
 */
function withTextPropsAsOverrides(instance: DesignNode, copy: DesignNode, kept: readonly string[]): DesignNode {
  const values = Object.entries(instance.props ?? {}).flatMap(([name, value]) => (kept.includes(name) ? [] : value));
  return descendantsOf(copy)
    .filter(({ text }) => text !== undefined && values.includes(text))
    .reduce((next, { id, text }) => patchOverride(next, id, { text, ...getOverride(next, id) }), instance);
}

/** Makes a nested instance show `main`, whose ref is `ref`, with the props that an outer instance has set for it. */
export function retargetInstance(
  nested: DesignNode,
  main: DesignNode,
  ref: string,
  props: DesignProps | undefined,
  mains: Pick<Mains, "get">,
): DesignNode {
  const swapped =
    ref === nested.instanceOf ? nested : swapInstance(mains.get(nested.instanceOf ?? ""), main, nested, ref);
  const changed = withProps(main, swapped, { ...swapped.props, ...props });
  // The main component around this layer may have set the same texts with overrides, which would take precedence.
  const names = Object.keys(props ?? {}).filter((name) => ownValue(props, name) !== ownValue(nested.props, name));
  return withoutOverridesOfProps(changed, main, changed.props, names);
}

/**
 * Adds overrides for what `layer`, an instance of `main`, has set with properties other than `kept`. They are added to
 * `instance`, which is `layer` itself or contains it at `key`.
 */
export function withPropsAsOverrides(
  instance: DesignNode,
  layer: DesignNode,
  main: DesignNode | undefined,
  kept: readonly string[],
  key?: string,
): DesignNode {
  const dropped = Object.entries(layer.props ?? {}).filter(([name]) => !kept.includes(name));
  return overridesFromProps({ ...layer, props: Object.fromEntries(dropped) }, main).reduce((next, [id, override]) => {
    const layerKey = key ? copyId(key, id) : id;
    return patchOverride(next, layerKey, { ...override, ...getOverride(next, layerKey) });
  }, instance);
}

/**
 * Returns the style of an instance in another variant. If the instance has the size of the old variant, it takes that
 * of the new one. With `keepsSize`, it keeps its size if the new variant has none.
 */
function sizeInVariant(instance: DesignNode, from: DesignNode, to: DesignNode, { keepsSize }: { keepsSize: boolean }) {
  const followed = ["width", "height"].filter(
    (side) => from.style[side] && from.style[side] === instance.style[side] && (to.style[side] || !keepsSize),
  );
  return setStyleEntries(instance.style, Object.fromEntries(followed.map((side) => [side, to.style[side] ?? null])));
}

/** Returns the main component with the instance's overrides applied to its variant. */
export function pushInstanceToMain(main: DesignNode, instance: DesignNode, mains: Pick<Mains, "get">): DesignNode {
  // Apply overrides of outer layers first, because the layers inside a swapped instance get other ids.
  const entries = Object.entries(instance.overrides ?? {}).sort(([one], [other]) => one.length - other.length);
  const pushAllOverrides = (variant: DesignNode) =>
    entries.reduce((pushed, [key, override]) => pushOverride(pushed, key, override, mains), variant);
  return updateNode(main, chosenVariant(main, instance.props).id, pushAllOverrides);
}

function pushOverride(
  variant: DesignNode,
  key: string,
  override: DesignOverride,
  mains: Pick<Mains, "get">,
): DesignNode {
  if (key === variant.id) return applyOverride(variant, { style: override.style });
  // The layer may exist only after a swap, so search for the nested instance that contains it.
  const nested = findNestedInstanceKey(variant, key) ?? findSwappedLayer(variant, key);
  if (!nested) return updateNode(variant, key, (layer) => pushToLayer(layer, override, mains));
  return updateNode(variant, nested.instance.id, (layer) => mergeOverride(layer, nested.key, override, mains));
}

function mergeOverride(
  instance: DesignNode,
  key: string,
  override: DesignOverride,
  mains: Pick<Mains, "get">,
): DesignNode {
  const known = getOverride(instance, key);
  const merged = patchOverride(instance, key, { ...override, style: { ...known?.style, ...override.style } });
  const main = mains.get(instance.instanceOf ?? "");
  const source = main && findNode(chosenVariant(main, instance.props), key);
  if (!source?.instanceOf || !(override.swap || override.props)) return merged;

  // The override changes the component or variant of the layer at `key`. Transfer the overrides of the layers inside
  // it.
  const variantWith = ({ swap = source.instanceOf, props }: DesignOverride = {}) => {
    const shown = mains.get(swap ?? "");
    return shown && chosenVariant(shown, { ...source.props, ...props });
  };
  const [from, to] = [variantWith(known), variantWith({ ...known, ...override })];
  if (!from || !to || from === to) return merged;
  const isSameMain = !override.swap || override.swap === (known?.swap ?? source.instanceOf);
  return withFields(merged, { overrides: rekeyNested(merged.overrides, `${key}-`, from, to, isSameMain) });
}

function pushToLayer(layer: DesignNode, override: DesignOverride, mains: Pick<Mains, "get">): DesignNode {
  const { swap, props, detach } = override;
  const next = applyOverride(replaceDetached(layer, override), override);
  if (!next.instanceOf) return next;
  if (detach) return detachInstance(next);
  const ref = swap && mains.get(swap) ? swap : next.instanceOf;
  const main = mains.get(ref);
  if (!main) return props ? { ...next, props: { ...next.props, ...props } } : next;
  if (ref === next.instanceOf) return props ? retargetInstance(next, main, ref, props, mains) : next;
  const swapped = retargetInstance(next, main, ref, props, mains);
  const { id } = chosenVariant(main, swapped.props);
  const style = { ...getOverride(swapped, id)?.style, ...inheritedStyle(override.style ?? {}) };
  // Keep the layer's name, because the properties of the main component refer to layers by name.
  return { ...patchOverride(swapped, id, { style }), name: next.name };
}

/** Detaches an instance. Its nested instances remain instances and take over the overrides of their layers. */
export function detachKeepingLook(outer: DesignNode, mains: Pick<Mains, "get">): DesignNode {
  const overrides = [
    ...overridesFromProps(outer, mains.get(outer.instanceOf ?? "")),
    ...Object.entries(outer.overrides ?? {}),
  ];
  function passOverridesDown(layer: DesignNode): DesignNode {
    const main = layer.instanceOf && mains.get(layer.instanceOf);
    if (!main) return mapChildren(layer, passOverridesDown);
    const layerKey = keyOfCopy(outer.id, layer.id, () => []) ?? layer.id;
    return overrides.reduce((nested, [key, override]) => {
      if (key === layerKey)
        return mergeOverride(nested, chosenVariant(main, layer.props).id, { style: override.style }, mains);
      const innerKey = findNode(layer, copyId(outer.id, key)) && keyOfCopy(layerKey, key, () => collectIds(main));
      return innerKey ? mergeOverride(nested, innerKey, override, mains) : nested;
    }, layer);
  }
  return detachInstance(mapChildren(outer, passOverridesDown));
}

/**
 * Returns a layer as it would be if all instances around it were detached. Only a nested instance is changed by this.
 */
export function layerOutsideInstances(tree: DesignNode, id: string, mains: Pick<Mains, "get">): DesignNode | undefined {
  const outer = findNestedInstanceKey(tree, id)?.instance;
  if (!outer) return findNode(tree, id);
  const detached = updateNode(tree, outer.id, (instance) => detachKeepingLook(instance, mains));
  return layerOutsideInstances(detached, id, mains);
}

/** Returns what the instance's props have set in its layers, as overrides by the layers' keys. */
export function overridesFromProps(instance: DesignNode, main: DesignNode | undefined): [string, DesignOverride][] {
  if (!main || !instance.props) return [];
  return descendantsOf(instance).flatMap(({ id, instanceOf, ...layer }): [string, DesignOverride][] => {
    const key = keyOfCopy(instance.id, id, () => []);
    if (!key) return [];
    // A layer that was swapped may have the name of its new component, but properties refer to the former name.
    const { name } = findNode(main, key) ?? layer;
    const { swap, ...effects } = propertyEffects(main, instance, { id: key, name });
    // A layer of the same name inside the component that was swapped in is not swapped itself.
    const override = swap && swap === instanceOf ? { ...effects, swap } : effects;
    return Object.keys(override).length > 0 ? [[key, override]] : [];
  });
}
