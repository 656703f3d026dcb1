/* Collects the main components that exported instances use, and the parameters that these instances need. */
import type { DesignComponentProperty, DesignNode } from "@shared/design/types";
import { filterStyle, INSTANCE_OWN_STYLES } from "../../model/components/instance-styles";
import { variantProperties, variantsOf } from "../../model/components/variants";
import { withFields } from "../../model/layer-tree";
import { holdsAbsoluteLayers } from "../../model/layout/placement";
import type { Parameter } from "../code-layer";

export interface ComponentDraft {
  readonly ref: string;
  readonly name: string;
  readonly main: DesignNode;
  /** The prepared root layer of each variant, or of the main component if it has none. */
  readonly variants: readonly DesignNode[];
  readonly axes: readonly string[];
  readonly properties: readonly DesignComponentProperty[];
  /** The parameters for changes by instances that no property of the component covers. */
  readonly exposed: Map<string, Target>;
  /** The texts that have several lines in at least one instance. */
  readonly multiline: Set<LayerKey>;
}

/** The effect of a parameter on one layer. */
export interface Target {
  /** The parameter's id, which is the same for every layer that the parameter affects. */
  readonly id: string;
  readonly kind: Parameter["kind"];
  /** The name from which the parameter's identifier is created. */
  readonly label: string;
  /** The style property that the parameter sets, if it is a colour or size. */
  readonly property?: string;
}

/**
 * The names of the layers on the path to a layer, with numbers for equal names. It identifies the corresponding layers
 * in all variants.
 */
export type LayerKey = string;

export const ROOT_KEY: LayerKey = "";

const SIZE = new Set(["width", "height", "min-width", "min-height", "max-width", "max-height"]);
const PROPERTY_KINDS = { boolean: "show", text: "text", instance: "slot" } as const;

export function draftComponent(
  { ref, name, main }: Pick<ComponentDraft, "ref" | "name" | "main">,
  prepare: (layer: DesignNode) => DesignNode,
): ComponentDraft {
  const variants = variantsOf(main);
  const roots = (variants.length > 0 ? variants : [main]).map((variant) => prepare(withoutPlacement(variant)));
  return {
    ref,
    name,
    main,
    variants: roots,
    axes: variantProperties(main).map((axis) => axis.name),
    properties: (main.properties ?? []).filter((property) => roots.every((root) => hasUniformValue(root, property))),
    exposed: new Map(),
    multiline: new Set(),
  };
}

/** Returns a variant's root layer without the properties that each instance sets itself. */
function withoutPlacement(variant: DesignNode): DesignNode {
  const style = filterStyle(variant.style, (property) => SIZE.has(property) || !INSTANCE_OWN_STYLES.has(property));
  return withFields(variant, {
    style: holdsAbsoluteLayers(variant) ? { ...style, position: "relative" } : style,
    ...{ link: undefined, href: undefined, shader: undefined, mode: undefined, hidden: undefined, mask: undefined },
  });
}

/** Whether all layers that a property controls have the same value, so that a single parameter can replace it. */
export function hasUniformValue(root: DesignNode, property: DesignComponentProperty): boolean {
  if (property.type === "instance") return true;
  const values = new Set<unknown>();
  for (const { layer } of keyedLayers(root)) {
    if (layer.name !== property.layer) continue;
    if (property.type === "boolean") values.add(!layer.hidden);
    else if (isPlainText(layer)) values.add(layer.text);
  }
  return values.size <= 1;
}

/** Returns the layers with their keys, depth first. Layers inside nested instances are left out. */
function keyedLayers(layer: DesignNode, key = ROOT_KEY): { readonly layer: DesignNode; readonly key: LayerKey }[] {
  const isCopy = key !== ROOT_KEY && layer.instanceOf;
  const below = isCopy ? [] : keyedChildren(layer, key);
  return [{ layer, key }, ...below.flatMap((child) => keyedLayers(child.layer, child.key))];
}

export function keyedChildren(
  { children = [] }: DesignNode,
  key: LayerKey,
): { readonly layer: DesignNode; readonly key: LayerKey }[] {
  const counts = new Map<string, number>();
  return children.map((layer) => {
    const number = (counts.get(layer.name) ?? 0) + 1;
    counts.set(layer.name, number);
    return { layer, key: `${key}/${JSON.stringify(layer.name)}${number}` };
  });
}

/**
 * Returns the parameters that affect a layer of a variant. For a layer that a slot replaces, these are only the slot
 * and the layer's visibility.
 */
export function targetsOf(draft: ComponentDraft, layer: DesignNode, key: LayerKey): readonly Target[] {
  const isRoot = key === ROOT_KEY;
  function findTarget(kind: Target["kind"], type?: DesignComponentProperty["type"]): Target | undefined {
    const property = draft.properties.findLast((one) => one.type === type && one.layer === layer.name);
    return property && !isRoot ? propertyTarget(property) : draft.exposed.get(exposedId(kind, key));
  }
  const show = findTarget("show", "boolean");
  const slot = findTarget("slot", layer.instanceOf ? "instance" : undefined);
  const otherTargets = () => [
    isPlainText(layer) ? findTarget("text", "text") : undefined,
    findTarget("src"),
    findTarget("style"),
    ...Object.keys(layer.style).map((property) => draft.exposed.get(exposedId("value", key, property))),
  ];
  return [show, ...(slot ? [slot] : otherTargets())].filter((target) => target !== undefined);
}

/** Adds a parameter for a change by an instance that no property covers. */
export function exposeValue(
  draft: ComponentDraft,
  layer: DesignNode,
  key: LayerKey,
  kind: Target["kind"],
  property?: string,
): void {
  const name = key === ROOT_KEY ? "root" : layer.name;
  const id = exposedId(property ? "value" : kind, key, property);
  draft.exposed.set(id, { id, kind, label: exposedLabel(name, kind, property), ...(property && { property }) });
}

/** Returns the parameters in the order of the component's parameter list. */
export function orderedTargets(draft: ComponentDraft): readonly Target[] {
  return [...draft.properties.map(propertyTarget), ...draft.exposed.values()];
}

export function axisId(axis: string): string {
  return `axis ${axis}`;
}

export function propertyId(name: string): string {
  return `property ${name}`;
}

function propertyTarget({ name, type }: DesignComponentProperty): Target {
  return { id: propertyId(name), kind: PROPERTY_KINDS[type], label: name };
}

function exposedId(kind: string, key: LayerKey, property = ""): string {
  return `${kind} ${property} ${key}`;
}

function exposedLabel(name: string, kind: Target["kind"], property?: string): string {
  if (property) {
    const label = property === "background-color" ? "background" : property;
    return name === "root" ? label : `${name} ${label}`;
  }
  if (kind === "slot") return name;
  return kind === "show" ? `show ${name}` : `${name} ${kind}`;
}

/** Whether a layer's text has no formatting. Formatted text cannot be passed as a parameter. */
function isPlainText(layer: DesignNode): boolean {
  return layer.type === "text" && !layer.spans;
}
