/* Overrides are the changes that an instance makes to the layers of its main component. */
import type { DesignNode, DesignOverride, DesignStyle } from "@shared/design/types";
import { omitUndefined, undefinedIfEmpty } from "@shared/design/values";
import { descendantsOf, findNode, nodesOnPath, withFields } from "../layer-tree";
import { setLayerBinding } from "../tokens/bindings";
import { copyId, copyLayer, findInstanceByLayerId } from "./copy-ids";
import { filterStyle } from "./instance-styles";
import { controlsLayer, ownLayers } from "./property-layers";
import { chosenVariant, ownValue, variantsOf } from "./variants";

type Overrides = DesignNode["overrides"];

/** The value in an override's style that removes the property from the layer. */
export const UNSET = "unset";

/** The field of an override that has the same effect as a property of this type. */
export const OVERRIDE_FIELDS = { text: "text", boolean: "hidden", instance: "swap" } as const;

export function getOverride(instance: DesignNode, key: string): DesignOverride | undefined {
  return ownValue(instance.overrides, key);
}

/**
 * Returns the overrides of layers that the instance does not show, because only another variant or component has them.
 */
export function hiddenOverrides(instance: DesignNode, main: DesignNode): Overrides {
  const { id } = chosenVariant(main, instance.props);
  const isShown = (key: string) => key === id || findNode(instance, copyId(instance.id, key)) !== undefined;
  const hidden = Object.entries(instance.overrides ?? {}).filter(([key]) => !isShown(key));
  return undefinedIfEmpty(Object.fromEntries(hidden));
}

/** Returns the names of the override's fields, followed by those of its style properties. */
export function changedNames({ style, ...fields }: DesignOverride = {}): string[] {
  return Object.keys({ ...fields, ...style });
}

/** Sets fields of an override. Undefined removes a field, and an override without fields is removed too. */
export function patchOverride(instance: DesignNode, key: string, fields: DesignOverride): DesignNode {
  const merged = { ...getOverride(instance, key), ...fields };
  return setOverride(
    instance,
    key,
    omitUndefined({ ...merged, style: merged.style && undefinedIfEmpty(merged.style) }),
  );
}

export function setOverride(instance: DesignNode, key: string, override: DesignOverride): DesignNode {
  const entries = Object.entries({ ...instance.overrides, [key]: override }).filter(([, kept]) =>
    undefinedIfEmpty(kept),
  );
  return withFields(instance, { overrides: undefinedIfEmpty(Object.fromEntries(entries)) });
}

/** Resets one field or style property of an override; without a name, the whole override. */
export function resetOverride(instance: DesignNode, key: string, name?: string): DesignNode {
  const override = getOverride(instance, key);
  if (!override) return instance;
  if (name === undefined) return setOverride(instance, key, {});
  const style = filterStyle(override.style ?? {}, (property) => property !== name);
  return patchOverride(instance, key, { [name]: undefined, style });
}

export function withoutOverrides(instance: DesignNode): DesignNode {
  return withFields(instance, { overrides: undefined });
}

/** Converts an instance to plain layers. */
export function detachInstance(instance: DesignNode): DesignNode {
  return withFields(instance, { instanceOf: undefined, props: undefined, overrides: undefined });
}

/**
 * Returns the layers that replace the nested instance `layer` if it is detached; otherwise `layer`. Their ids begin with
 * its id, which may have changed since they were stored.
 */
export function replaceDetached(layer: DesignNode, { detached }: DesignOverride): DesignNode {
  if (!detached || detached.id === layer.id) return detached ?? layer;
  const prefix = `${detached.id}-`;
  const currentId = (id: string) => (id.startsWith(prefix) ? copyId(layer.id, id.slice(prefix.length)) : id);
  return { ...copyLayer(detached, currentId), id: layer.id };
}

export function applyOverride(layer: DesignNode, { text, hidden, src, style }: DesignOverride = {}): DesignNode {
  let next = layer;
  if (text !== undefined && layer.type === "text") {
    next = withFields(setLayerBinding(next, "text"), { text, spans: undefined });
  }
  if (hidden !== undefined) next = withFields(setLayerBinding(next, "visible"), { hidden: hidden || undefined });
  if (src !== undefined && layer.type === "image") next = { ...next, src };
  return style ? { ...next, style: overriddenStyle(layer.style, style) } : next;
}

/** Returns the changes that the instance's props make to a layer, whose id is its key. */
export function propertyEffects(main: DesignNode, { props }: DesignNode, layer: Pick<DesignNode, "id" | "name">) {
  const effects: { hidden?: boolean; text?: string; swap?: string } = {};
  for (const property of main.properties ?? []) {
    const { name, type } = property;
    const value = controlsLayer(main, property, layer) ? ownValue(props, name) : undefined;
    if (type === "boolean" && value !== undefined) effects.hidden = value === false;
    else if (typeof value === "string") effects[type === "text" ? "text" : "swap"] = value;
  }
  return effects;
}

/**
 * Merges two styles. Overridden properties come last, so that they take precedence over shorthands of the main
 * component.
 */
function overriddenStyle(style: DesignStyle, override: DesignStyle): DesignStyle {
  return {
    ...filterStyle(style, (property) => !Object.hasOwn(override, property)),
    ...filterStyle(override, (property) => override[property] !== UNSET),
  };
}

/**
 * Transfers each override to the corresponding layer of `to`. With `keepsOthers`, overrides without one keep their keys,
 * so that they apply again when the instance goes back to `from`; otherwise they are dropped.
 */
