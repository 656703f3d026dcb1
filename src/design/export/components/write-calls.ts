/* Replaces instances by calls of their components. */
import type { DesignNode } from "@shared/design/types";
import { filterStyle, INSTANCE_OWN_STYLES } from "../../model/components/instance-styles";
import { withFields } from "../../model/layer-tree";
import { type ArgumentValue, type CodeLayer, type ComponentCall, containsLinks, type LayerCode } from "../code-layer";
import type { InstanceAnalyses } from "./analyse-instances";
import {
  type ComponentDraft,
  hasTargetsInside,
  propertyId,
  type Target,
  targetsOf,
  variantPropertyId,
} from "./component-drafts";
import type { Parameters } from "./component-parameters";
import { keyedRoot, type LayerPair, pairedChildren } from "./layer-keys";
import { addedDeclarations, hasSameLook } from "./looks";

export interface CallContext {
  /** The instances that become calls. All others are written as the layers that they contain. */
  readonly analyses: InstanceAnalyses;
  readonly parametersOf: (draft: ComponentDraft) => Parameters;
  /** Whether the format has no CSS. */
  readonly isNative: boolean;
}

/** Returns a layer in which all instances are calls, including the layer itself. */
export function withCalls(layer: DesignNode, context: CallContext): CodeLayer {
  const call = createCall(layer, context);
  return call ? asCall(layer, { call }) : withCallsInside(layer, context);
}

export function withCallsInside(layer: DesignNode, context: CallContext): CodeLayer {
  return layer.children ? { ...layer, children: layer.children.map((child) => withCalls(child, context)) } : layer;
}

/** Returns an instance without its layers, which the called component contains. */
export function asCall(instance: DesignNode, code: LayerCode): CodeLayer {
  return { ...withFields(instance, { children: undefined }), code };
}

/** Returns the call for an instance; undefined if the layer is not an instance or cannot be written as a call. */
export function createCall(instance: DesignNode, context: CallContext): ComponentCall | undefined {
  const analysis = context.analyses.get(instance);
  if (!analysis) return undefined;
  const { draft, variant } = analysis;
  // Treat the instance as visible, because hidden layers get no arguments. A parameter of the enclosing component may
  // show an instance that is hidden by default.
  const copy = withFields(instance, { hidden: undefined });
  const values = new Map<string, ArgumentValue>([
    ...Array.from(variant.values, ([name, value]) => [variantPropertyId(name), { kind: "text", value }] as const),
    ...argumentsOf(draft, { ...keyedRoot(variant.root), copy }, context),
  ]);
  // A prop that the user has set is passed even if it has the default value.
  const chosen = new Set(
    Object.keys(instance.props ?? {}).flatMap((name) => [variantPropertyId(name), propertyId(name)]),
  );
  const passed = Array.from(context.parametersOf(draft)).flatMap(([id, { identifier, fallback }]) => {
    const argument = values.get(id);
    return argument && (argument.value !== fallback || chosen.has(id)) ? [{ identifier, ...argument }] : [];
  });
  const style = addedDeclarations(variant.root.style, instance.style);
  return {
    name: draft.name,
    arguments: passed,
    // Without CSS, all other differences in style are arguments.
    style: context.isNative ? filterStyle(style, (property) => INSTANCE_OWN_STYLES.has(property)) : style,
    containsLinks: containsLinks(instance),
  };
}

/** Yields the values that the parameters have in an instance, by parameter id. */
function* argumentsOf(
  draft: ComponentDraft,
  pair: LayerPair,
  context: CallContext,
): Generator<readonly [string, ArgumentValue]> {
  for (const target of targetsOf(draft, pair)) {
    const argument = argumentFor(target, pair, context);
    if (argument) yield [target.id, argument];
  }
  if (pair.copy.hidden || !hasTargetsInside(draft, pair)) return;
  for (const child of pairedChildren(pair)) yield* argumentsOf(draft, child, context);
}

function argumentFor(
  { kind, property = "" }: Target,
  { layer, copy }: LayerPair,
  context: CallContext,
): ArgumentValue | undefined {
  if (kind === "show") return { kind, value: !copy.hidden };
  if (copy.hidden) return undefined;
  switch (kind) {
    case "text":
      return { kind, value: copy.text ?? "" };
    case "src":
      return { kind, value: copy.src ?? "" };
    case "style": {
      const value = addedDeclarations(layer.style, copy.style);
      return Object.keys(value).length > 0 ? { kind, value } : undefined;
    }
    case "slot":
      return hasSameLook(layer, copy) ? undefined : { kind, value: withCalls(copy, context) };
    case "color":
    case "size":
      return { kind, value: copy.style[property] ?? "" };
  }
}
