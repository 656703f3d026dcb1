/*
 * Keys of the layers in a component, which identify the corresponding layers in all of its variants and instances. A
 * key has the names on the path from the root layer to the layer, with numbers for siblings with equal names. For
 * example, the second "Icon" in the only "Row" has the key `/"Row"1/"Icon"2`.
 */
import type { DesignNode } from "@shared/design/types";

export type LayerKey = string;

export interface KeyedLayer {
  readonly layer: DesignNode;
  readonly key: LayerKey;
}

/** A layer of a variant, with the corresponding layer of an instance. */
export interface LayerPair extends KeyedLayer {
  readonly copy: DesignNode;
}

const ROOT_KEY: LayerKey = "";

export function keyedRoot(layer: DesignNode): KeyedLayer {
  return { layer, key: ROOT_KEY };
}

export function isRoot({ key }: KeyedLayer): boolean {
  return key === ROOT_KEY;
}

/** Whether the layer is an instance inside the component. Its layers belong to another component. */
export function isNestedInstance(keyed: KeyedLayer): boolean {
  return !isRoot(keyed) && keyed.layer.instanceOf !== undefined;
}

export function keyedChildren({ layer: { children = [] }, key }: KeyedLayer): KeyedLayer[] {
  const counts = new Map<string, number>();
  return children.map((layer) => {
    const number = (counts.get(layer.name) ?? 0) + 1;
    counts.set(layer.name, number);
    return { layer, key: `${key}/${JSON.stringify(layer.name)}${number}` };
  });
}

export function pairedChildren(pair: LayerPair): LayerPair[] {
  return keyedChildren(pair).flatMap((child, index) => {
    const copy = pair.copy.children?.[index];
    return copy ? [{ ...child, copy }] : [];
  });
}
