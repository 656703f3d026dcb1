import type { DesignNode } from "@shared/design/types";
import { propIdentifier } from "../../model/components/react-source";
import type { Parameter } from "../code-layer";
import {
  type ComponentDraft,
  hasTargetsInside,
  orderedTargets,
  type Target,
  targetsOf,
  variantPropertyId,
} from "./component-drafts";
import { type KeyedLayer, keyedChildren, keyedRoot } from "./layer-keys";

/** The parameters by the id of their target or variant property, in the order of the parameter list. */
export type Parameters = ReadonlyMap<string, Parameter>;

/** Names the parameters of a component, and gives each the value of the first variant that has it as its default. */
export function componentParameters(draft: ComponentDraft, reserved: readonly string[]): Parameters {
  const fallbacks = new Map<string, Parameter["fallback"]>();
  function collectFallbacks(keyed: KeyedLayer): void {
    for (const target of targetsOf(draft, keyed)) {
      if (!fallbacks.has(target.id)) fallbacks.set(target.id, defaultValueOf(target, keyed.layer));
    }
    if (hasTargetsInside(draft, keyed)) keyedChildren(keyed).forEach(collectFallbacks);
  }
  for (const { root } of draft.variants) collectFallbacks(keyedRoot(root));

  const taken = new Set(reserved);
  const variantProperties = Array.from(draft.variants[0]?.values ?? [], ([name, fallback]): [string, Parameter] => [
    variantPropertyId(name),
    { identifier: propIdentifier(name, taken), kind: "text", fallback },
  ]);
  const others = orderedTargets(draft)
    .filter(({ id }) => fallbacks.has(id))
    .map(({ id, kind, label }): [string, Parameter] => [
      id,
      { identifier: propIdentifier(label, taken), kind, fallback: fallbacks.get(id) },
    ]);
  return new Map([...variantProperties, ...others]);
}

function defaultValueOf({ kind, property = "" }: Target, layer: DesignNode): Parameter["fallback"] {
  switch (kind) {
    case "show":
      return !layer.hidden;
    case "text":
      return layer.text ?? "";
    case "src":
      return layer.src ?? "";
    case "color":
    case "size":
      return layer.style[property] ?? "";
    case "style":
    case "slot":
      return undefined;
  }
}