export function rekeyOverrides(
  overrides: Overrides,
  from: DesignNode,
  to: DesignNode,
  { keepsOthers }: { keepsOthers: boolean },
): Overrides {
  if (from === to) return overrides;
  const entries = Object.entries(overrides ?? {}).flatMap(([key, override]) => {
    const counterpart = counterpartKey(from, key, to) ?? (keepsOthers ? key : undefined);
    return counterpart ? [[counterpart, override] as const] : [];
  });
  return undefinedIfEmpty(Object.fromEntries(entries));
}

/** Transfers overrides to the variant `to` of their main component. Those without a counterpart keep their keys. */
export function rekeyToVariant(overrides: Overrides, main: DesignNode, to: DesignNode): Overrides {
  const entries = Object.entries(overrides ?? {});
  return undefinedIfEmpty(
    Object.fromEntries(entries.map(([key, override]) => [keyInVariant(main, key, to) ?? key, override])),
  );
}

/**
 * Returns the override key in the variant `to` for a layer of any variant: the same key if `to` has no such layer, and
 * undefined if no variant has it.
 */
export function keyInVariant(main: DesignNode, key: string, to: DesignNode): string | undefined {
  const variants = variantsOf(main);
  // A layer inside a swapped instance is not in the main component.
  const layer = findNode(main, key) ?? findInstanceByLayerId(variants, key);
  const from = layer && variants.find((variant) => findNode(variant, layer.id));
  if (!from || from === to) return from && key;
  return counterpartKey(from, key, to) ?? key;
}

/** Returns the override key in `to` for a layer of `from`. */
export function counterpartKey(from: DesignNode, key: string, to: DesignNode): string | undefined {
  return findCounterpart(from, key, to)?.id ?? swappedCounterpart(from, key, to);
}

/**
 * Returns the override key in `to` for a layer inside a swapped nested instance. Only that instance has a counterpart in
 * `to`, not the layer itself.
 */
export function swappedCounterpart(from: DesignNode, key: string, to: DesignNode): string | undefined {
  const swapped = findSwappedLayer(from, key);
  const instance = swapped && findCounterpart(from, swapped.instance.id, to);
  return instance && copyId(instance.id, swapped.key);
}

/** Returns the nested instance of a variant that contains a layer only after a swap, and the layer's key in it. */
export function findSwappedLayer(variant: DesignNode, key: string) {
  if (descendantsOf(variant).some(({ id }) => id === key)) return undefined;
  const instance = findInstanceByLayerId(variant.children ?? [], key);
  return instance && { instance, key: key.slice(instance.id.length + 1) };
}

/**
 * Returns the layer of `to` that corresponds to the layer `id` of `from`, which has the same name. `pairNamesakes` says
 * which one it is if there are several.
 */
export function findCounterpart(from: DesignNode, id: string, to: DesignNode): DesignNode | undefined {
  const path = nodesOnPath(from, id);
  const layer = path.at(-1);
  if (!layer || layer === from) return layer && to;
  const nested = path.slice(1, -1).find(({ instanceOf }) => instanceOf);
  const nestedCounterpart = nested && findCounterpart(from, nested.id, to);
  const counterpart = nestedCounterpart && findCounterpart(nested, id, nestedCounterpart);
  if (counterpart) return counterpart;

  function findAmong(layersIn: (tree: DesignNode) => Iterable<DesignNode>): DesignNode | undefined {
    const namesakesIn = (tree: DesignNode) =>
      [...layersIn(tree)]
        .filter(({ name }) => name === layer?.name)
        .map((namesake) => ({ layer: namesake, frame: frameOf(tree, namesake) }));
    return layer && pairNamesakes(namesakesIn(from), namesakesIn(to)).get(layer);
  }
  return findAmong((tree) => ownLayers(tree).values()) ?? findAmong(descendantsOf);
}

interface Namesake {
  readonly layer: DesignNode;
  readonly frame: string;
}

/**
 * Pairs the layers of one name in two variants. All drawn texts have the same name at first, so those with the same
 * words belong together, wherever they are. The others are paired with those in the same frame, and the rest with those
 * of the same type if there are equally many.
 */
function pairNamesakes(layers: readonly Namesake[], others: readonly Namesake[]): Map<DesignNode, DesignNode> {
  const pairs = new Map<DesignNode, DesignNode>();
  function pairBy(keyOf: (namesake: Namesake) => string | undefined, mustBeAsMany = true): void {
    const paired = new Set([...pairs].flat());
    const [left, right] = [layers, others].map((list) => list.filter(({ layer }) => !paired.has(layer)));
    for (const key of new Set(left?.map(keyOf))) {
      const [mine = [], theirs = []] = [left, right].map((list) => list?.filter((known) => keyOf(known) === key));
      if (key === undefined || (mustBeAsMany && mine.length !== theirs.length)) continue;
      for (const [index, { layer }] of theirs.entries()) if (mine[index]) pairs.set(mine[index].layer, layer);
    }
  }
  const contentOf = ({ layer: { text, src, instanceOf } }: Namesake) => text ?? src ?? instanceOf;
  pairBy((namesake) => contentOf(namesake) && `${namesake.frame} ${contentOf(namesake)}`);
  pairBy(contentOf);
  pairBy(({ frame }) => frame, false);
  pairBy(({ layer }) => layer.type);
  return pairs;
}

/** Returns the names of the frames around a layer, each with its place among the siblings of that name. */
function frameOf(tree: DesignNode, layer: DesignNode): string {
  const path = nodesOnPath(tree, layer.id).slice(0, -1);
  const places = path.slice(1).map((frame, level) => {
    const namesakes = path[level]?.children?.filter(({ name }) => name === frame.name);
    return [frame.name, namesakes?.indexOf(frame)];
  });
  return JSON.stringify(places);
}
