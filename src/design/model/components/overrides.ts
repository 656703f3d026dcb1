/* An override is what an instance changes about one layer of its main. */
import type { DesignNode, DesignOverride, DesignStyle } from "@shared/design/types";
import { omitUndefined, undefinedIfEmpty } from "@shared/design/values";
import { nodesOnPath, withFields } from "../layer-tree";
import { setLayerBinding } from "../tokens/bindings";
import { filterStyle } from "./instance-styles";
import { ownValue } from "./variants";

type Overrides = DesignNode["overrides"];

/** In an override's style, this value removes the property from the layer. */
export const UNSET = "unset";

export function getOverride(instance: DesignNode, key: string): DesignOverride | undefined {
  return ownValue(instance.overrides, key);
}

export function overrideCount(instance: DesignNode): number {
  return Object.keys(instance.overrides ?? {}).length;
}

/** The override's fields, then its style properties. */
export function changedNames({ style, ...fields }: DesignOverride = {}): string[] {
  return Object.keys({ ...fields, ...style });
}

/** An undefined field is removed, and so is an override that is left empty. */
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

/** Resets one field or style property, or without a name the whole override. */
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

/** The copy stays as plain layers. */
export function detachInstance(instance: DesignNode): DesignNode {
  return withFields(instance, { instanceOf: undefined, props: undefined, overrides: undefined });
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

/** Overridden properties come last, so that they win over the main's shorthands. */
function overriddenStyle(style: DesignStyle, override: DesignStyle): DesignStyle {
  return {
    ...filterStyle(style, (property) => !Object.hasOwn(override, property)),
    ...filterStyle(override, (property) => override[property] !== UNSET),
  };
}

/** Moves each override to the layer of `to` that has the same path of names. Those without one are dropped. */
export function rekeyOverrides(overrides: Overrides, from: DesignNode, to: DesignNode): Overrides {
  if (from === to) return overrides;
  const entries = Object.entries(overrides ?? {}).flatMap(([key, override]) => {
    const layer = findCounterpart(from, key, to);
    return layer ? [[layer.id, override] as const] : [];
  });
  return undefinedIfEmpty(Object.fromEntries(entries));
}

/** The layer of `to` with the same path of names as the layer `id` of `from`. Namesakes pair up in their order. */
export function findCounterpart(from: DesignNode, id: string, to: DesignNode): DesignNode | undefined {
  const path = nodesOnPath(from, id);
  let counterpart = path.length > 0 ? to : undefined;
  for (const [level, layer] of path.slice(1).entries()) {
    const namesakesIn = (parent?: DesignNode) => parent?.children?.filter(({ name }) => name === layer.name) ?? [];
    counterpart = namesakesIn(counterpart)[namesakesIn(path[level]).indexOf(layer)];
  }
  return counterpart;
}
