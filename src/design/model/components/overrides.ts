/* Overrides are the changes that an instance makes to the layers of its main component. */
import type { DesignNode, DesignOverride, DesignStyle } from "@shared/design/types";
import { omitUndefined, undefinedIfEmpty } from "@shared/design/values";
import { findNode, withFields } from "../layer-tree";
import { isResetBy } from "../shorthands";
import { setLayerBinding } from "../tokens/bindings";
import { copyId, copyLayer } from "./copy-ids";
import { counterpartKey, keyInVariant } from "./counterparts";
import { filterStyle } from "./instance-styles";
import { controlsLayer } from "./property-layers";
import { chosenVariant, ownValue } from "./variants";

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
 * Returns the layers that are stored in the override if it detaches the nested instance `layer`; otherwise `layer`
 * itself. The ids of the stored layers begin with the instance's id at that time, and are updated if it has changed.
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

/** Returns the names of the properties with which the instance has changed a layer, whose id is its key. */
export function propertiesInUse(
  main: DesignNode,
  { props }: DesignNode,
  layer: Pick<DesignNode, "id" | "name">,
): string[] {
  const inUse = main.properties?.filter(
    (property) => ownValue(props, property.name) !== undefined && controlsLayer(main, property, layer),
  );
  return inUse?.map(({ name }) => name) ?? [];
}

/**
 * Merges two styles. Overridden properties come last, so that they take precedence over shorthands of the main
 * component. A shorthand keeps its place if it would otherwise reset a longhand, such as the `border-left` of a
 * callout.
 */
function overriddenStyle(style: DesignStyle, override: DesignStyle): DesignStyle {
  const keepsPlace = (shorthand: string) => Object.keys(style).some((property) => isResetBy(shorthand, property));
  const merged = {
    ...filterStyle(style, (property) => !Object.hasOwn(override, property) || keepsPlace(property)),
    ...override,
  };
  return filterStyle(merged, (property) => override[property] !== UNSET);
}

/**
 * Transfers each override to the corresponding layer of `to`. With `keepsOthers`, overrides without a corresponding
 * layer keep their keys, so that they apply again when the instance goes back to `from`; otherwise they are dropped.
 */
export function rekeyOverrides(
  overrides: Overrides,
  from: DesignNode,
  to: DesignNode,
  { keepsOthers }: { keepsOthers: boolean },
): Overrides {
  if (from === to) return overrides;
  return mapOverrideKeys(overrides, (key) => counterpartKey(from, key, to) ?? (keepsOthers ? key : undefined));
}

/**
 * Transfers the overrides whose keys have the prefix of a nested instance to another variant of it, or to layers that
 * have replaced the former ones. Overrides without a counterpart keep their keys, so that they apply again if the old
 * variant returns.
 */
export function rekeyNested(
  overrides: Overrides,
  prefix: string,
  from: DesignNode,
  to: DesignNode,
  isSameMain: boolean,
): Overrides {
  function newKey(key: string): string {
    const inner = key.slice(prefix.length);
    if (!key.startsWith(prefix) || (isSameMain && findNode(to, inner))) return key;
    const moved = counterpartKey(from, inner, to);
    const isTaken = isSameMain && moved !== undefined && findNode(from, moved);
    return moved === undefined || isTaken ? key : prefix + moved;
  }
  return mapOverrideKeys(overrides, newKey);
}

/** Transfers overrides to the variant `to` of their main component. Those without a counterpart keep their keys. */
export function rekeyToVariant(overrides: Overrides, main: DesignNode, to: DesignNode): Overrides {
  return mapOverrideKeys(overrides, (key) => keyInVariant(main, key, to) ?? key);
}

/**
 * Changes the keys of the overrides. An override is removed if `newKey` returns undefined, and keeps its key if another
 * one already has the new key.
 */
export function mapOverrideKeys(overrides: Overrides, newKey: (key: string) => string | undefined): Overrides {
  const mapped = new Map<string, DesignOverride>();
  for (const [key, override] of Object.entries(overrides ?? {})) {
    const moved = newKey(key);
    if (moved !== undefined) mapped.set(mapped.has(moved) ? key : moved, override);
  }
  return undefinedIfEmpty(Object.fromEntries(mapped));
}
