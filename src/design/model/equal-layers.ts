import type { DesignNode } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { isShallowEqual } from "@/lib/records/structural-sharing";

/** Returns `node` with every subtree replaced by the object at the same position in `known`, if the two are equal. */
export function keepEqualLayers(known: DesignNode | null | undefined, node: DesignNode): DesignNode {
  if (!known || known === node) return node;
  const children = node.children?.map((child, index) => keepEqualLayers(known.children?.[index], child));
  if (isShallowEqual(known.children, children) && hasSameFields(known, node)) return known;
  return isShallowEqual(node.children, children) ? node : { ...node, children };
}

/** Compares two layers without their children. */
export function hasSameFields(one: DesignNode, other: DesignNode): boolean {
  return (
    isShallowEqual(one.style, other.style) &&
    isShallowEqual(Object.keys(one.style), Object.keys(other.style)) && // The order of declarations matters.
    isDeepEqual({ ...one, children: null }, { ...other, children: null })
  );
}
