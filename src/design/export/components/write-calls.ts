/*
 * Writes instances as calls of components, and collects the definitions of these components. For example, a React export
 * of two buttons, of which one has another label, contains:
 *
 *   <Button />
 *   <Button label="Pay" />
 *
 *   function Button({ label = "Buy" }) { … }
 *
 * `analyseInstances` collects the changes that instances make to a component in a draft. Each change becomes a
 * parameter, whose targets are the layers that it affects. A component with variants also has a parameter for each
 * variant property, such as "size".
 */
import type { DesignNode } from "@shared/design/types";
import { omitUndefined } from "@shared/design/values";
import { filterStyle, INSTANCE_OWN_STYLES } from "../../model/components/instance-styles";
import { propIdentifier } from "../../model/components/react-source";
import { ownValue, variantsOf } from "../../model/components/variants";
import { withFields } from "../../model/layer-tree";
import {
  type ArgumentValue,
  type CodeLayer,
  type ComponentCall,
  type ComponentDefinition,
  containsLinks,
  type LayerCode,
  type Parameter,
  parameterValue,
  shownLayers,
} from "../code-layer";
import { analyseInstances, type ComponentOptions } from "./analyse-instances";
import {
  axisId,
  type ComponentDraft,
  keyedChildren,
  type LayerKey,
  orderedTargets,
  propertyId,
  ROOT_KEY,
  type Target,
  targetsOf,
} from "./component-drafts";
import { hasSameLook, styleDifference } from "./looks";

export interface ExportedComponents {
  readonly roots: readonly CodeLayer[];
  readonly definitions: readonly ComponentDefinition[];
}

export interface CallOptions extends ComponentOptions {
  /** The identifiers that parameters must not have. */
  readonly reserved: readonly string[];
  /** The name of the parameter for the declarations of a call, if the format needs one. */
  readonly rootStyle?: string;
}

/** The parameters by the id of their target or variant property, in the order of the parameter list. */
type Parameters = ReadonlyMap<string, Parameter>;

export function withComponents(roots: readonly DesignNode[], options: CallOptions): ExportedComponents {
  const analyses = analyseInstances(roots, options);
  const isNative = options.nativeKind !== undefined;
  const drafts = new Map(Array.from(analyses.values(), ({ draft }) => [draft.name, draft]));
  const parametersByName = new Map<string, Parameters>();

  function parametersOf(draft: ComponentDraft): Parameters {
    const parameters = parametersByName.get(draft.name) ?? componentParameters(draft, options.reserved);
    parametersByName.set(draft.name, parameters);
    return parameters;
  }

  function toCode(layer: DesignNode): CodeLayer {
    const call = createCall(layer);
    if (call) return withCode(layer, { call });
    return layer.children ? { ...layer, children: layer.children.map(toCode) } : layer;
  }

  function createCall(instance: DesignNode): ComponentCall | undefined {
    const analysis = analyses.get(instance);
    if (!analysis) return undefined;
    const { draft, variant, index } = analysis;
    const values = new Map<string, ArgumentValue>();
    const chosen = variantsOf(draft.main)[index]?.variant;
    for (const axis of draft.axes) values.set(axisId(axis), { kind: "text", value: ownValue(chosen, axis) ?? "" });
    collectArguments(draft, variant, instance, ROOT_KEY, values);

    const chosenProps = new Set(Object.keys(instance.props ?? {}).flatMap((name) => [axisId(name), propertyId(name)]));
    const passed = Array.from(parametersOf(draft)).flatMap(([id, { identifier, fallback }]) => {
      const argument = values.get(id);
      const isNeeded = argument && (argument.value !== fallback || chosenProps.has(id));
      return isNeeded ? [{ identifier, ...argument }] : [];
    });
    const style = styleDifference(variant.style, instance.style);
    const placement = isNative ? filterStyle(style, (property) => INSTANCE_OWN_STYLES.has(property)) : style;
    return { name: draft.name, arguments: passed, style: placement, containsLinks: containsLinks(instance) };
  }

  function collectArguments(
    draft: ComponentDraft,
    source: DesignNode,
    copy: DesignNode,
    key: LayerKey,
    values: Map<string, ArgumentValue>,
  ): void {
    const targets = targetsOf(draft, source, key);
    for (const target of targets) {
      const argument = argumentFor(target, source, copy);
      if (argument) values.set(target.id, argument);
    }
    const isWhole = targets.some(({ kind }) => kind === "slot") || (source.instanceOf && key !== ROOT_KEY);
    if (copy.hidden || isWhole) return;
    for (const [index, child] of keyedChildren(source, key).entries()) {
      const counterpart = copy.children?.[index];
      if (counterpart) collectArguments(draft, child.layer, counterpart, child.key, values);
    }
  }

  function argumentFor(
    { kind, property = "" }: Target,
    source: DesignNode,
    copy: DesignNode,
  ): ArgumentValue | undefined {
    if (kind === "show") return { kind, value: !copy.hidden };
    if (copy.hidden) return undefined;
    switch (kind) {
      case "text":
        return { kind, value: copy.text ?? "" };
      case "src":
        return { kind, value: copy.src ?? "" };
      case "style": {
        const value = styleDifference(source.style, copy.style);
        return Object.keys(value).length > 0 ? { kind, value } : undefined;
      }
      case "slot":
        return hasSameLook(source, copy) ? undefined : { kind, value: toCode(copy) };
      case "color":
      case "size":
        return { kind, value: copy.style[property] ?? "" };
    }
  }

  function createDefinition(draft: ComponentDraft): ComponentDefinition {
    const parameters = parametersOf(draft);
    const written = new Set<string>();
    const variants = draft.variants.flatMap((root, index) => {
      const values = variantsOf(draft.main)[index]?.variant;
      const conditions = draft.axes.map((axis) => {
        return { identifier: parameters.get(axisId(axis))?.identifier ?? "", value: ownValue(values, axis) ?? "" };
      });
      // If several variants have the same values, instances show the first.
      const isFirst = written.size < written.add(JSON.stringify(conditions)).size;
      return isFirst ? [{ root: applyParameters(draft, root, ROOT_KEY), conditions }] : [];
    });
    const uses = calledNames(variants.map(({ root }) => root));
    return { name: draft.name, parameters: [...parameters.values()], variants, uses };
  }

  /** Returns a layer of a component together with the effects of the parameters on it. */
  function applyParameters(draft: ComponentDraft, layer: DesignNode, key: LayerKey): CodeLayer {
    const identifiers: { [kind in Parameter["kind"]]?: string } = {};
    const style: Record<string, string> = {};
    for (const { id, kind, property } of targetsOf(draft, layer, key)) {
      const identifier = parametersOf(draft).get(id)?.identifier;
      if (identifier && property) style[property] = parameterValue(identifier);
      else identifiers[kind] = identifier;
    }
    const hasLines = identifiers.text && (draft.multiline.has(key) || layer.text?.includes("\n"));
    if (hasLines && !isNative) style["white-space"] = "pre-line";
    const { show, slot, text, src, style: added = key === ROOT_KEY ? options.rootStyle : undefined } = identifiers;
    const bound = withFields(layer, {
      style: { ...style, ...layer.style, ...(isNative && style) },
      ...(show && { hidden: undefined }),
    });
    const call = key === ROOT_KEY ? undefined : createCall(layer);
    const code = omitUndefined({ show, slot, text, src, style: added, call });
    if (call) return withCode(bound, code);
    const children = slot
      ? layer.children?.map(toCode)
      : keyedChildren(layer, key).map((child) => applyParameters(draft, child.layer, child.key));
    return { ...bound, ...(layer.children && { children }), code };
  }

  const page = roots.map((root) => (root.children ? { ...root, children: root.children.map(toCode) } : root));
  const names = new Set(calledNames(page));
  const definitions: ComponentDefinition[] = [];
  // Components can call further components, which are added to the set during this loop.
  for (const name of names) {
    const draft = drafts.get(name);
    if (!draft) continue;
    const definition = createDefinition(draft);
    definitions.push(definition);
    for (const used of definition.uses) names.add(used);
  }
  return { roots: page, definitions };
}

export function calledNames(layers: readonly CodeLayer[]): readonly string[] {
  return [...new Set(Array.from(shownLayers(layers)).flatMap(({ code }) => code?.call?.name ?? []))];
}

function withCode(instance: DesignNode, code: LayerCode): CodeLayer {
  return { ...withFields(instance, { children: undefined }), code };
}

function componentParameters(draft: ComponentDraft, reserved: readonly string[]): Parameters {
  const fallbacks = new Map<string, Parameter["fallback"]>();
  function collectTargets(layer: DesignNode, key: LayerKey): void {
    const targets = targetsOf(draft, layer, key);
    for (const target of targets)
      if (!fallbacks.has(target.id)) fallbacks.set(target.id, defaultValueOf(target, layer));
    const isWhole = targets.some(({ kind }) => kind === "slot") || (layer.instanceOf && key !== ROOT_KEY);
    if (!isWhole) for (const child of keyedChildren(layer, key)) collectTargets(child.layer, child.key);
  }
  for (const variant of draft.variants) collectTargets(variant, ROOT_KEY);

  const taken = new Set(reserved);
  const [first] = variantsOf(draft.main);
  const axes = draft.axes.map((axis) => {
    const fallback = ownValue(first?.variant, axis) ?? "";
    return [axisId(axis), { identifier: propIdentifier(axis, taken), kind: "text", fallback } as const] as const;
  });
  const others = orderedTargets(draft)
    .filter(({ id }) => fallbacks.has(id))
    .map(({ id, kind, label }) => {
      return [id, { identifier: propIdentifier(label, taken), kind, fallback: fallbacks.get(id) }] as const;
    });
  return new Map([...axes, ...others]);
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
